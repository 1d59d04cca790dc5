import '@fontsource/rajdhani/latin-500.css';
import '@fontsource/rajdhani/latin-600.css';
import '@fontsource/rajdhani/latin-700.css';
import { fontFamily } from '../frame/theme.ts';

/** The font for ids, counts and amounts. The browser loads each weight when a text first uses it. */
export const figureFont = `Rajdhani, ${fontFamily}`;
