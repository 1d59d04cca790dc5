import {
  coerceToInt,
  decodeJsonMap,
  type JsonMap,
  readJsonList,
  readOrNull,
  requiredInt,
} from '#core/json.ts';

/** Left, top, width and height, as shares of the whole video. */
export type Area = readonly [number, number, number, number];

/**
 * The layout of a video with transparency. Each frame has two parts: the colours, and the opacity as a grey
 * picture.
 */
export interface AlphaVideoLayout {
  /** The size of the visible picture, in pixels. */
  readonly width: number;
  readonly height: number;
  readonly colors: Area;
  readonly alpha: Area;
}

/** Reads the layout from a video file; null when the file has none. */
export function readAlphaVideoLayout(file: Uint8Array): AlphaVideoLayout | null {
  const json = findBox(file, 'vapc');
  return (
    json && readOrNull(() => readLayout(decodeJsonMap(decodeJsonMap(new TextDecoder().decode(json))['info'])))
  );
}

/** The layout of a file that does not contain one: opacity on the left, colours on the right. */
export function sideBySideLayout(videoWidth: number, videoHeight: number): AlphaVideoLayout {
  return { width: videoWidth / 2, height: videoHeight, alpha: [0, 0, 0.5, 1], colors: [0.5, 0, 0.5, 1] };
}

function readLayout(info: JsonMap): AlphaVideoLayout {
  const [videoWidth, videoHeight] = [requiredInt(info, 'videoW'), requiredInt(info, 'videoH')];
  const area = (value: unknown): Area => {
    const [x, y, width, height] = readJsonList(value, coerceToInt) as [number, number, number, number];
    if (!(width > 0 && height > 0)) throw new Error('an empty part of a video');
    return [x / videoWidth, y / videoHeight, width / videoWidth, height / videoHeight];
  };
  return {
    width: requiredInt(info, 'w'),
    height: requiredInt(info, 'h'),
    colors: area(info['rgbFrame']),
    alpha: area(info['aFrame']),
  };
}

/** Returns the content of a top-level MP4 box. */
function findBox(file: Uint8Array, wanted: string): Uint8Array | null {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength);
  for (let at = 0; at + 8 <= file.length; ) {
    const short = view.getUint32(at);
    const long = short === 1 && at + 16 <= file.length;
    const size = long ? Number(view.getBigUint64(at + 8)) : short || file.length - at;
    const name = String.fromCharCode(...file.subarray(at + 4, at + 8));
    if (name === wanted) return file.subarray(at + (long ? 16 : 8), at + size);
    if (size < 8) return null;
    at += size;
  }
  return null;
}
