import { decodeJsonMap, optionalInt, requiredBool, requiredInt, requiredText } from '#core/json.ts';
import { clipWire as wire } from './wire.ts';

/** One video of a series. */
export interface Clip {
  readonly id: number;
  /** By which the service knows the uploaded video. */
  readonly mediaKey: string;
  readonly title: string;
  readonly coverUrl: string;
  /** Its place in the series, 1 for the first; null while it has none yet. */
  readonly number: number | null;
  readonly seconds: number;
}

export function readClip(value: unknown): Clip {
  const map = decodeJsonMap(value);
  requiredBool(map, wire.playable); // without it the record is not whole yet
  return {
    id: requiredInt(map, wire.id),
    mediaKey: requiredText(map, wire.mediaKey),
    title: requiredText(map, wire.title),
    coverUrl: requiredText(map, wire.coverUrl),
    number: optionalInt(map, wire.number),
    seconds: requiredInt(map, wire.seconds),
  };
}
