import { charactersOf } from '#core/characters.ts';
import { fillText } from '#core/text_table.ts';
import { texts } from '../texts.ts';

const MAX_LENGTH = 10;

/** Checks a new name. Returns the problem as a text for the person, or null. */
export function checkShortText(name: string): string | null {
  const { length } = charactersOf(name.trim());
  if (length === 0) return texts.nameEmpty;
  return length > MAX_LENGTH ? fillText(texts.nameTooLong, { count: MAX_LENGTH }) : null;
}
