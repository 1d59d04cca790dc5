import { group, linear, rect } from './kit.mjs';
import { nature } from './nature.mjs';
import { town } from './town.mjs';

const font = 'font-family="Noto Sans CJK SC, sans-serif"';

/** A strip of a view that is `width` wide, from `top` on, with words on its left. */
function banner(view, { width, top, ground }, title, line) {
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

/** They lie over lists, 900 by 264. */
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
