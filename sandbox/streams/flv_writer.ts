/*
 * Turns encoded frames into the bytes of an FLV stream. The file header goes out once, then a
 * setup tag before the frames that depend on it; both kinds of tag get their framing from
 * `videoTag`.
 */
import type { Film, Frame } from './mp4_frames.ts';

/** The file header: video without sound. */
export const flvHeader = Buffer.from([0x46, 0x4c, 0x56, 1, 1, 0, 0, 0, 9, 0, 0, 0, 0]);

const WHOLE = 0x17;
const CHANGES = 0x27;

export function setupTag({ decoderSetup }: Film, at: number): Buffer {
  return videoTag(at, Buffer.from([WHOLE, 0, 0, 0, 0]), decoderSetup);
}

/** `data` is sent with the frame as in-stream data. */
export function frameTag({ whole, shownAfter, data: picture }: Frame, at: number, data?: object): Buffer {
  const head = Buffer.from([whole ? WHOLE : CHANGES, 1, 0, 0, 0]);
  head.writeUIntBE(shownAfter, 2, 3);
  return videoTag(at, head, ...(data ? [dataUnit(data)] : []), picture);
}

function videoTag(at: number, ...content: Buffer[]): Buffer {
  const size = content.reduce((sum, { length }) => sum + length, 0);
  const head = Buffer.alloc(11);
  head[0] = 9;
  head.writeUIntBE(size, 1, 3);
  // The time is split: the low 24 bits go here, the top 8 bits into the byte after them.
  head.writeUIntBE(at & 0xffffff, 4, 3);
  head[7] = (at >>> 24) & 0xff;
  const end = Buffer.alloc(4);
  end.writeUInt32BE(size + head.length);
  return Buffer.concat([head, ...content, end]);
}

const DATA_UNIT = 6;
const JSON_PAYLOAD = 108;

function dataUnit(data: object): Buffer {
  const text = Buffer.from(JSON.stringify(data));
  // The length is a run of 255s and a remainder: 600 bytes give 255, 255, 90, and 510 give 255,
  // 255, 0.
  const length = [...Array<number>(Math.floor(text.length / 255)).fill(255), text.length % 255];
  const unit = Buffer.concat([Buffer.from([DATA_UNIT, JSON_PAYLOAD, ...length]), text, Buffer.from([0x80])]);
  const size = Buffer.alloc(4);
  size.writeUInt32BE(unit.length);
  return Buffer.concat([size, unit]);
}
