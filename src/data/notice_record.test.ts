/*
 * Checks how `readNoticeRecord` turns a notice into one of its body kinds, and how it reads the
 * time. Expected bodies are compared whole, so a member too many fails a case as well.
 */
import { expect, test } from 'vitest';
import { readNoticeRecord } from './notice_record.ts';
import { noticeWire as wire } from './wire.ts';

const time = '2026-03-04 05:06:07';
/**
 * Nests the body two levels deep, as the reader expects it: the type and the body lie in the
 * payload, while the time stands beside it.
 */
const notice = (type: unknown, body: object) => ({
  [wire.time]: time,
  [wire.payload]: { [wire.type]: type, [wire.body]: body },
});
const { content, link, linkLabel, subText, title, itemName, countA, countB } = wire;
const address = 'https://a.example/b';

test.each([
  ['a text', notice(0, { [content]: '你好' }), { kind: 'text', text: '你好' }],
  [
    'a text with an address in it',
    notice(0, { [content]: `去看 ${address}` }),
    { kind: 'link', text: '去看', subText: '', linkLabel: null, link: address },
  ],
  [
    'a link',
    notice(5, { [content]: '活动', [link]: address, [subText]: '今晚', [linkLabel]: '参加' }),
    { kind: 'link', text: '活动', subText: '今晚', linkLabel: '参加', link: address },
  ],
  [
    'a counted thing: none of nothing',
    notice(6, { [itemName]: '玫瑰', [countA]: 3, [countB]: 0 }),
    { kind: 'counted', title: '玫瑰', countA: 3, countB: null },
  ],
  [
    'a title whose detail is no text',
    notice(7, { [title]: '升级', [itemName]: 5 }),
    { kind: 'titled', title: '升级', detail: null },
  ],
  ['a link without an address', notice(5, { [content]: '活动' }), { kind: 'other' }],
  ['an unknown type', notice(9, { [content]: '你好' }), { kind: 'other' }],
  ['no time', { ...notice(0, { [content]: '你好' }), [wire.time]: null }, { kind: 'other' }],
])('reads a notice: %s', (_, json, body) => {
  expect(readNoticeRecord(json).body).toEqual(body);
});

test('a notice may tell its day alone', () => {
  // Months count from 0 in `Date`, so 2 is March, and the expected time is local.
  expect(readNoticeRecord({ [wire.time]: '2026-03-04' }).time).toEqual(new Date(2026, 2, 4));
  // An empty body makes the notice one of another kind, but its time is still read.
  expect(readNoticeRecord(notice(0, {})).time).toEqual(new Date(2026, 2, 4, 5, 6, 7));
});
