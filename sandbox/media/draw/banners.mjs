/*
 * Builds the SVG markup of the banners as strings, without the outer svg element, which the caller
 * wraps around them. A strip lays a view from the scenery modules at the bottom, over it a dark
 * veil that thins out to the right, and on top the two texts, while the coin banner is composed
 * from shapes alone. The parts of each joined list paint over the ones before them, so their order
 * is the order of the layers. Nothing is drawn until an entry is called.
 */
import { at, circle, glow, group, linear, path, radial, rect, sparkle, stars } from './kit.mjs';
import { nature } from './nature.mjs';
import { town } from './town.mjs';

const font = 'font-family="Noto Sans CJK SC, sans-serif"';

/** A strip of a view of the given `width`, starting at `top`, with a text on the left. */
function banner(view, { width, top, ground }, title, line) {
  // The view is drawn 1200 high at its own width and then scaled to 900. `top` counts in the
  // view's units, hence the factor on the shift: with width 900 and top 160, rows 160 to 424 show.
  const scale = 900 / width;
  return [
    group(`transform="translate(0 ${-top * scale}) scale(${scale})"`, view(width, 1200)),
    linear(
      [
        [ground, 0, 0.92],
        [ground, 0.45, 0.7],
        [ground, 1, 0],
      ],
      (fill) => rect(0, 0, 900, 264, fill),
      [0, 0, 1, 0],
    ),
    `<text x="48" y="122" font-size="58" font-weight="800" fill="#fff" ${font} letter-spacing="2">${title}</text>`,
    `<text x="50" y="182" font-size="30" font-weight="500" fill="#ffe9cf" ${font}>${line}</text>`,
  ].join('');
}

/** The banners above lists, 900 by 264. */
export const banners = {
  river_lanterns: () =>
    banner(town.lanterns, { width: 900, top: 160, ground: '#2a1233' }, '一起放河灯', '今晚八点，桥头见'),
  night_radio: () =>
    banner(town.city_night, { width: 900, top: 520, ground: '#101a3a' }, '深夜电台月', '点一首歌，留一句话'),
  sea_voices: () =>
    banner(
      nature.sea_sunset,
      { width: 900, top: 420, ground: '#4a1d3a' },
      '把海声寄给我',
      '录一段，挂在廊下',
    ),
};

/**
 * The darker circle 5 lower peeks out as the rim. It lies inside the rotated group, so it turns
 * with the coin.
 */
const coin = (x, y, scale, turn = 0) =>
  at(
    x,
    y,
    scale,
    group(
      `transform="rotate(${turn})"`,
      circle(0, 5, 50, '#a85a08'),
      circle(0, 0, 50, '#f59b1c'),
      radial(['#fff0a8', '#ffd257', '#ffbe36'], (fill) => circle(0, 0, 39, fill), [0.35, 0.3, 0.8]),
      path('M0 -23L23 0L0 23L-23 0Z', '#f59b1c'),
    ),
  );

/** The banner on the page for buying coins, 900 by 383. */
export const coinBanner = () =>
  [
    linear(['#2c1450', '#7a2563', '#e0633c'], (fill) => rect(0, 0, 900, 383, fill), [0, 0, 1, 0.5]),
    at(400, 0, 1, stars(500, 383, 40, 11)),
    glow(700, 210, 330, '#ffcf70', 0.8),
    ...[
      [540, 330, 0.75, -14],
      [836, 320, 0.95, 12],
      [640, 300, 1.2, 8],
      [770, 238, 1.5, -10],
      [618, 166, 0.7, 18],
      [716, 96, 0.85, -6],
      [850, 116, 0.6, 20],
    ].map((place) => coin(...place)),
    sparkle(684, 188, 1.5),
    sparkle(822, 190, 1.1),
    sparkle(586, 92, 1.2),
    `<text x="50" y="158" font-size="66" font-weight="800" fill="#fff" ${font} letter-spacing="2">多充多送</text>`,
    `<text x="52" y="226" font-size="34" font-weight="500" fill="#ffe9cf" ${font}>328 元，3500 金币</text>`,
    rect(52, 264, 176, 60, '#fff', 'rx="30"'),
    `<text x="140" y="304" font-size="28" font-weight="700" fill="#c9283e" text-anchor="middle" ${font}>去看看</text>`,
  ].join('');
