/*
 * Feeds small maps, keyed through the wire tables, to the readers of chat lines and gifts. The
 * chat cases each vary one base line. The matcher compares just the fields that a case names, so
 * the others may change without a failure here.
 */
import { expect, test } from 'vitest';
import { roomUserWire as user } from '../people/wire.ts';
import { readGiftMessage, readRoomChatLine, readRoomGift } from './room_messages.ts';
import { roomMessageWire as wire } from './wire.ts';

const line = { [user.userId]: '7', [user.displayName]: '小雨', [wire.lineId]: 4, [wire.text]: '你好' };

// With the marks reversed, the end mark stands at 0 and the start mark at 4, so `splitLink` keeps
// the whole text and finds no link.
test.each([
  ['a person', line, { kind: 'chat', id: 4, text: '你好', link: null, target: null }],
  ['a notice', { ...line, [user.userId]: wire.noticeId }, { kind: 'notice', text: '你好' }],
  [
    'the service, with a link',
    { ...line, [user.userId]: wire.officialId, [wire.text]: '来看[[live://room?id=2]]新房间' },
    { kind: 'official', text: '来看新房间', link: 'live://room?id=2' },
  ],
  [
    'the service, with marks in the wrong order',
    { ...line, [user.userId]: wire.officialId, [wire.text]: ']]来看[[' },
    { kind: 'official', text: ']]来看[[', link: null },
  ],
  [
    'somebody to another',
    { ...line, [wire.targetId]: '9', [wire.targetName]: '阿树' },
    { target: { id: '9', displayName: '阿树', masked: null } },
  ],
  ['somebody to nobody', { ...line, [wire.targetId]: '' }, { target: null }],
])('reads a message from %s', (_, json, expected) => {
  expect(readRoomChatLine(json)).toMatchObject(expected);
});

const gift = {
  [user.userId]: '7',
  [wire.giftId]: 101,
  [wire.giftName]: '灯笼',
  [wire.giftCount]: 3,
  [wire.receiverId]: '9',
};

test('reads a gift', () => {
  // The map has no kind and no note, hence -1 and null.
  expect(readRoomGift({ ...gift, [wire.runId]: 'a' })).toMatchObject({
    giftId: 101,
    giftName: '灯笼',
    giftCount: 3,
    giftKind: -1,
    sender: { id: '7' },
    receiverId: '9',
    note: null,
    runId: 'a',
  });
  // Drops the receiver alone, so that the error can come from no other field.
  const { [wire.receiverId]: _, ...forNobody } = gift;
  expect(() => readGiftMessage(forNobody)).toThrow(wire.receiverId);
});
