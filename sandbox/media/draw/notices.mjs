/*
 * Builds an invitation card as SVG markup from a scaled town picture, a dark fade and centred
 * text, clipped together.
 */
import { clip, group, linear, rect } from './kit.mjs';
import { town } from './town.mjs';

const serif = 'font-family="Noto Serif CJK SC, serif" font-weight="700" text-anchor="middle"';
const text = (y, size, fill, words, more = '') =>
  `<text x="360" y="${y}" font-size="${size}" fill="${fill}" ${serif} ${more}>${words}</text>`;

/** The invitations shown at the start of the application, 720 by 720 with round corners. */
export const notices = {
  // The 900 by 920 picture shrinks to 720 by 736 and moves up by 20. It spans y from -20 to 716
  // and so fills the clip, which ends at 700.
  lantern_fair: () =>
    clip(
      rect(40, 20, 640, 680, '#000', 'rx="44"'),
      group('transform="translate(0 -20) scale(0.8)"', town.lanterns(900, 920, 0.3)),
      linear(
        [
          ['#1a0d26', 0, 0],
          ['#1a0d26', 0.5, 0.85],
          ['#1a0d26', 1, 1],
        ],
        (fill) => rect(0, 330, 720, 400, fill),
      ),
      text(500, 92, '#ffe6b8', '桂月灯会', 'letter-spacing="10"'),
      text(556, 30, '#f3c9a6', '月亮圆的那几天，廊下每晚都点灯'),
      rect(250, 594, 220, 70, '#fe2c55', 'rx="35"'),
      text(641, 32, '#fff', '去看看'),
    ),
};
