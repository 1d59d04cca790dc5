import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { coerceToBool, coerceToInt, coerceToText, decodeJsonMap, readJsonList } from '#core/json.ts';
import { hostMenuWire as wire } from '../wire.ts';

/** What an entry's id refers to. */
export const MenuEntryKind = enumeration('MenuEntryKind', {
  material: { code: 1 },
  gift: { code: 2 },
});
export type MenuEntryKind = MemberOf<typeof MenuEntryKind>;

/** Something that the host does on request, perhaps for a gift. */
export interface MenuEntry {
  readonly id: number | null;
  readonly name: string;
  readonly kind: MenuEntryKind;
}

export interface MenuPage {
  readonly entries: readonly MenuEntry[];
  /** One row at the lower edge instead of two columns. */
  readonly wide: boolean;
  /** The name of the menu's picture in the catalogue. */
  readonly pictureName: string | null;
}

export function readMenuPage(value: unknown): MenuPage {
  const map = decodeJsonMap(value);
  return {
    entries: readJsonList(map[wire.entries], readMenuEntry),
    wide: coerceToBool(map[wire.wide]) ?? false,
    pictureName: coerceToText(map[wire.pictureName]),
  };
}

function readMenuEntry(value: unknown): MenuEntry {
  const map = decodeJsonMap(value);
  return {
    id: coerceToInt(map[wire.id]),
    name: coerceToText(map[wire.name]) ?? '',
    kind: MenuEntryKind.withCode(coerceToInt(map[wire.kind]), MenuEntryKind.material),
  };
}
