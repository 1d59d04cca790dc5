/*
 * Feeds streams built by the test's FLV writer through FlvReader and checks what comes out. One
 * test cuts a single stream into pieces of several lengths and collects the data messages. The
 * other breaks a connection off, reconnects the same reader and walks the joined parts tag by tag
 * to see their times.
 */
import { expect, test } from 'vitest';
import { flvHeader, frameTag, setupTag } from '#sandbox/streams/flv_writer.ts';
import { FlvReader } from './flv_reader.ts';

/**
 * The first four bytes give the length 2 of the unit that follows. Its type is 0x65 & 0x1f = 5,
 * not 6, so the picture itself yields no message.
 */
const frame = { at: 0, shownAfter: 40, whole: true, data: Buffer.from([0, 0, 0, 2, 0x65, 1]) };
const film = { decoderSetup: Buffer.alloc(30), frames: [frame], ms: 40, width: 2, height: 2 };
/**
 * As compact UTF-8 JSON this is 611 bytes, so its size is written as 255 + 255 + 101 and covers
 * the reader's loop over 255s.
 */
const long = { text: '长'.repeat(200) };

test.each([1, 7, 64, 100_000])(
  'finds the data messages in a stream that arrives in pieces of %i bytes',
  (length) => {
    const setup = setupTag(film, 0);
    const stream = Buffer.concat([
      flvHeader,
      setup,
      frameTag(frame, 0, { a: 1 }),
      frameTag(frame, 40),
      frameTag(frame, 80, long),
    ]);
    const reader = new FlvReader();
    const found = [];
    for (let at = 0; at < stream.length; at += length) {
      found.push(...reader.read(stream.subarray(at, at + length)).data);
    }
    expect(
      found.map(({ payloadType, bytes }) => [payloadType, JSON.parse(new TextDecoder().decode(bytes))]),
    ).toEqual([
      [108, { a: 1 }],
      [108, long],
    ]);
  },
);

test('another connection goes on where the last one ended', () => {
  const setup = (at: number) => setupTag(film, at);
  const reader = new FlvReader();
  const first = Buffer.concat([
    flvHeader,
    setup(0),
    frameTag(frame, 0),
    frameTag(frame, 40),
    frameTag(frame, 80),
  ]);
  const hour = 3_600_000;
  // 72,000,000 ms exceeds 24 bits, so these times also need the tag's fourth time byte.
  const second = Buffer.concat([
    flvHeader,
    setup(0),
    frameTag(frame, 20 * hour),
    frameTag(frame, 20 * hour + 40),
  ]);
  const parts = [reader.read(first.subarray(0, -20)).part]; // it broke off within a picture
  reader.reconnect();
  parts.push(reader.read(second.subarray(0, 5)).part, reader.read(second.subarray(5)).part);
  const stream = Buffer.concat(parts);
  expect(stream.subarray(0, flvHeader.length)).toEqual(flvHeader);
  // The cut tag at 80 is dropped, leaving 0, 0, 40. The second setup tag repeats 40, then the
  // pictures follow at 40 + 40 = 80 and at 120.
  expect(timesOf(stream.subarray(flvHeader.length))).toEqual([0, 0, 40, 40, 80, 120]);
});

/** The times of the tags, which must fill the bytes exactly. */
function timesOf(tags: Buffer): number[] {
  const times: number[] = [];
  for (let at = 0; at < tags.length; at += 11 + tags.readUIntBE(at + 1, 3) + 4) {
    times.push(tags.readUIntBE(at + 4, 3) + tags[at + 7]! * 2 ** 24);
  }
  return times;
}
