import { decodeJsonMap, optionalInt, requiredBool, requiredInt, requiredText } from '#core/json.ts';
import { clipWire as wire } from './wire.ts';

/** One video of a series. */
export interface Clip {
  readonly id: number;
  /** The service's id of the uploaded video. */
  readonly mediaKey: string;
  readonly title: string;
  readonly coverUrl: string;
  /** The clip's position in the series, starting at 1; null when it has none yet. */
  readonly number: number | null;
  readonly seconds: number;
}

export function readClip(value: unknown): Clip {
  const map = decodeJsonMap(value);
  requiredBool(map, wire.playable); // an incomplete record does not have it
  return {
    id: requiredInt(map, wire.id),
    mediaKey: requiredText(map, wire.mediaKey),
    title: requiredText(map, wire.title),
    coverUrl: requiredText(map, wire.coverUrl),
    number: optionalInt(map, wire.number),
    seconds: requiredInt(map, wire.seconds),
  };
}
