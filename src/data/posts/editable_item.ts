import { decodeJsonMap, optionalText, requiredInt, requiredText } from '#core/json.ts';
import type { JsonValue } from '#core/json_value.ts';
import { handoverWire as wire } from './wire.ts';

/** A series of clips that the signed-in person made and can edit. */
export interface EditableItem {
  readonly id: string;
  readonly coverUrl: string;
  readonly title: string;
  readonly description: string | null;
  readonly clipCount: number;
  /** The number of clips that are made but not visible in the series yet. */
  readonly waitingClips: number;
  /** In coins: all clips together, and a single clip. */
  readonly wholePrice: number;
  readonly clipPrice: number;
  /** How many clips, from the first on, can be watched for free. */
  readonly freeClips: number;
}

export function readEditableItem(value: unknown): EditableItem {
  const map = decodeJsonMap(value);
  return {
    id: requiredText(map, wire.id),
    coverUrl: requiredText(map, wire.coverUrl),
    title: requiredText(map, wire.title),
    description: optionalText(map, wire.description),
    clipCount: requiredInt(map, wire.clipCount),
    waitingClips: requiredInt(map, wire.waitingClips),
    wholePrice: requiredInt(map, wire.wholePrice),
    clipPrice: requiredInt(map, wire.clipPrice),
    freeClips: requiredInt(map, wire.freeClips),
  };
}

export function writeEditableItem(item: EditableItem): JsonValue {
  return {
    [wire.id]: item.id,
    [wire.coverUrl]: item.coverUrl,
    [wire.title]: item.title,
    [wire.description]: item.description,
    [wire.clipCount]: item.clipCount,
    [wire.waitingClips]: item.waitingClips,
    [wire.wholePrice]: item.wholePrice,
    [wire.clipPrice]: item.clipPrice,
    [wire.freeClips]: item.freeClips,
  };
}
