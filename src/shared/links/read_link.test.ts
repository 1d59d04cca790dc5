/*
 * Compares what `readLink` returns for each kind of link, including near misses that must stay
 * unknown or incomplete.
 */
import { expect, test } from 'vitest';
import { readLink } from './read_link.ts';

const target = 'https://a.example/x?y=1&z';

test.each([
  ['live://room?id=7', { kind: 'room', roomId: '7' }],
  ['page://profile?userId=10002&from=x', { kind: 'person', userId: '10002' }],
  ['page://topUp', { kind: 'coins' }],
  ['page://wallet/coins', { kind: 'coins' }],
  [target, { kind: 'webPage', address: new URL(target) }],
  [`outside://?url=${encodeURIComponent(target)}`, { kind: 'outside', address: new URL(target) }],
  ['live://room', { kind: 'incomplete' }],
  ['page://profile?id=7', { kind: 'incomplete' }],
  ['live://rooms?id=7', { kind: 'unknown' }],
  ['live://room/7?id=7', { kind: 'unknown' }],
  ['outside://?url=', { kind: 'unknown' }],
  ['outside://?url=here', { kind: 'unknown' }],
  ['javascript:alert(1)', { kind: 'unknown' }],
  ['你好', { kind: 'unknown' }],
])('reads %s', (text, link) => {
  expect(readLink(text)).toEqual(link);
});
