/*
 * Converts a collection to a JSON map and back. Both directions use the same keys, so a member
 * added to one must be added to the other or it is lost on the way. Only the id is required of the
 * collection itself; the last clip is a nested map with stricter rules.
 */
import { asTextOrNull, decodeJsonMap, optionalTexts, requiredInt, requiredText } from '#core/json.ts';
import type { JsonValue } from '#core/json_value.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { handoverWire as wire } from './wire.ts';

/** The clip of a collection at which the person stopped watching. */
export interface LastClip {
  readonly id: number;
  readonly position: number;
  readonly seconds: number;
  readonly url: URL;
  readonly caption: string | null;
}

/** A collection of clips, as grids show it and pass it to the player page. */
export interface CollectionSummary {
  readonly id: string;
  readonly coverUrl: string | null;
  readonly title: string | null;
  readonly description: string | null;
  readonly cornerLabel: string | null;
  readonly tags: readonly string[] | null;
  readonly lastClip: LastClip | null;
}

export function readCollectionSummary(value: unknown): CollectionSummary {
  const map = decodeJsonMap(value);
  // Tags that are not a list become null and never reach `optionalTexts`.
  return {
    id: requiredText(map, wire.id),
    coverUrl: asTextOrNull(map[wire.coverUrl]),
    title: asTextOrNull(map[wire.title]),
    description: asTextOrNull(map[wire.description]),
    cornerLabel: asTextOrNull(map[wire.cornerLabel]),
    tags: Array.isArray(map[wire.tags]) ? optionalTexts(map, wire.tags) : null,
    lastClip: readLastClip(map[wire.lastClip]),
  };
}

export function writeCollectionSummary(summary: CollectionSummary): JsonValue {
  const { id, coverUrl, title, description, cornerLabel, tags, lastClip } = summary;
  // A null `lastClip` is written as null. Its address goes out as text, which `readLastClip`
  // parses again.
  return {
    [wire.id]: id,
    [wire.coverUrl]: coverUrl,
    [wire.title]: title,
    [wire.description]: description,
    [wire.cornerLabel]: cornerLabel,
    [wire.tags]: tags,
    [wire.lastClip]: lastClip && {
      [wire.id]: lastClip.id,
      [wire.position]: lastClip.position,
      [wire.seconds]: lastClip.seconds,
      [wire.url]: lastClip.url.href,
      [wire.caption]: lastClip.caption,
    },
  };
}

/** Null without a full web address: there would be nothing to play. */
function readLastClip(value: unknown): LastClip | null {
  const map = decodeJsonMap(value);
  const url = tryParseUri(map[wire.url]);
  // This check stands before the required numbers, so a clip without an address is null even when
  // they are missing too. With an address, a missing id throws and the whole summary fails. An
  // address that parses but has an empty host, as a local file's can, also gives null.
  if (!url?.host) return null;
  return {
    id: requiredInt(map, wire.id),
    position: requiredInt(map, wire.position),
    seconds: requiredInt(map, wire.seconds),
    url,
    caption: asTextOrNull(map[wire.caption]),
  };
}
