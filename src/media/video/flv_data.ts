/** Data messages that a stream carries between its pictures. */
export interface StreamData {
  readonly payloadType: number;
  readonly bytes: Uint8Array;
}

const FILE_HEAD = 9 + 4;
const TAG_HEAD = 11;
const VIDEO_TAG = 9;
const H264_PICTURE = 1;
const DATA_UNIT = 6;

/** Extracts the data messages from an FLV stream, which it receives piece by piece. */
export class FlvDataReader {
  private rest = new Uint8Array();
  private skip = FILE_HEAD;

  read(piece: Uint8Array): StreamData[] {
    const bytes = new Uint8Array(this.rest.length + piece.length);
    bytes.set(this.rest);
    bytes.set(piece, this.rest.length);
    const found: StreamData[] = [];
    let at = this.skip;
    while (at + TAG_HEAD <= bytes.length) {
      const end = at + TAG_HEAD + numberAt(bytes, at + 1, 3);
      if (end > bytes.length) break;
      if (bytes[at] === VIDEO_TAG) found.push(...dataOfPicture(bytes.subarray(at + TAG_HEAD, end)));
      at = end + 4; // each tag is followed by its size
    }
    this.rest = bytes.slice(at);
    this.skip = Math.max(0, at - bytes.length);
    return found;
  }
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
