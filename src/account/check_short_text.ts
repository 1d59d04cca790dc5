import { charactersOf } from '#core/characters.ts';
import { fillText } from '#core/text_table.ts';
import { texts } from './texts.ts';

const LONGEST = 10;

/** Checks a new name. Returns the problem as a text for the person, or null. */
export function checkShortText(name: string): string | null {
  const { length } = charactersOf(name.trim());
  if (length === 0) return texts.nameEmpty;
  return length > LONGEST ? fillText(texts.nameTooLong, { count: LONGEST }) : null;
}
