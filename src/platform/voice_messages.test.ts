/*
 * Feeds frames to the reader of voice server messages: known messages come back with equal
 * content, and unreadable or unknown ones give null.
 */
import { expect, test } from 'vitest';
import { readVoiceMessage } from './voice_messages.ts';

const signal = { candidate: null };

test.each<[string, unknown]>([
  ['who is there', { joined: [{ id: 2 }, { id: 1, media: 'https://a.example/voice' }] }],
  ['who comes', { userJoined: { id: 3 } }],
  ['who leaves', { userLeft: 3 }],
  ['a token that expires soon', { tokenExpiring: true }],
  ['a signal', { from: 3, signal }],
])('reads a message of the voice server: %s', (_, message) => {
  // User 2 is read with `media: undefined`, and `toEqual` treats such a property as absent, so the
  // frames still match.
  expect(readVoiceMessage(JSON.stringify(message))).toEqual(message);
});

test.each<[string, unknown]>([
  ['no JSON', '<html>'],
  ['bytes', new Uint8Array([1, 2])],
  ['something newer', JSON.stringify({ muted: 3 })],
  ['a list without ids', JSON.stringify({ joined: ['x'] })],
  ['a signal from nobody', JSON.stringify({ signal })],
])('ignores a frame that it cannot read: %s', (_, frame) => {
  expect(readVoiceMessage(frame)).toBeNull();
});
