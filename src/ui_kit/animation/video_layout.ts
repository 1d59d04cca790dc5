import {
  coerceToInt,
  decodeJsonMap,
  type JsonMap,
  readJsonList,
  readOrNull,
  requiredInt,
} from '#core/json.ts';

/** Left, top, width and height, each as a share of the video's own. */
export type Area = readonly [number, number, number, number];

/** A video of two pictures: one with the colours, one that is the lighter the more is to be seen of them. */
export interface VideoLayout {
  /** In pixels, of what is to be seen. */
  readonly width: number;
  readonly height: number;
  readonly colors: Area;
  readonly alpha: Area;
}

/** The file says where its pictures lie; null when it does not. */
export function readVideoLayout(file: Uint8Array): VideoLayout | null {
  const json = findBox(file, 'vapc');
  return (
    json && readOrNull(() => readLayout(decodeJsonMap(decodeJsonMap(new TextDecoder().decode(json))['info'])))
  );
}

/** Without a word about it the alpha half lies on the left. */
export function halvesOf(videoWidth: number, videoHeight: number): VideoLayout {
  return { width: videoWidth / 2, height: videoHeight, alpha: [0, 0, 0.5, 1], colors: [0.5, 0, 0.5, 1] };
}

function readLayout(info: JsonMap): VideoLayout {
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

/** The content of a box that stands in the file itself, not in another box. */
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
