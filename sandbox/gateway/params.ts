import { coerceToBool, coerceToInt, coerceToText } from '#core/json.ts';
import { refuse, WRONG_CALL } from './refusal.ts';

/**
 * The parameters of a call, by the names of the feature's `wire.ts`. Some kinds of request send every value as text:
 * `int` and `flag` read both forms. A missing parameter refuses the call.
 */
export class Params {
  constructor(readonly all: Readonly<Record<string, unknown>>) {}

  text = (key: string): string => this.required(key, this.optionalText(key));
  int = (key: string): number => this.required(key, this.optionalInt(key));

  optionalText(key: string): string | null {
    return coerceToText(this.all[key]);
  }

  optionalInt(key: string): number | null {
    return coerceToInt(this.all[key]);
  }

  /** A missing flag is false. */
  flag(key: string): boolean {
    return coerceToBool(this.all[key]) ?? false;
  }

  /** Reads a list, which may be sent as JSON or as text separated by commas. Empty if it is missing. */
  texts(key: string): readonly string[] {
    const value = this.all[key];
    const text = coerceToText(value) ?? '';
    const items = Array.isArray(value) ? value : text.startsWith('[') ? JSON.parse(text) : text.split(',');
    return items.map(String).filter(Boolean);
  }

  private required<T>(key: string, value: T | null): T {
    if (value === null) throw refuse(WRONG_CALL, `${key}: missing or of another kind`);
    return value;
  }
}
