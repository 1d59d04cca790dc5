/*
 * Checks how raw service messages become typed bodies, and that a missing required member is
 * refused. The keys come from the wire names, so the cases follow them if they change.
 */
import { expect, test } from 'vitest';
import { readMessageEntry } from './message_entry.ts';
import { senderMessageWire as wire } from './wire.ts';

const link = 'https://a.example/fair?day=1';
const card = { kind: 'link', title: '', text: '', label: '查看详情', link };
const picture = { [wire.kind]: 3, [wire.url]: 'https://a.example/1.webp' };

// Kind 7 is read as a video because the reader caps the number at 4, while -3 stays below the cap
// and finds no reader. A width of 0 becomes null, and the text '720' becomes a number.
test.each([
  ['a text', { [wire.kind]: 1, [wire.text]: '今晚见' }, { kind: 'text', text: '今晚见' }],
  [
    'a text with an address',
    { [wire.kind]: 1, [wire.text]: `灯会在这里：${link}，快来` },
    { ...card, text: '灯会在这里：，快来' },
  ],
  ['a card with only a link', { [wire.kind]: 2, [wire.link]: link }, card],
  [
    'a picture whose size the service does not know',
    { ...picture, [wire.width]: 0, [wire.height]: '720' },
    { kind: 'picture', url: 'https://a.example/1.webp', width: null, height: 720 },
  ],
  [
    'a later kind of video',
    { [wire.kind]: 7, [wire.url]: 'https://a.example/1.mp4' },
    { kind: 'video', url: 'https://a.example/1.mp4', coverUrl: null },
  ],
  ['an unknown kind', { [wire.kind]: -3 }, { kind: 'unknown' }],
  ['a message without a kind', {}, { kind: 'unknown' }],
])('reads %s', (_, members, body) => {
  expect(readMessageEntry({ [wire.id]: 1, ...members })).toEqual({ id: 1, time: null, timeText: '', body });
});

// `toThrow` with a string looks for it inside the error's message, so the error has to name the
// missing key.
test.each([
  [wire.text, { [wire.kind]: 1 }],
  [wire.link, { [wire.kind]: 2, [wire.text]: '看看' }],
  [wire.url, { [wire.kind]: 3 }],
])('refuses a message without its %s', (missing, members) => {
  expect(() => readMessageEntry({ [wire.id]: 1, ...members })).toThrow(missing);
});
