/*
 * Checks the reading of inbox entries against one complete sample. Each row overrides some wire
 * members and names the parts of the result that change with them. Damaged optional members fall
 * back to null, zero or the unknown kind, whereas a missing id, title or icon makes the reader
 * throw.
 */
import { expect, test } from 'vitest';
import { newUserProfile } from '../people/user_profile.ts';
import { profileWire } from '../people/wire.ts';
import { InboxEntryKind, readInboxEntry } from './inbox_entry.ts';
import { inboxEntryWire as wire } from './wire.ts';

const whole = {
  [wire.id]: 7,
  [wire.kind]: 0,
  [wire.title]: '活动通知',
  [wire.iconUrl]: 'https://media.example/notice.webp',
  [wire.time]: '2025-04-12 08:30:00',
  [wire.latest]: { [wire.kind]: 0, [wire.content]: { [wire.text]: '今晚八点见' } },
  [wire.unreadCount]: 3,
};
/**
 * The wire time names no zone and is read as local time, so the expected value is built from local
 * parts too; month 3 is April.
 */
const entry = {
  id: 7,
  kind: InboxEntryKind.sender,
  title: '活动通知',
  iconUrl: 'https://media.example/notice.webp',
  time: new Date(2025, 3, 12, 8, 30).getTime(),
  preview: { kind: 0, text: '今晚八点见', profile: null },
  unreadCount: 3,
};
const latest = (kind: unknown, content: unknown) => ({
  [wire.latest]: { [wire.kind]: kind, [wire.content]: content },
});

// Kind 2 means different things at two levels: as the entry's own kind it is unknown, but as the
// latest message's kind it presents a person. If that person cannot be read, the message's text is
// shown instead.
test.each([
  ['every member', {}, {}],
  ['a day without a time', { [wire.time]: '2025-04-12' }, { time: new Date(2025, 3, 12).getTime() }],
  ['a time that is none', { [wire.time]: '昨天' }, { time: null }],
  ['a kind that nobody knows', { [wire.kind]: 2 }, { kind: InboxEntryKind.unknown }],
  ['no message yet', { [wire.latest]: null }, { preview: null }],
  ['a message without its kind', latest(null, {}), { preview: null }],
  ['a title for a text', latest(5, { [wire.title]: '新活动' }), { preview: { text: '新活动' } }],
  [
    'a title for an empty text',
    latest(5, { [wire.text]: '', [wire.title]: '新活动' }),
    { preview: { text: '新活动' } },
  ],
  [
    'somebody presented',
    latest(2, { [profileWire.userId]: '8' }),
    { preview: { text: '', profile: newUserProfile({ id: '8' }) } },
  ],
  [
    'somebody who cannot be read',
    latest(2, { [wire.text]: '新朋友' }),
    { preview: { kind: 2, text: '新朋友', profile: null } },
  ],
  ['a count below zero', { [wire.unreadCount]: -2 }, { unreadCount: 0 }],
  ['a count that is none', { [wire.unreadCount]: '3' }, { unreadCount: 0 }],
])('reads an inbox entry: %s', (_, members, expected) => {
  // `toMatchObject` compares just the members named, so a row's `preview` of `{ text }` replaces
  // the sample preview and leaves the message kind unchecked.
  expect(readInboxEntry({ ...whole, ...members })).toMatchObject({ ...entry, ...expected });
});

// The error must contain the wire key, so that a failure tells which member was missing.
test.each([wire.id, wire.title, wire.iconUrl])('refuses an entry without its %s', (key) => {
  expect(() => readInboxEntry({ ...whole, [key]: undefined })).toThrow(key);
});
