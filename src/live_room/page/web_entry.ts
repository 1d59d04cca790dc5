import { decodeJsonMap, requiredInt, requiredText } from '#core/json.ts';
import { webEntryWire as wire } from '../wire.ts';

/** A small game in a room: a web page with this aspect ratio. */
export interface WebEntry {
  readonly title: string;
  readonly imageUrl: string;
  readonly width: number;
  readonly height: number;
  readonly link: string;
}

export function readWebEntry(value: unknown): WebEntry {
  const map = decodeJsonMap(value);
  return {
    title: requiredText(map, wire.title),
    imageUrl: requiredText(map, wire.imageUrl),
    width: requiredInt(map, wire.width),
    height: requiredInt(map, wire.height),
    link: requiredText(map, wire.link),
  };
}
