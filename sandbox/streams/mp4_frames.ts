/** An encoded frame of a film. Times are in milliseconds. */
export interface Frame {
  /** The decoding time. */
  readonly at: number;
  /** The time from decoding to display. */
  readonly shownAfter: number;
  readonly whole: boolean;
  readonly data: Buffer;
}

export interface Film {
  /** The decoder configuration, sent before the first frame. */
  readonly decoderSetup: Buffer;
  readonly frames: readonly Frame[];
  readonly ms: number;
  readonly width: number;
  readonly height: number;
}

/** Reads the frames of an mp4 file with one H.264 track, as created by `media/draw`. */
export function readFilm(file: Buffer): Film {
  const track = boxIn(file, 'moov', 'trak', 'mdia');
  const header = boxIn(track, 'mdhd');
  const unitsInSecond = header.readUInt32BE(header[0] === 1 ? 20 : 12);
  const ms = (units: number) => Math.round((units * 1000) / unitsInSecond);
  const table = boxIn(track, 'minf', 'stbl');
  const sampleEntry = boxIn(table, 'stsd').subarray(16); // skips the headers of the list and the entry
  const durations = runsIn(boxIn(table, 'stts'));
  const offsets = runsIn(boxIn(table, 'ctts'));
  const whole = new Set(rowsIn(boxIn(table, 'stss'), 1).map(([number]) => number! - 1));
  let at = 0;
  const frames = samplesIn(file, table).map((data, index) => {
    const frame = { at: ms(at), shownAfter: ms(offsets[index] ?? 0), whole: whole.has(index), data };
    at += durations[index]!;
    return frame;
  });
  const [width, height] = [sampleEntry.readUInt16BE(24), sampleEntry.readUInt16BE(26)];
  return { decoderSetup: boxIn(sampleEntry.subarray(78), 'avcC'), frames, ms: ms(at), width, height };
}

function samplesIn(file: Buffer, table: Buffer): Buffer[] {
  const sizes = boxIn(table, 'stsz');
  const sizeOf = (index: number) => sizes.readUInt32BE(4) || sizes.readUInt32BE(12 + 4 * index);
  const chunks = rowsIn(boxIn(table, 'stco'), 1).map(([start]) => start!);
  const plan = rowsIn(boxIn(table, 'stsc'), 3);
  const samples: Buffer[] = [];
  chunks.forEach((start, chunk) => {
    const [, count] = plan.findLast(([first]) => first! <= chunk + 1)!;
    let from = start;
    for (let left = count!; left > 0; left--) {
      const to = from + sizeOf(samples.length);
      samples.push(file.subarray(from, to));
      from = to;
    }
  });
  return samples;
}

/** Finds a nested box and returns its content. */
function boxIn(content: Buffer, ...path: string[]): Buffer {
  const [name, ...rest] = path;
  for (let at = 0; at + 8 <= content.length; ) {
    const size = content.readUInt32BE(at) || content.length - at;
    if (content.toString('latin1', at + 4, at + 8) === name) {
      const inside = content.subarray(at + 8, at + size);
      return rest.length > 0 ? boxIn(inside, ...rest) : inside;
    }
    at += size;
  }
  throw new Error(`the film has no ${name}`);
}

/** Reads a table of whole numbers. */
function rowsIn(box: Buffer, columns: number): number[][] {
  return Array.from({ length: box.readUInt32BE(4) }, (_, row) =>
    Array.from({ length: columns }, (_, column) => box.readUInt32BE(8 + 4 * (row * columns + column))),
  );
}

/** Reads a run-length table into one value for each frame. */
function runsIn(box: Buffer): number[] {
  return rowsIn(box, 2).flatMap(([count, value]) => Array<number>(count!).fill(value!));
}
