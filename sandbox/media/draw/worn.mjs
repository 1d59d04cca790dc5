/*
 * Maps the name of each decoration to a size and a function that builds its shapes as SVG text, so
 * nothing is drawn until that function is called. The shapes stand in painting order, where later
 * ones cover earlier ones: the garland puts its leaves over the ring and its flowers over the
 * leaves. Garland and moonlight share `ring` and the geometry of a 300 square, whereas the others
 * place their shapes within a size of their own. The gradient helpers hand their paint to a
 * callback, which puts it into a fill or a stroke.
 */
import {
  at,
  circle,
  ellipse,
  group,
  lantern,
  line,
  linear,
  path,
  radial,
  round,
  sparkle,
  TURN,
  times,
} from './kit.mjs';

/** Draws at `count` places around a picture of 240 in a square of 300, starting at the top. */
const around = (count, draw) =>
  times(count, (nth) => {
    // A quarter turn is subtracted because an angle of zero points to the right, and since y grows
    // downwards the places run clockwise. With a count of 6, place 0 lands at (150, 20) and place
    // 3 at (150, 280). The garland's leaves rely on this spacing: 18 places are 20 degrees apart
    // and each leaf is rotated by `nth * 20 + 40`, so another count needs another factor there. At
    // a radius of 130 a leaf, which reaches 15 from its own centre, stays within 145 of the middle
    // and so inside the square.
    const turn = (nth / count) * TURN - TURN / 4;
    return draw(round(150 + 130 * Math.cos(turn)), round(150 + 130 * Math.sin(turn)), nth);
  });

/**
 * The stroke is 9 wide on a radius of 127, so it covers the band from 122.5 to 131.5 around the
 * middle. That leaves 2.5 free around a round picture of 240, whose radius is 120, and the fill of
 * `none` keeps the picture visible. Shapes that `around` places at 130 have their centres on this
 * band.
 */
const ring = (colors) =>
  linear(
    colors,
    (stroke) => circle(150, 150, 127, 'none', `stroke="${stroke}" stroke-width="9"`),
    [0, 0, 1, 1],
  );

/** The decorations that people wear, on a transparent background: size and drawing. */
export const worn = {
  garland: [
    [300, 300],
    () => [
      ring(['#7fc98a', '#2f7d5b', '#7fc98a']),
      around(18, (x, y, nth) =>
        ellipse(
          x,
          y,
          15,
          7,
          nth % 2 ? '#57a86c' : '#8fd69a',
          `transform="rotate(${nth * 20 + 40} ${x} ${y})"`,
        ),
      ),
      around(6, (x, y) => circle(x, y, 8, '#ff9ac0') + circle(x, y, 3.5, '#fff3c4')),
      at(52, 226, 0.5, lantern('#e8442e', '#ffcf70', 60)),
      at(248, 226, 0.5, lantern('#e8442e', '#ffcf70', 60)),
    ],
  ],
  moonlight: [
    [300, 300],
    () => [
      ring(['#fff3d6', '#8c8fe0', '#4a4fa8']),
      path('M196 22A40 40 0 1 0 244 74A32 32 0 1 1 196 22Z', '#ffe9a8'),
      sparkle(58, 62, 1.4, '#fff3c4'),
      sparkle(34, 110, 0.8, '#fff3c4'),
      sparkle(262, 196, 1, '#fff3c4'),
      sparkle(216, 262, 1.3, '#fff3c4'),
      group('opacity=".95"', ellipse(96, 264, 40, 13, '#eef0ff'), ellipse(72, 254, 24, 14, '#eef0ff')),
    ],
  ],
  owl: [
    [80, 80],
    () => [
      radial(['#5a3a9a', '#2c2260'], (fill) => circle(40, 40, 38, fill)),
      circle(40, 40, 36, 'none', 'stroke="#f0c36b" stroke-width="3"'),
      path('M20 24L28 30H52L60 24L58 54Q40 72 22 54Z', '#c98a4b'),
      circle(31, 40, 9, '#fff3d6') + circle(49, 40, 9, '#fff3d6'),
      circle(32, 41, 4.5, '#2c2260') + circle(48, 41, 4.5, '#2c2260'),
      path('M36 49H44L40 56Z', '#ffb84d'),
    ],
  ],
  lights: [
    [580, 68],
    () => [
      linear(
        ['#4a2a7a', '#a8407a', 'rgb(150 50 90 / 45%)'],
        (fill) => path('M34 0H546A34 34 0 0 1 546 68H34A34 34 0 0 1 34 0Z', fill),
        [0, 0, 1, 0],
      ),
      line('M60 0Q200 22 330 0Q440 22 560 0', '#ffd98a', 2, 'opacity=".7"'),
      ...[396, 452, 508].map((x, nth) => at(x, nth % 2 ? 18 : 14, 0.24, lantern('#e8442e', '#ffcf70', 50))),
      sparkle(90, 52, 0.7, '#fff3c4'),
      sparkle(250, 54, 0.6, '#fff3c4'),
      sparkle(426, 54, 0.7, '#fff3c4'),
    ],
  ],
  dusk: [
    [856, 300],
    () => [
      linear(['#ffd3bd', '#ffe3ec', 'rgb(255 255 255 / 0)'], (fill) =>
        path('M0 70Q0 40 30 40H826Q856 40 856 70V300H0Z', fill),
      ),
      circle(700, 112, 38, '#fff6e0'),
      ...[
        [120, 130, 1.2],
        [560, 190, 0.9],
        [330, 84, 0.7],
      ].map(([x, y, size]) =>
        at(
          x,
          y,
          size,
          ellipse(0, 0, 90, 18, '#fff'),
          ellipse(-24, -14, 40, 20, '#fff'),
          ellipse(28, -10, 34, 16, '#fff'),
        ),
      ),
      line('M214 40V92M258 40V66', '#d98a6a', 3),
      at(214, 104, 0.42, lantern('#e8442e', '#ffcf70', 50)),
      at(258, 76, 0.3, lantern('#e8442e', '#ffcf70', 50)),
    ],
  ],
  /** A badge as wide as its text. */
  ferry: [
    [176, 80],
    () => [
      linear(
        ['#1d6fa8', '#43c0c8'],
        (fill) => `<rect x="2" y="6" width="172" height="68" rx="34" fill="${fill}"/>`,
      ),
      `<rect x="6" y="10" width="164" height="60" rx="30" fill="none" stroke="#e4fbff" stroke-width="3"/>`,
      path('M20 44H70L60 58H30Z', '#fff6e0') +
        path('M44 18V40H26Z', '#ffcf70') +
        path('M48 22V40H62Z', '#ff9d6b'),
      `<text x="120" y="52" font-size="34" font-weight="700" text-anchor="middle" fill="#fff">渡口</text>`,
    ],
  ],
  /** A skin for profile cards, whose middle is free for the picture. */
  eaves: [
    [856, 400],
    () => [
      linear(['#7a2436', '#b8453f'], (fill) => path('M0 96Q428 168 856 96V124Q428 196 0 124Z', fill)),
      path('M0 90Q428 162 856 90', 'none', 'stroke="#f0c36b" stroke-width="7"'),
      ...[
        [60, 118, 0.8],
        [156, 132, 0.62],
        [244, 142, 0.46],
        [612, 142, 0.46],
        [700, 132, 0.62],
        [796, 118, 0.8],
      ].map(
        ([x, y, size]) =>
          line(`M${x} ${y}V${y + 46}`, '#d98a6a', 3) +
          at(x, y + 32 + 40 * size, size, lantern('#e8442e', '#ffcf70', 50)),
      ),
      ...[
        [110, 300, 1],
        [300, 240, 0.7],
        [566, 246, 0.8],
        [760, 306, 1.1],
      ].map(([x, y, size]) => sparkle(x, y, size, '#ffd98a')),
    ],
  ],
  /** The background of chat lines and entrance banners in rooms, stretched to their size. */
  night_sky: [
    [400, 80],
    () => [
      linear(
        ['#3b2a7a', '#6a3d8f', '#2b3f86'],
        (fill) => `<rect width="400" height="80" fill="${fill}"/>`,
        [0, 0, 1, 0],
      ),
      ...times(14, (nth) => circle(18 + nth * 28, 14 + ((nth * 37) % 54), 1.6, '#fff3c4', 'opacity=".5"')),
    ],
  ],
};
