import { colors } from '#ui_kit/frame/theme.ts';
import { parseHexColour } from './decorated_text.tsx';

/** The luminance above which white text is hard to read. */
const LIGHT = 0.3;
const weights = [0.2126, 0.7152, 0.0722];

/** Returns a readable text colour for a background colour from the service. */
export function textColorOn(ground: string): string {
  const hex = parseHexColour(ground) ?? '#000000';
  const reflected = weights.map((weight, at) => {
    const part = Number.parseInt(hex.slice(1 + 2 * at, 3 + 2 * at), 16) / 255;
    return weight * (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4);
  });
  return reflected.reduce((sum, part) => sum + part) > LIGHT ? colors.darkText : '#fff';
}
