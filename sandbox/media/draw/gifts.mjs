/*
 * Maps the key of each gift to a function that draws it with the helpers of the kit. Nothing is
 * drawn on import: a call builds the picture anew, so its gradients and clips get fresh ids and
 * one gift can stand twice on a page. The result is a list of SVG strings without an `<svg>`
 * around them, in the order of painting, where later parts cover earlier ones. Inner lists are
 * spread or joined by `times`, so that each entry is a string.
 */
import {
  at,
  circle,
  clip,
  ellipse,
  glow,
  group,
  lantern,
  line,
  linear,
  path,
  radial,
  rect,
  round,
  sparkle,
  stars,
  TURN,
  times,
} from './kit.mjs';

/** The pictures of gifts, on a transparent background in a square of 200. */
export const gifts = {
  // The stem starts at y 96, inside the flower head, which is painted over it and hides the joint.
  // The petals go from the outside in, and the two side petals come last to wrap the others.
  rose: () => [
    line('M100 96Q96 150 104 188', '#3f8a4c', 8),
    path('M101 140Q64 120 50 142Q72 166 101 148ZM102 158Q136 134 154 152Q136 178 103 168Z', '#5fae5f'),
    circle(100, 66, 46, '#c9283e'),
    radial(['#ff8a8f', '#f04a5a', '#c9283e'], (fill) =>
      path('M58 60Q54 20 100 20Q146 20 142 60Q146 104 100 110Q54 104 58 60Z', fill),
    ),
    path('M66 48Q100 76 134 48Q132 92 100 100Q68 92 66 48Z', '#e0384e'),
    path('M78 40Q100 60 122 40Q120 74 100 78Q80 74 78 40Z', '#ff6b74'),
    path('M88 34Q100 46 112 34Q112 56 100 58Q88 56 88 34Z', '#c9283e'),
    path('M58 62Q50 92 84 106Q66 76 72 56Z', '#ff7a80'),
    path('M142 62Q150 92 116 106Q134 76 128 56Z', '#f0566a'),
    sparkle(150, 34, 1),
  ],
  // The sweet is drawn lying level and turned as a whole; the sparkles stay outside the group and
  // keep upright. The stripes run from y 150 to y 50, past the ball's 148 and 52, so the clip must
  // cut off their ends.
  candy: () => [
    group(
      'transform="rotate(-24 100 100)"',
      path('M60 100L14 66Q26 100 14 134ZM140 100L186 66Q174 100 186 134Z', '#ff9ac0'),
      line(
        'M54 100L22 80M54 100L20 100M54 100L22 120M146 100L178 80M146 100L180 100M146 100L178 120',
        '#f06a9f',
        4,
      ),
      radial(['#ffd0e2', '#ff7fb0', '#e8508f'], (fill) => circle(100, 100, 48, fill), [0.4, 0.35, 0.7]),
      clip(
        circle(100, 100, 48, '#000'),
        ...[0, 1, 2].map((n) =>
          line(`M${52 + n * 36} 150Q${66 + n * 36} 100 ${84 + n * 36} 50`, '#fff6fa', 11),
        ),
      ),
      ellipse(80, 76, 13, 7, '#fff', 'opacity=".8" transform="rotate(-34 80 76)"'),
    ),
    sparkle(158, 40, 1.1),
    sparkle(38, 166, 0.8),
  ],
  // Each toe is [x, y, turn] and rotates about its own centre, so a change of the angle does not
  // move it. The toes mirror each other about x 100: 46 and 154, with -24 and 24 degrees.
  paw: () => [
    radial(['#ffe6cc', '#ffb98a', '#f0905f'], (fill) =>
      path('M100 88Q150 92 158 140Q158 180 122 172Q100 164 78 172Q42 180 42 140Q50 92 100 88Z', fill),
    ),
    path('M100 108Q130 110 134 138Q132 156 112 150Q100 146 88 150Q68 156 66 138Q70 110 100 108Z', '#ff8fa0'),
    ...[
      [46, 78, -24],
      [80, 48, -8],
      [120, 48, 8],
      [154, 78, 24],
    ].map(([x, y, turn]) =>
      group(
        `transform="rotate(${turn} ${x} ${y})"`,
        ellipse(x, y, 20, 27, '#ffb98a'),
        ellipse(x, y + 3, 12, 17, '#ff8fa0'),
      ),
    ),
    sparkle(176, 38, 1),
  ],
  // The rim is painted after the cup and the handle to cover their upper edges, and the smaller
  // ellipse of tea leaves a ring of it visible. The steam starts at y 68 or higher, clear of the
  // rim's top at 88 - 15 = 73.
  tea: () => [
    ellipse(100, 168, 80, 14, '#e9d9c2'),
    ellipse(100, 164, 80, 13, '#fffaf0'),
    linear(['#bfe3d6', '#6fb5a5'], (fill) => path('M44 88H156Q154 160 100 162Q46 160 44 88Z', fill)),
    `<path d="M154 100Q186 96 182 122Q176 142 146 138" fill="none" stroke="#6fb5a5" stroke-width="10"/>`,
    ellipse(100, 88, 56, 15, '#e6f6ee'),
    ellipse(100, 89, 48, 11, '#c98a3a'),
    path(
      'M70 118Q86 104 100 120Q114 136 130 118',
      'none',
      'stroke="#fffaf0" stroke-width="4" stroke-linecap="round"',
    ),
    line(
      'M78 68Q66 50 80 36T78 10M104 66Q92 48 106 32T104 6M130 68Q118 50 132 36T130 14',
      '#fff',
      6,
      'opacity=".75"',
    ),
  ],
  // The folds show only through the flat colours of neighbouring facets. These share corners, so a
  // moved corner must move in each facet that has it: 74 124, for one, occurs in three paths.
  crane: () => [
    path('M100 118L14 52L86 92Z', '#ffe0e8'),
    path('M100 118L186 44L112 92Z', '#ff9ab5'),
    path('M100 118L186 44L132 122Z', '#f0708f'),
    path('M100 118L14 52L74 124Z', '#ffb9ca'),
    path('M74 124L100 84L132 122L102 160Z', '#ff85a3'),
    path('M100 84L102 160L74 124Z', '#ffd0dc'),
    path('M78 126L40 174L66 150L90 142Z', '#ff9ab5'),
    path('M126 128L166 178L158 150L114 142Z', '#ffc2d2'),
    path('M40 174L30 160L50 158Z', '#f0708f'),
    sparkle(100, 40, 1.2),
    sparkle(160, 106, 0.8),
  ],
  // Inside the function, `lantern` is the helper from the kit, not this key. The reach of 78
  // becomes 78 * 1.28 = 99.84, so the glow just fits between the left and right edges.
  lantern: () => [at(100, 36, 1.28, lantern('#e8442e', '#ffcf70', 78))],
  // Both outlines have 96 points, and their radius swings once in 8 points, which makes 96 / 8 =
  // 12 scallops; the count must stay a multiple of 8 for the outline to close evenly. At n = 2 the
  // lower one is at its fullest: 178.3 119.8. The top lies 18 higher, and what shows below it is
  // the side of the cake. The petals are rotated first and then flattened, so the one pointing up
  // reaches 38 * 0.7 = 26.6.
  mooncake: () => [
    ellipse(100, 162, 78, 16, '#7a3b17', 'opacity=".3"'),
    path(
      `M${Array.from({ length: 96 }, (_, n) => `${round(100 + Math.cos((n / 96) * TURN) * (74 + Math.sin((n / 8) * TURN) * 5))} ${round(112 + Math.sin((n / 96) * TURN) * (56 + Math.sin((n / 8) * TURN) * 4))}`).join('L')}Z`,
      '#b9702c',
    ),
    radial(['#ffd98c', '#f0ac4f', '#d98a35'], (fill) =>
      path(
        `M${Array.from({ length: 96 }, (_, n) => `${round(100 + Math.cos((n / 96) * TURN) * (72 + Math.sin((n / 8) * TURN) * 5))} ${round(94 + Math.sin((n / 96) * TURN) * (52 + Math.sin((n / 8) * TURN) * 4))}`).join('L')}Z`,
        fill,
      ),
    ),
    `<ellipse cx="100" cy="94" rx="52" ry="36" fill="none" stroke="#b9702c" stroke-width="5"/>`,
    ...times(
      6,
      (n) =>
        `<g transform="translate(100 94) scale(1 .7) rotate(${n * 60})"><path d="M0 -6Q-13 -20 0 -38Q13 -20 0 -6Z" fill="#ffe3a8" stroke="#b9702c" stroke-width="4"/></g>`,
    ),
    ellipse(100, 94, 8, 6, '#b9702c'),
    sparkle(164, 40, 1.1),
    sparkle(36, 46, 0.8),
  ],
  // The canopy hides the upper end of the stick, and the tip is added last. The flowers stand at x
  // 44, 72, 100, 128 and 156, the odd ones 14 higher. Their petals rotate about 0 0, which `at`
  // has moved to the middle of the flower.
  umbrella: () => [
    line('M100 34V158Q100 182 118 176', '#8a4a2c', 7),
    radial(
      ['#ffd9b0', '#f2645a', '#c93a44'],
      (fill) =>
        path(
          'M14 108Q24 30 100 28Q176 30 186 108Q164 92 143 108Q121 92 100 108Q79 92 57 108Q36 92 14 108Z',
          fill,
        ),
      [0.5, 0.9, 0.9],
    ),
    line('M100 30Q58 56 57 106M100 30V106M100 30Q142 56 143 106', '#a82c38', 3.5),
    times(5, (n) =>
      at(
        44 + n * 28,
        78 - (n % 2) * 14,
        0.62,
        times(5, (k) => ellipse(0, -8, 6, 8, '#fff0f0', `transform="rotate(${k * 72})"`)),
        circle(0, 0, 4, '#ffd36b'),
      ),
    ),
    line('M100 28V16', '#8a4a2c', 7),
  ],
  // The first path is the whole kite, and its colour stays visible only at the lower right, where
  // no later facet covers it. Each bow is two mirrored triangles drawn with relative steps from
  // its knot, so the knot alone places it.
  kite: () => [
    line('M96 118Q60 150 92 164T70 194', '#d8b070', 3.5),
    path('M120 14L176 78L96 122L60 50Z', '#4fb0d8'),
    path('M120 14L96 122L60 50Z', '#8fd8f0'),
    path('M120 14L176 78L118 64Z', '#ffc94d'),
    path('M60 50L118 64L96 122Z', '#ff7f6b'),
    line('M120 14L96 122M60 50L176 78', '#fffaf0', 4),
    ...[
      [84, 146, '#ff7f6b'],
      [80, 166, '#ffc94d'],
      [82, 184, '#4fb0d8'],
    ].map(([x, y, color]) => path(`M${x} ${y}l-15 -8v16ZM${x} ${y}l15 -8v16Z`, color)),
    sparkle(40, 100, 1),
    sparkle(170, 130, 0.9),
  ],
  // The glow's radius of 100 reaches exactly to the edges of the square. The glint is 2 to the
  // right in both eyes, not mirrored, as from a single light.
  star: () => [
    glow(100, 100, 100, '#ffd36b', 0.7),
    radial(['#fff3b8', '#ffd04a', '#f5a52c'], (fill) =>
      path(
        'M100 18Q106 18 110 28L126 66Q128 70 134 71L172 75Q188 78 176 92L148 118Q144 122 145 128L154 166Q156 182 142 174L106 154Q100 150 94 154L58 174Q44 182 46 166L55 128Q56 122 52 118L24 92Q12 78 28 75L66 71Q72 70 74 66L90 28Q94 18 100 18Z',
        fill,
      ),
    ),
    ...[84, 116].map((x) => ellipse(x, 104, 5, 7, '#7a4a1c') + circle(x + 2, 101, 2, '#fff')),
    line('M91 120Q100 128 109 120', '#7a4a1c', 4),
    ellipse(70, 116, 8, 5, '#ff8f5f', 'opacity=".6"'),
    ellipse(130, 116, 8, 5, '#ff8f5f', 'opacity=".6"'),
    sparkle(34, 40, 1),
    sparkle(168, 40, 1.2),
  ],
  // In the waves, each `t` mirrors the curve before it, so crests and troughs alternate without
  // further control points. The upper wave runs from x 6 to 6 + 5 * 32 + 28 = 194.
  boat: () => [
    path('M100 26L46 112H100Z', '#fffaf0'),
    path('M100 26L154 112H100Z', '#d9e4f5'),
    path('M10 104L56 158H144L190 104L100 124Z', '#b9cdf0'),
    path('M10 104L100 124L100 158H56Z', '#eef4ff'),
    line('M6 168q16 -12 32 0t32 0t32 0t32 0t32 0t28 0', '#5fb4e8', 8),
    line('M20 184q16 -10 32 0t32 0t32 0t32 0t30 0', '#8fd0f5', 6),
    path('M100 26L128 36L100 48Z', '#f2645a'),
    sparkle(40, 60, 1),
  ],
  // The outer ring has 16 rays and the inner one 16 - 4 = 12. The outer dots end 78 + 9 + 4 = 91
  // from the centre, so the topmost stays inside the square at y 1.
  firework: () => [
    glow(100, 92, 100, '#ff8f6b', 0.55),
    ...[78, 52].map((reach, ring) =>
      times(16 - ring * 4, (n) => {
        // The inner ring is turned by a further 0.2 radians, so that its first ray does not lie on
        // the outer ring's.
        const turn = (n / (16 - ring * 4)) * TURN + ring * 0.2;
        // Both 16 and 12 are multiples of the four colours, so no two neighbours match where a
        // ring closes. Adding `ring` shifts the inner colours by one.
        const color = ['#ffd36b', '#ff7fa8', '#7fe0ff', '#b79bff'][(n + ring) % 4];
        // A ray leaves the inner 42% of its reach empty. The first outer one runs from 132.8 92 to
        // 178 92, with its dot at 187 92. The path needs `round` here, while `circle` rounds for
        // itself.
        return (
          line(
            `M${round(100 + Math.cos(turn) * reach * 0.42)} ${round(92 + Math.sin(turn) * reach * 0.42)}L${round(100 + Math.cos(turn) * reach)} ${round(92 + Math.sin(turn) * reach)}`,
            color,
            6 - ring,
          ) + circle(100 + Math.cos(turn) * (reach + 9), 92 + Math.sin(turn) * (reach + 9), 4, color)
        );
      }),
    ),
    circle(100, 92, 11, '#fff6d0'),
    line('M100 186Q92 160 100 122', '#ffd36b', 4, 'stroke-dasharray="3 9"'),
  ],
  // Both tails have an opacity of 0 at their upper left end and fade in along the diagonal of
  // their box. Their blunt ends lie within the head's radius of 36, so the head must come after
  // them.
  comet: () => [
    linear(
      [
        ['#7fe3ff', 0, 0],
        ['#9fb4ff', 0.6, 0.75],
        ['#fff', 1],
      ],
      (fill) => path('M8 30Q70 60 150 108L112 148Q60 90 8 30Z', fill),
      [0, 0, 1, 1],
    ),
    linear(
      [
        ['#ff9ad0', 0, 0],
        ['#ffd0ea', 1],
      ],
      (fill) => path('M40 16Q100 60 158 118L142 134Q90 70 40 16Z', fill),
      [0, 0, 1, 1],
    ),
    glow(138, 136, 62, '#bfe8ff', 0.9),
    radial(['#fff', '#bfe8ff', '#6fa8f5'], (fill) => circle(138, 136, 36, fill), [0.4, 0.38, 0.7]),
    circle(128, 148, 6, '#5f90e0', 'opacity=".5"'),
    circle(150, 130, 8, '#5f90e0', 'opacity=".4"'),
    sparkle(180, 66, 1.1),
    sparkle(60, 150, 1),
    sparkle(92, 30, 0.7),
  ],
  // The beams need two gradients with opposite opacities, since each fades away from the lamp
  // room, which later covers the point where they meet. The corners of the red bands follow the
  // slope of the tower and must change with it. The shade comes after the bands to darken them
  // too, and the door after the hill, which would otherwise cover its foot.
  pagoda: () => [
    glow(100, 56, 90, '#ffe39a', 0.75),
    linear(
      [
        ['#fff3b8', 0, 0],
        ['#fff3b8', 1, 0.8],
      ],
      (fill) => path('M100 56L2 22V92Z', fill),
      [0, 0, 1, 0],
    ),
    linear(
      [
        ['#fff3b8', 0, 0.8],
        ['#fff3b8', 1, 0],
      ],
      (fill) => path('M100 56L198 22V92Z', fill),
      [0, 0, 1, 0],
    ),
    path('M70 180L82 76H118L130 180Z', '#fffaf0'),
    path('M79 104H121L123 124H77ZM74.5 146H125.5L128 166H72Z', '#e8503f'),
    path('M104 76H118L130 180H108Z', '#4a2a5a', 'opacity=".18"'),
    rect(74, 70, 52, 9, '#3a2a50', 'rx="3"'),
    rect(85, 42, 30, 29, '#ffe08a'),
    path('M76 44Q100 12 124 44Z', '#e8503f'),
    line('M100 28V14M95 44V70M105 44V70', '#3a2a50', 3.5),
    path('M40 190Q100 164 160 190Z', '#4a5a86'),
    rect(93, 156, 14, 24, '#3a2a50', 'rx="7"'),
  ],
  // Body and tail are one outline, so a single gradient runs through both without a seam. The fin
  // comes after the belly and overlaps its edge.
  whale: () => [
    linear(['#7fc4f5', '#4a7fe0', '#3a56b8'], (fill) =>
      path(
        'M20 106Q24 56 84 56Q142 58 154 104Q164 96 162 74Q140 66 142 48Q162 46 172 62Q182 44 198 50Q198 70 178 76Q182 132 132 154Q92 168 54 152Q18 138 20 106Z',
        fill,
      ),
    ),
    path('M22 112Q60 140 128 132Q116 158 84 160Q28 156 22 112Z', '#e6f4ff'),
    line('M40 132Q44 144 54 150M58 138Q62 150 72 156M78 140Q82 152 92 157', '#a8cdf0', 3.5),
    ellipse(56, 100, 5, 7, '#1c2c5a'),
    circle(58, 97, 2, '#fff'),
    ellipse(44, 114, 8, 5, '#ff9ab5', 'opacity=".6"'),
    path('M96 128Q116 134 122 158Q98 156 96 128Z', '#3a56b8'),
    line('M84 50Q82 32 66 28M84 50Q86 30 104 26', '#9fdcff', 7),
    circle(62, 36, 4, '#9fdcff'),
    circle(108, 36, 4, '#9fdcff'),
    sparkle(30, 40, 1),
    sparkle(150, 26, 1),
  ],
  // The stars are scattered over the whole square, and the clip keeps those on the planet; the
  // fixed seed 9 repeats them in each drawing. The wide ring is an open arc from 38 to 162, the
  // planet's own edges. Its large-arc flag leads it outwards and across the front, so the gap
  // looks like the part behind the planet.
  galaxy: () => [
    glow(100, 100, 100, '#a07bff', 0.8),
    radial(
      ['#ffd6f0', '#a86bf0', '#3a2a9a', '#1c1650'],
      (fill) => circle(100, 100, 62, fill),
      [0.38, 0.34, 0.75],
    ),
    clip(
      circle(100, 100, 62, '#000'),
      stars(200, 200, 70, 9),
      path('M30 128Q90 84 170 96Q110 116 60 158Z', '#ff9ae0', 'opacity=".35"'),
      path('M40 70Q100 60 150 40Q120 80 60 96Z', '#7fe3ff', 'opacity=".3"'),
    ),
    group(
      'transform="rotate(-20 100 100)"',
      `<path d="M38 96A92 26 0 1 0 162 96" fill="none" stroke="#ffd98c" stroke-width="9" stroke-linecap="round"/><path d="M44 100A84 20 0 0 0 156 100" fill="none" stroke="#fff3d0" stroke-width="3"/>`,
    ),
    sparkle(36, 36, 1.2),
    sparkle(168, 44, 1),
    sparkle(160, 170, 0.9),
  ],
};
