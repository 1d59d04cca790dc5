/*
 * Unpacks a movie file and turns its protobuf messages into sprites, frames and shapes with values
 * that a canvas takes. A single `Reader` moves through the bytes from front to back, and
 * `readFields` hands each field to the function for its number. That function has to consume
 * exactly its value, because the next tag is read where it stops. Values that the file leaves out
 * keep the defaults set before reading. Pictures stay encoded.
 */
import { Reader } from 'protobufjs/minimal';

/** The arguments of a canvas's `transform`. */
export type Matrix = readonly [number, number, number, number, number, number];

/**
 * The geometry of a shape, before its transform. A `box` holds left, top, width and height.
 */
type Outline =
  | { readonly kind: 'path'; readonly d: string }
  | { readonly kind: 'rect'; readonly box: readonly number[]; readonly radius: number }
  | {
      readonly kind: 'ellipse';
      readonly x: number;
      readonly y: number;
      readonly rx: number;
      readonly ry: number;
    };

/**
 * A shape in the terms of a canvas. It leaves no trace when `outline` is null, or when both `fill`
 * and `stroke` are.
 */
export interface MovieShape {
  readonly outline: Outline | null;
  readonly transform: Matrix;
  readonly fill: string | null;
  readonly stroke: string | null;
  readonly strokeWidth: number;
  readonly cap: CanvasLineCap;
  readonly join: CanvasLineJoin;
  /**
   * 0 when the file gives none.
   */
  readonly miterLimit: number;
  /**
   * The length drawn, the length left out, and the offset at which the pattern starts.
   */
  readonly dash: readonly [number, number, number];
}

/** The state of a sprite in one frame. */
export interface SpriteFrame {
  /** The opacity, from 0 to 1. */
  readonly alpha: number;
  /**
   * The size to which the picture is stretched, before the transform.
   */
  readonly width: number;
  readonly height: number;
  readonly transform: Matrix;
  /**
   * Path data as in SVG, in the sprite's own coordinates.
   */
  readonly clip: string | null;
  readonly shapes: readonly MovieShape[];
}

export interface Sprite {
  /**
   * The name under which `images` may hold the sprite's picture.
   */
  readonly image: string;
  /** The image name of the sprite's mask, if it has one. */
  readonly mask: string | null;
  /**
   * Indexed by frame number. There may be more or fewer than `frameCount`, as the reader does not
   * compare them.
   */
  readonly frames: readonly SpriteFrame[];
}

/** The content of a movie file: sprites with a state for each frame. */
export interface MovieFile {
  readonly width: number;
  readonly height: number;
  readonly frameRate: number;
  readonly frameCount: number;
  /** Encoded pictures by name. May include sounds. */
  readonly images: ReadonlyMap<string, Uint8Array>;
  readonly sprites: readonly Sprite[];
}

const IDENTITY: Matrix = [1, 0, 0, 1, 0, 0];
/**
 * The position is the number in the file, for caps and joins alike: cap 2 is 'square', join 2 is
 * 'bevel'.
 */
const CAPS = ['butt', 'round', 'square'] as const;
const JOINS = ['miter', 'round', 'bevel'] as const;

/** Reads a compressed movie file. Fails when it is damaged or empty. */
export async function readMovieFile(packed: Uint8Array): Promise<MovieFile> {
  const stream = new Blob([packed as Uint8Array<ArrayBuffer>]).stream();
  // Reading to the end makes damaged or cut off data reject here, before any message is parsed.
  const bytes = await new Response(stream.pipeThrough(new DecompressionStream('deflate'))).arrayBuffer();
  const movie = readMovie(new Reader(new Uint8Array(bytes)));
  // Written as a negation so that NaN is refused too. A frame rate of 0 passes.
  if (!(movie.width > 0 && movie.height > 0 && movie.frameCount > 0)) throw new Error('an empty movie');
  return movie;
}

/**
 * Functions by field number, each of which reads the value of its field.
 */
type Fields = Record<number, (reader: Reader) => void>;

/** Reads the known fields of a message and skips all others. */
function readFields(reader: Reader, fields: Fields, length = reader.uint32()): void {
  // By now the default of `length` has read the length that precedes a nested message, so `pos` is
  // at its first field.
  const end = reader.pos + length;
  while (reader.pos < end) {
    const tag = reader.uint32();
    // The lower three bits of a tag are the wire type, the rest is the field number: 26 is field 3
    // with type 2, a value with its length in front.
    const read = fields[tag >>> 3];
    if (read) read(reader);
    else reader.skipType(tag & 7);
  }
}

/** Reads a message whose fields are all floats, numbered from 1. The file leaves out zeros. */
function readFloats(reader: Reader, count: number): number[] {
  // A field that is absent keeps its 0, so a matrix with only a, d and tx of 1, 1 and 5 becomes
  // [1, 0, 0, 1, 5, 0].
  const floats = new Array<number>(count).fill(0);
  const fields: Fields = {};
  for (let at = 0; at < count; at++) {
    fields[at + 1] = () => {
      floats[at] = reader.float();
    };
  }
  readFields(reader, fields);
  return floats;
}

function readMovie(reader: Reader): MovieFile {
  // The zeros remain when the file has no params, and `readMovieFile` then refuses the movie.
  const movie = { width: 0, height: 0, frameRate: 0, frameCount: 0 };
  const images = new Map<string, Uint8Array>();
  const sprites: Sprite[] = [];
  const params: Fields = {
    1: () => (movie.width = reader.float()),
    2: () => (movie.height = reader.float()),
    3: () => (movie.frameRate = reader.int32()),
    4: () => (movie.frameCount = reader.int32()),
  };
  // Protobuf stores each entry of a map as a small message with the key as field 1 and the value
  // as field 2. If a name occurs twice, the later entry wins.
  const readImage = () => {
    let name = '';
    let bytes = new Uint8Array();
    readFields(reader, {
      1: () => (name = reader.string()),
      2: () => (bytes = reader.bytes() as Uint8Array<ArrayBuffer>),
    });
    images.set(name, bytes);
  };
  // The outermost message has no length in front, so the length of the whole data is passed.
  // Without it the first tag would be taken for a length.
  readFields(
    reader,
    { 2: () => readFields(reader, params), 3: readImage, 4: () => sprites.push(readSprite(reader)) },
    reader.len,
  );
  return { ...movie, images, sprites };
}

function readSprite(reader: Reader): Sprite {
  let image = '';
  let mask: string | null = null;
  const frames: SpriteFrame[] = [];
  readFields(reader, {
    1: () => (image = reader.string()),
    // The frame before already holds its final shapes, so they carry on through any number of
    // frames that keep them. The first frame has nothing to keep.
    2: () => frames.push(readSpriteFrame(reader, frames.at(-1)?.shapes ?? [])),
    3: () => (mask = reader.string() || null),
  });
  return { image, mask, frames };
}

/**
 * The type of a shape that draws nothing itself but repeats the shapes of the frame before.
 */
const KEEPS_SHAPES = 3;

function readSpriteFrame(reader: Reader, shapesBefore: readonly MovieShape[]): SpriteFrame {
  let alpha = 0;
  let [width, height] = [0, 0];
  let transform = IDENTITY;
  let clip: string | null = null;
  let shapes: MovieShape[] = [];
  let keeps = false;
  readFields(reader, {
    1: () => (alpha = reader.float()),
    // The first two numbers, the position of the box, are dropped.
    2: () => ([, , width = 0, height = 0] = readFloats(reader, 4)),
    // Only a missing matrix means the identity. In one that is present, each missing number is 0.
    3: () => (transform = readFloats(reader, 6) as unknown as Matrix),
    4: () => (clip = reader.string() || null),
    5: () => {
      const { type, shape } = readShape(reader);
      if (type === KEEPS_SHAPES) keeps = true;
      else shapes.push(shape);
    },
  });
  // One shape of the keeping type is enough, and it outweighs shapes that the frame lists itself.
  if (keeps) shapes = [...shapesBefore];
  return { alpha, width, height, transform, clip, shapes };
}

/**
 * The outline follows from which message is present, not from `type`. The type is returned so that
 * `readSpriteFrame` can recognise a frame that keeps its shapes.
 */
function readShape(reader: Reader): { type: number; shape: MovieShape } {
  let type = 0;
  let outline: Outline | null = null;
  let transform = IDENTITY;
  const style = {
    fill: null as string | null,
    stroke: null as string | null,
    strokeWidth: 0,
    cap: CAPS[0] as CanvasLineCap,
    join: JOINS[0] as CanvasLineJoin,
    miterLimit: 0,
    dash: [0, 0, 0] as [number, number, number],
  };
  const styles: Fields = {
    1: () => (style.fill = readColor(reader)),
    2: () => (style.stroke = readColor(reader)),
    3: () => (style.strokeWidth = reader.float()),
    // An unknown number gives undefined from the list and falls back to the default, as with the
    // join below.
    4: () => (style.cap = CAPS[reader.int32()] ?? 'butt'),
    5: () => (style.join = JOINS[reader.int32()] ?? 'miter'),
    6: () => (style.miterLimit = reader.float()),
    7: () => (style.dash[0] = reader.float()),
    8: () => (style.dash[1] = reader.float()),
    9: () => (style.dash[2] = reader.float()),
  };
  readFields(reader, {
    1: () => (type = reader.int32()),
    2: () => readFields(reader, { 1: () => (outline = { kind: 'path', d: reader.string() }) }),
    3: () => {
      const [x = 0, y = 0, width = 0, height = 0, radius = 0] = readFloats(reader, 5);
      // A missing radius is 0, which gives square corners.
      outline = { kind: 'rect', box: [x, y, width, height], radius: positive(radius) };
    },
    4: () => {
      const [x = 0, y = 0, rx = 0, ry = 0] = readFloats(reader, 4);
      outline = { kind: 'ellipse', x, y, rx: positive(rx), ry: positive(ry) };
    },
    10: () => readFields(reader, styles),
    11: () => (transform = readFloats(reader, 6) as unknown as Matrix),
  });
  return { type, shape: { outline, transform, ...style } };
}

/** A negative radius makes the canvas throw, which would end the whole frame. */
const positive = (radius: number) => Math.max(radius, 0);

/**
 * The file has channels from 0 to 1, CSS wants them up to 255: 0, 1, 0 and 0.5 become 'rgb(0 255 0
 * / 0.5)'. A missing alpha is 0 and makes the colour invisible.
 */
function readColor(reader: Reader): string {
  const [red = 0, green = 0, blue = 0, alpha = 0] = readFloats(reader, 4);
  return `rgb(${red * 255} ${green * 255} ${blue * 255} / ${alpha})`;
}
