import { decodeJsonMap, type JsonMap, requiredInt } from '#core/json.ts';
import { videoLayoutWire as wire } from '../wire.ts';

/** A part of the video, in pixels of the canvas or the stage. */
export interface VideoRegion {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** The places of the hosts on the canvas of the video stream. */
export interface VideoLayout {
  readonly mode: 'full' | 'split';
  readonly width: number;
  readonly height: number;
  readonly first: VideoRegion;
  /** The other host's region. */
  readonly second: VideoRegion | null;
}

const canvas = { width: 720, height: 1280 };

export const fullLayout: VideoLayout = {
  mode: 'full',
  ...canvas,
  first: { left: 0, top: 0, right: 720, bottom: 1280 },
  second: null,
};

export const splitLayout: VideoLayout = {
  mode: 'split',
  ...canvas,
  first: { left: 0, top: 256, right: 360, bottom: 726 },
  second: { left: 360, top: 256, right: 720, bottom: 726 },
};

/** Reads a layout message, which the stream sends between its frames. */
export function readVideoLayoutFromJson(message: JsonMap): VideoLayout {
  const second = decodeJsonMap(message[wire.second]);
  return {
    mode: message[wire.split] === true ? 'split' : 'full',
    width: requiredInt(message, wire.width),
    height: requiredInt(message, wire.height),
    first: readRegion(decodeJsonMap(message[wire.first])),
    second: Object.keys(second).length > 0 ? readRegion(second) : null,
  };
}

function readRegion(map: JsonMap): VideoRegion {
  const [left, top] = [requiredInt(map, wire.left), requiredInt(map, wire.top)];
  return {
    left,
    top,
    right: left + requiredInt(map, wire.width),
    bottom: top + requiredInt(map, wire.height),
  };
}

/** The places of both hosts on the stage; null while the video has only one. */
export function findHosts(
  layout: VideoLayout,
  box: { readonly width: number; readonly height: number },
): { readonly own: VideoRegion; readonly peer: VideoRegion } | null {
  const own = mapLayoutRegionToBox(layout, layout.first, box);
  const peer = mapLayoutRegionToBox(layout, layout.second, box);
  return own && peer && { own, peer };
}

/**
 * Converts a region from canvas to stage coordinates; null for an empty one, and while the video has one host. The
 * canvas is as wide as the stage and at least as high; the rest is cropped equally at the top and the bottom.
 */
export function mapLayoutRegionToBox(
  { mode, width, height }: VideoLayout,
  region: VideoRegion | null,
  box: { readonly width: number; readonly height: number },
): VideoRegion | null {
  if (mode === 'full' || !region || region.left >= region.right || region.top >= region.bottom) return null;
  const across = box.width / width;
  const down = Math.max(across, box.height / height);
  const cutOff = (height * down - box.height) / 2;
  return {
    left: region.left * across,
    top: region.top * down - cutOff,
    right: region.right * across,
    bottom: region.bottom * down - cutOff,
  };
}
