/*
 * Checks that messages survive packing and unpacking, that only messages with bytes become binary
 * frames, and that packing leaves its input alone.
 */
import { expect, test } from 'vitest';
import { packMessage, unpackMessage } from './message_format.ts';

test.each([
  ['plain values', { a: [1, 'ä', null, true, { b: 0.5 }] }, 'string'],
  ['a text that no UTF-8 can hold', { text: 'half \ud83d' }, 'string'],
  ['bytes', { a: new Uint8Array([0, 255]), text: '你好' }, 'object'],
  [
    'bytes here and there',
    [new Uint8Array([1]), { 2: new Uint8Array(), 1: [new Uint8Array([2, 3])] }],
    'object',
  ],
])('%s arrive unchanged', (_, message, kind) => {
  const frame = packMessage(message);
  expect(typeof frame).toBe(kind);
  expect(unpackMessage(frame)).toEqual(message);
  // The packed array fills its buffer from the first byte to the last, so the bare `ArrayBuffer`
  // is the same frame.
  if (typeof frame !== 'string') expect(unpackMessage(frame.buffer)).toEqual(message);
});

test('packing does not change the message', () => {
  const message = { a: [new Uint8Array([1])], b: Buffer.from([2]) };
  packMessage(message);
  expect(message).toEqual({ a: [new Uint8Array([1])], b: Buffer.from([2]) });
});
