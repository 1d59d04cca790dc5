/*
 * Cuts one generated FLV stream into pieces of several lengths and expects FlvDataReader to find
 * the same messages each time.
 */
import { expect, test } from 'vitest';
import { flvHeader, frameTag, setupTag } from '#sandbox/streams/flv_writer.ts';
import { FlvDataReader } from './flv_data.ts';

const frame = { at: 0, shownAfter: 40, whole: true, data: Buffer.from([0, 0, 0, 2, 0x65, 1]) };
/**
 * Each character takes three bytes in UTF-8, so the message exceeds 255 bytes and its size has to
 * be summed from several bytes.
 */
const long = { text: '长'.repeat(200) };

test.each([1, 7, 64, 100_000])(
  'finds the data messages in a stream that arrives in pieces of %i bytes',
  (length) => {
    const setup = setupTag({ decoderSetup: Buffer.alloc(30), frames: [frame], ms: 40 }, 0);
    const stream = Buffer.concat([
      flvHeader,
      setup,
      frameTag(frame, 0, { a: 1 }),
      frameTag(frame, 40),
      frameTag(frame, 80, long),
    ]);
    const reader = new FlvDataReader();
    const found = [];
    for (let at = 0; at < stream.length; at += length) {
      found.push(...reader.read(stream.subarray(at, at + length)));
    }
    expect(
      found.map(({ payloadType, bytes }) => [payloadType, JSON.parse(new TextDecoder().decode(bytes))]),
    ).toEqual([
      [108, { a: 1 }],
      [108, long],
    ]);
  },
);
