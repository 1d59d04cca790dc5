/** Colours of the dark theme. Style sheets read them as `var(--accent)` and so on. */
export const colors = {
  accent: '#fe2c55',
  background: '#141218',
  lightText: '#fefefa',
  greyText: '#d4d8da',
  nameText: '#eaeaeb',
  darkText: '#111111',
  mutedText: '#94989a',
  faintText: '#8a8b91',
  giftText: '#fff7b8',
  noticeText: '#ffe56b',
  lightSheet: '#f9f9f9',
  bar: '#242424',
  card: '#1f1d24',
  field: '#26242c',
  bubble: '#1c212d',
  hairline: '#272629',
  outline: '#484848',
  disabled: '#dddddd',
  coin: '#ffc53d',
  gold: '#ffc24f',
  error: '#cf6679',
  barrier: 'rgb(0 0 0 / 54%)',
  toast: 'rgb(0 0 0 / 87%)',
} as const;

/** The background's colour, partly transparent. Style sheets write `rgb(from var(--background) r g b / 40%)`. */
export const shade = (percent: number) => `rgb(from ${colors.background} r g b / ${percent}%)`;

export const fontFamily =
  '"PingFang SC", "PingFang TC", "PingFang HK", "Heiti SC", "Noto Sans CJK SC", "Noto Sans SC", system-ui, sans-serif';

/** Text sizes in pixels. Style sheets read them as `var(--text-body)` and so on. */
export const textSizes = {
  tiny: 10,
  mini: 11,
  small: 12,
  compact: 13,
  body: 14,
  medium: 15,
  large: 16,
  title: 18,
  heading: 20,
  huge: 24,
} as const;

export type TextSize = keyof typeof textSizes;

/** Properties of `Text` for titles. */
export const textStyles = {
  barTitle: { size: 17, weight: 500, color: colors.lightText, spacing: 1.2 },
  title: { size: 'title', weight: 600, color: colors.lightText },
} as const;

export const curves = {
  easeOut: 'cubic-bezier(0, 0, 0.58, 1)',
} as const;
