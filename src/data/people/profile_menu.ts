/*
 * Reads the two groups of menu entries, `services` and `more`, from one map, with the same entry
 * reader for both, so their entries follow the same rules. An entry must have a label and an icon
 * address, while its link may be missing and is then null.
 */
import { decodeJsonMap, optionalText, readJsonList, requiredText } from '#core/json.ts';
import { profileMenuWire as wire } from './wire.ts';

export interface ProfileMenuEntry {
  readonly label: string;
  readonly iconUrl: string;
  readonly linkUrl: string | null;
}

/** The menu entries below the person's own profile. */
export interface ProfileMenuConfig {
  readonly services: readonly ProfileMenuEntry[];
  readonly more: readonly ProfileMenuEntry[];
}

export function readProfileMenuConfig(value: unknown): ProfileMenuConfig {
  const map = decodeJsonMap(value);
  return {
    services: readJsonList(map[wire.services], readProfileMenuEntry),
    more: readJsonList(map[wire.more], readProfileMenuEntry),
  };
}

function readProfileMenuEntry(value: unknown): ProfileMenuEntry {
  const map = decodeJsonMap(value);
  return {
    label: requiredText(map, wire.label),
    iconUrl: requiredText(map, wire.iconUrl),
    linkUrl: optionalText(map, wire.linkUrl),
  };
}
