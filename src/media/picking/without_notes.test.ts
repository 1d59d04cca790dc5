/*
 * Builds small MP4 files as strings, one character per byte, and compares what withoutNotes
 * returns byte for byte. The first group has notes at three depths and expects only names and
 * contents to change; the second expects the very same File back.
 */
import { expect, test } from 'vitest';
import { withoutNotes } from './without_notes.ts';

/** A part of a file: its length, its name and its content. */
function part(name: string, ...content: string[]): string {
  const inside = content.join('');
  // The length counts its own 4 bytes and the 4 of the name: part('ftyp', 'isom') is 12 long. Only
  // the two low bytes are filled, so a part must stay under 65536.
  const length = 8 + inside.length;
  return String.fromCharCode(0, 0, length >> 8, length & 255) + name + inside;
}

/** A part whose length is written with 64 bits. */
const longPart = (name: string, content: string) =>
  `\0\0\0\x01${name}\0\0\0\0\0\0\0${String.fromCharCode(16 + content.length)}${content}`;

const place = '+31.2304+121.4737/';
/**
 * Contains the name of a note, to show that the content of mdat is not searched.
 */
const picture = 'a picture with the word udta';

test.each([
  ['at the beginning', (moov: string) => part('ftyp', 'isom') + moov + part('mdat', picture)],
  ['at the end', (moov: string) => part('ftyp', 'isom') + longPart('mdat', picture) + moov],
])('the notes of a video are emptied, with the index %s', async (_, film) => {
  // Puts one note directly in moov, one in trak and one beside moov, so that both the nested
  // search and the top level are covered.
  const index = ([one, two, three]: string[], inside: string) =>
    part('moov', part('mvhd', '1'), part(one!, inside), part('trak', part('tkhd', '2'), part(two!, inside))) +
    part(three!, inside);
  // A File would encode a string as UTF-8, where characters from 128 on take more than one byte
  // and would shift every length.
  const bytes = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));
  const video = new File([bytes(film(index(['udta', 'meta', 'uuid'], place)))], '海边.mp4', {
    type: 'video/mp4',
  });
  const cleaned = await withoutNotes(video);
  expect(new Uint8Array(await cleaned.arrayBuffer())).toEqual(
    bytes(film(index(['free', 'free', 'free'], '\0'.repeat(place.length)))),
  );
  expect([cleaned.name, cleaned.type]).toEqual(['海边.mp4', 'video/mp4']);
});

test.each([
  ['without notes', part('ftyp', 'isom') + part('moov', part('mvhd', '1'))],
  ['of another format', '\x1aE\xdf\xa3 a film with udta'],
  ['that is damaged', `${part('ftyp', 'isom')}\0\0\0\x02moov`],
])('a video %s stays as it is', async (_, content) => {
  const video = new File([content], 'a.mp4');
  // Compares identity: without notes no new File is built.
  expect(await withoutNotes(video)).toBe(video);
});
