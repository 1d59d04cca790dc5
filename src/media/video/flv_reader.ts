/** A data message that a stream carries between its pictures. */
export interface StreamData {
  readonly payloadType: number;
  readonly bytes: Uint8Array;
}

const FILE_HEAD = 9 + 4;
const TAG_HEAD = 11;
/** Each tag is followed by its size. */
const TAG_END = 4;
const AUDIO_TAG = 8;
const VIDEO_TAG = 9;
const AAC = 10;
const H264_PICTURE = 1;
const DATA_UNIT = 6;
/** Time between the last tag of one connection and the first tag of the next. */
const STEP_MS = 40;

/**
 * Reads an FLV stream that arrives in pieces, and over several connections: each continues where the last one ended.
 */
export class FlvReader {
  private rest = new Uint8Array();
  private begun = false;
  private reconnected = false;
  /** The time of the last tag, in milliseconds. */
  private last = 0;
  /** Added to the times of a connection's tags; unknown until its first sound or picture. */
  private shift: number | undefined = 0;

  /** To be called before the first piece of another connection. */
  reconnect(): void {
    this.rest = new Uint8Array();
    this.begun = false;
    this.reconnected = true;
    this.shift = undefined;
  }

  /** Returns the next part of the stream, which ends with a whole tag, and the data messages in it. */
  read(piece: Uint8Array): { part: Uint8Array<ArrayBuffer>; data: readonly StreamData[] } {
    const bytes = new Uint8Array(this.rest.length + piece.length);
    bytes.set(this.rest);
    bytes.set(piece, this.rest.length);
    const data: StreamData[] = [];
    let at = 0;
    if (!this.begun && bytes.length >= FILE_HEAD) {
      this.begun = true;
      at = FILE_HEAD;
    }
    const start = this.reconnected ? at : 0; // the file head of a later connection is left out
    while (this.begun && at + TAG_HEAD <= bytes.length) {
      const end = at + TAG_HEAD + numberAt(bytes, at + 1, 3);
      if (end + TAG_END > bytes.length) break;
      const tag = bytes.subarray(at, end);
      this.setTime(tag);
      if (tag[0] === VIDEO_TAG) data.push(...dataOfPicture(tag.subarray(TAG_HEAD)));
      at = end + TAG_END;
    }
    this.rest = bytes.slice(at);
    return { part: bytes.slice(start, at), data };
  }

  private setTime(tag: Uint8Array): void {
    const time = tag[7]! * 2 ** 24 + numberAt(tag, 4, 3);
    if (!isSetup(tag)) this.shift ??= this.last + STEP_MS - time;
    this.last = this.shift === undefined ? this.last : time + this.shift;
    if (this.reconnected) {
      new DataView(tag.buffer, tag.byteOffset).setUint32(4, ((this.last << 8) | (this.last >>> 24)) >>> 0);
    }
  }
}

/** Whether a tag only describes the stream. Its time may be 0 in the middle of a stream. */
function isSetup(tag: Uint8Array): boolean {
  const [kind, first = 0, second] = [tag[0], tag[TAG_HEAD], tag[TAG_HEAD + 1]];
  if (kind === VIDEO_TAG) return second === 0;
  return kind !== AUDIO_TAG || (first >> 4 === AAC && second === 0);
}

function dataOfPicture(tag: Uint8Array): StreamData[] {
  const codec = (tag[0] ?? 0) & 0xf;
  if (codec !== 7 || tag[1] !== H264_PICTURE) return [];
  const found: StreamData[] = [];
  for (let at = 5; at + 4 < tag.length; ) {
    const end = at + 4 + numberAt(tag, at, 4);
    if (((tag[at + 4] ?? 0) & 0x1f) === DATA_UNIT) found.push(...messagesOf(tag.subarray(at + 5, end)));
    at = end;
  }
  return found;
}

function messagesOf(unit: Uint8Array): StreamData[] {
  // Remove the escape byte: a 3 after two zeros only keeps the bytes from looking like the start of a unit.
  const bytes = unit.filter((byte, at) => byte !== 3 || at < 2 || unit[at - 1] !== 0 || unit[at - 2] !== 0);
  const found: StreamData[] = [];
  let at = 0;
  const readNumber = () => {
    let sum = 0;
    while (bytes[at] === 255) sum += bytes[at++]!;
    return sum + (bytes[at++] ?? 0);
  };
  while (at + 2 < bytes.length) {
    const payloadType = readNumber();
    const size = readNumber();
    if (at + size > bytes.length) break;
    found.push({ payloadType, bytes: bytes.slice(at, at + size) });
    at += size;
  }
  return found;
}

function numberAt(bytes: Uint8Array, at: number, length: number): number {
  return bytes.subarray(at, at + length).reduce((sum, byte) => sum * 256 + byte, 0);
}
