/*
 * Builds landscape pictures as strings of SVG markup. Each method works out key heights from `w`
 * and `h`, lists its shapes, mostly far to near, and joins them; SVG paints in document order, so
 * moving a shape in the list changes what it covers. Places mostly scale with the picture, while
 * figures keep fixed sizes. A method that scatters things makes its own random source, so pictures
 * share no state, but inside one picture the order of draws decides which values each shape gets.
 */
import {
  at,
  blur,
  circle,
  clip,
  ellipse,
  fir,
  glitter,
  glow,
  group,
  line,
  linear,
  moon,
  path,
  radial,
  randomOf,
  rect,
  ridge,
  round,
  sky,
  stars,
  TURN,
  times,
} from './kit.mjs';

/** Landscapes, drawn into `w` by `h`. `time` runs from 0 to 1 and loops without a jump. */
export const nature = {
  // The reflection flips first and moves afterwards, which takes y to 2 * shore - y: with h = 1000
  // the shore is 560, and a point at 550 lands at 570. It repeats the arguments of the second
  // ridge, so change both together or the mirrored outline no longer fits. It must follow the
  // water rectangle, which would otherwise cover it.
  lake_dusk(w, h) {
    const shore = h * 0.56;
    return [
      sky(w, shore, ['#1d1b4b', '#4a2a6b', '#a8446f', '#f07d5b', '#ffc27a']),
      stars(w, h * 0.25, 60, 4),
      glow(w * 0.62, shore - 70, 520, '#ffd48a', 0.9),
      circle(w * 0.62, shore - 70, 58, '#fff1c9'),
      path(ridge(w, shore, shore - 40, 250, 3, 0.5), '#a14d6e'),
      path(ridge(w, shore, shore - 10, 170, 8, 0.45), '#56305f'),
      path(ridge(w, shore, shore + 4, 80, 12, 0.3), '#33224c'),
      linear(['#e98a62', '#8c3f6b', '#2b1d4b', '#171233'], (fill) => rect(0, shore, w, h - shore, fill)),
      group(
        `opacity=".35" transform="translate(0 ${shore * 2}) scale(1 -1)"`,
        path(ridge(w, shore, shore - 10, 170, 8, 0.45), '#33224c'),
      ),
      glitter(w * 0.62, shore + 8, h * 0.97, 190, '#ffe2a6', 5),
      at(
        w * 0.3,
        h * 0.74,
        1.5,
        ellipse(0, 12, 74, 5, '#0d0a22', 'opacity=".6"'),
        path('M-74 -4Q0 26 74 -4Q50 12 0 12T-74 -4Z', '#120e29'),
        path('M-8 4V-30Q-8 -40 0 -42Q8 -40 8 -30V4Z', '#120e29'),
        circle(0, -48, 8, '#120e29'),
        path('M-19 -50L0 -62L19 -50Z', '#120e29'),
        line('M10 -26L46 8', '#120e29', 2.5),
      ),
      ...[0, 1, 2].map((n) =>
        line(`M${w * 0.2 + n * 46} ${h * 0.2 + n * 18}q9 -11 18 0q9 -11 18 0`, '#1a1238', 3),
      ),
    ].join('');
  },

  // The colours given to `wave` carry a closing quote and a fill-opacity attribute, so they depend
  // on `path` writing the colour unescaped between double quotes. The clouds drift by 6 units and
  // return once per loop.
  sea_sunset(w, h, time = 0) {
    const line0 = h * 0.5;
    // Samples a crest at 41 points, the last exactly at w, and closes the shape along the bottom
    // edge. Two sines of different length move in opposite directions, each by one whole turn per
    // loop. Their sum stays within 1.6 * tall of y, so tall = 11 gives at most 17.6 up or down.
    const wave = (y, tall, length, phase, color) => {
      const points = Array.from({ length: 41 }, (_, n) => {
        const x = (n / 40) * w;
        return `${round(x)} ${round(y + Math.sin((x / length + time + phase) * TURN) * tall + Math.sin((x / length / 2.7 - time + phase) * TURN) * tall * 0.6)}`;
      });
      return path(`M0 ${h}L${points.join('L')}L${w} ${h}Z`, color);
    };
    // Brings the sine into 0 to 1, so `beach` moves between 0.84h and 0.885h; at time 0 foam is
    // 0.5 and beach is 0.8625h.
    const foam = (Math.sin(time * TURN) + 1) / 2;
    const beach = h * (0.84 + foam * 0.045);
    // Two shore shapes follow `beach`. The pale one comes first and lies 14 to 16 units higher, so
    // its upper edge shows as a moving rim; the strip at 0.9h is fixed and covers the lower part
    // of both.
    return [
      sky(w, line0, ['#2b2a6b', '#7b3f8c', '#e0607a', '#ff9a62', '#ffd98c']),
      times(7, (n) =>
        ellipse(
          ((n * 211) % w) + Math.sin((time + n / 7) * TURN) * 6,
          line0 * (0.24 + (n % 4) * 0.15),
          170 - n * 9,
          9 + (n % 3) * 5,
          n % 2 ? '#ffb38a' : '#b9568a',
          'opacity=".42"',
        ),
      ),
      glow(w * 0.5, line0 - 8, 560, '#ffe09a', 0.95),
      circle(w * 0.5, line0 - 12, 82, '#fff4cf'),
      linear(['#f2845f', '#a34a79', '#3c2f73'], (fill) => rect(0, line0, w, h - line0, fill)),
      glitter(w * 0.5, line0 + 4, h * 0.8, 240, '#fff0bd', 8, time),
      wave(h * 0.62, 5, w * 0.42, 0.1, '#7b3d78" fill-opacity=".35'),
      wave(h * 0.69, 8, w * 0.55, 0.5, '#55357a" fill-opacity=".45'),
      wave(h * 0.76, 11, w * 0.7, 0.8, '#3d2f72" fill-opacity=".6'),
      at(
        w * 0.24,
        line0 + 24,
        0.95,
        path('M-58 -6H58L40 16H-40Z', '#2a1c46'),
        path('M-4 -12V-104L50 -20Z', '#3b2557'),
        path('M-10 -12V-92L-44 -20Z', '#4b2d63'),
      ),
      path(
        `M0 ${h}V${beach - 14}Q${w * 0.25} ${beach - 44} ${w * 0.5} ${beach - 6}T${w} ${beach - 22}V${h}Z`,
        '#ffe9d6',
        'opacity=".85"',
      ),
      path(
        `M0 ${h}V${beach}Q${w * 0.25} ${beach - 30} ${w * 0.5} ${beach + 8}T${w} ${beach - 6}V${h}Z`,
        '#a05a6c',
      ),
      path(
        `M0 ${h}V${h * 0.9}Q${w * 0.3} ${h * 0.87} ${w * 0.6} ${h * 0.915}T${w} ${h * 0.9}V${h}Z`,
        '#c77b6f',
      ),
      at(
        w * 0.72,
        h * 0.945,
        1,
        ...[0, 1, 2, 3, 4].map((n) =>
          ellipse(n * 34 - (n % 2) * 6, -n * 13 + (n % 2) * 16, 10, 5, '#9a5560'),
        ),
      ),
    ].join('');
  },

  // Each hill is finished with its rows before the next starts, so a nearer hill hides the lower
  // rows behind it. The figures have their own coordinates and do not move with the hills.
  tea_hills(w, h) {
    // Fills the ridge with a gradient, then clips the planted rows to the same outline so that
    // they cannot cross the skyline. A row is a thick dashed stroke and a thin solid one 10 units
    // below. Strokes and gaps grow with n to give depth: row 0 is 13 wide, row 4 is 17. The ends
    // at -20 and w + 20 stay outside the picture.
    const hill = (y, seed, color, shade, rows) => {
      const shape = ridge(w, h, y, 120, seed, 0.12);
      return [
        linear([color, shade], (fill) => path(shape, fill)),
        clip(
          path(shape, '#000'),
          times(
            rows,
            (n) =>
              line(
                `M-20 ${y - 70 + n * 34}Q${w * 0.25} ${y - 130 + n * 38} ${w * 0.5} ${y - 64 + n * 36}T${w + 20} ${y - 90 + n * 40}`,
                shade,
                13 + n,
                `stroke-dasharray="2 ${17 + n}" opacity=".85"`,
              ) +
              line(
                `M-20 ${y - 60 + n * 34}Q${w * 0.25} ${y - 120 + n * 38} ${w * 0.5} ${y - 54 + n * 36}T${w + 20} ${y - 80 + n * 40}`,
                shade,
                5,
                'opacity=".5"',
              ),
          ),
        ),
      ].join('');
    };
    return [
      sky(w, h, ['#7cb6c9', '#cfe3cf', '#fdeec6']),
      glow(w * 0.74, h * 0.24, 420, '#fff6d0', 1),
      path(ridge(w, h, h * 0.42, 210, 3, 0.5), '#8fb9b3'),
      blur(20, ellipse(w * 0.4, h * 0.44, 620, 34, '#fff', 'opacity=".6"')),
      path(ridge(w, h, h * 0.5, 170, 7, 0.3), '#6fa594'),
      blur(20, ellipse(w * 0.7, h * 0.52, 560, 26, '#fff', 'opacity=".5"')),
      hill(h * 0.62, 4, '#6ea85c', '#4c8748', 5),
      hill(h * 0.78, 9, '#5b9a4c', '#37753d', 7),
      hill(h * 0.97, 13, '#468641', '#28602f', 7),
      ...[
        [0.3, 0.66, 0.8],
        [0.66, 0.8, 1.25],
        [0.46, 0.83, 1.2],
      ].map(([x, y, size]) =>
        at(
          w * x,
          h * y,
          size,
          path('M-15 0Q-18 -36 0 -40Q18 -36 15 0Z', '#b9483c'),
          circle(0, -46, 8, '#f0c9a2'),
          path('M-24 -47L0 -66L24 -47Q0 -40 -24 -47Z', '#e8cf92'),
          path('M12 -26H34L30 0H16Z', '#b98a4e'),
        ),
      ),
      at(
        w * 0.14,
        h * 0.55,
        1,
        path('M-54 0V-34H54V0Z', '#f4ead6'),
        path('M-70 -32Q-44 -42 -38 -64H38Q44 -42 70 -32Z', '#3f4a52'),
        rect(-12, -28, 24, 28, '#7a4a36'),
      ),
    ].join('');
  },

  // The translucent shape is the shaded side of the second dune and repeats the right half of its
  // crest, so those points must be changed in both places. The n * n term bends the row of figures
  // downwards, from 0.664h for n = 0 to 0.6748h for n = 3. The last dune comes after them and lies
  // in front.
  desert_moon(w, h) {
    const dune = (d, light, dark) => linear([light, dark], (fill) => path(d, fill), [0, 0, 1, 0.6]);
    return [
      sky(w, h, ['#0f1440', '#34266b', '#8b4479', '#e98a68']),
      stars(w, h * 0.5, 160, 22),
      moon(w * 0.66, h * 0.22, 92),
      path(ridge(w, h, h * 0.57, 60, 5, 0.15), '#9a4f6f'),
      dune(
        `M0 ${h * 0.6}Q${w * 0.3} ${h * 0.5} ${w * 0.52} ${h * 0.56}T${w} ${h * 0.58}V${h}H0Z`,
        '#d9785f',
        '#6c3565',
      ),
      dune(
        `M0 ${h * 0.72}Q${w * 0.2} ${h * 0.6} ${w * 0.62} ${h * 0.72}Q${w * 0.8} ${h * 0.77} ${w} ${h * 0.68}V${h}H0Z`,
        '#e8905f',
        '#5a2c5e',
      ),
      path(
        `M${w * 0.3} ${h * 0.665}Q${w * 0.42} ${h * 0.67} ${w * 0.62} ${h * 0.72}Q${w * 0.8} ${h * 0.77} ${w} ${h * 0.68}V${h}H${w * 0.5}Q${w * 0.36} ${h * 0.78} ${w * 0.3} ${h * 0.665}Z`,
        '#4d2858',
        'opacity=".6"',
      ),
      ...[0, 1, 2, 3].map((n) =>
        at(
          w * (0.17 + n * 0.115),
          h * (0.664 - n * 0.003 + n * n * 0.0022),
          0.74,
          path(
            'M-34 0L-30 -40Q-40 -60 -24 -64Q-12 -92 0 -66Q12 -90 24 -62Q32 -60 38 -70Q44 -92 54 -94L66 -86L54 -80Q52 -50 36 -42L34 0H28L24 -38H-18L-26 0Z',
            '#2a1740',
          ),
          path('M-9 -74Q-12 -104 0 -108Q12 -104 9 -74Z', '#7d2f45'),
          circle(0, -112, 7, '#2a1740'),
        ),
      ),
      dune(
        `M0 ${h * 0.88}Q${w * 0.34} ${h * 0.74} ${w * 0.7} ${h * 0.86}T${w} ${h * 0.9}V${h}H0Z`,
        '#b85a5c',
        '#331d4b',
      ),
    ].join('');
  },

  // The mirror image reuses the string `all`, because calling `peaks` again would draw new values
  // and give mountains that do not match. The flip takes y to 2 * water - y: with water = 600 a
  // point at 400 appears at 800. The clip is outside the flipped group, so it uses ordinary
  // coordinates.
  river_karst(w, h) {
    // Feeds the three mountain rows, then the streaks, then the blades at the right edge; an extra
    // draw early on changes everything after it.
    const random = randomOf(41);
    const water = h * 0.6;
    // Puts one mountain in each of `count` equal slots, shifted by 0.2 to 0.8 of a slot, which
    // varies the row but limits the gaps. With count = 4, w = 900 and n = 1 the centre falls
    // between 270 and 405. The feet end on the water line, where the mirror image joins them.
    const peaks = (count, low, high, color) =>
      times(count, (n) => {
        const x = ((n + random.between(0.2, 0.8)) / count) * w;
        const [tall, wide] = [random.between(low, high), random.between(60, 120)];
        return path(
          `M${x - wide * 1.25} ${water}Q${x - wide} ${water - tall * 0.5} ${x - wide * 0.55} ${water - tall * 0.86}Q${x - wide * 0.1} ${water - tall * 1.12} ${x + wide * 0.4} ${water - tall * 0.88}Q${x + wide * 0.9} ${water - tall * 0.55} ${x + wide * 1.3} ${water}Z`,
          color,
        );
      });
    const far = peaks(8, 170, 330, '#93b7b8');
    const middle = peaks(6, 130, 300, '#5d8f92');
    const near = peaks(4, 60, 190, '#37696c');
    const all =
      far +
      blur(16, ellipse(w * 0.5, water - 60, w * 0.6, 30, '#f4f3df', 'opacity=".75"')) +
      middle +
      blur(14, ellipse(w * 0.3, water - 24, w * 0.5, 20, '#f4f3df', 'opacity=".65"')) +
      near;
    return [
      sky(w, water, ['#a9cfd3', '#e4e8d2', '#fde6bd']),
      glow(w * 0.7, h * 0.18, 320, '#fff8dc', 1),
      circle(w * 0.7, h * 0.18, 40, '#fff3cd'),
      all,
      linear(['#cfdccb', '#7fb0ae', '#3f7a80'], (fill) => rect(0, water, w, h - water, fill)),
      clip(
        rect(0, water, w, h - water, '#000'),
        group(`opacity=".4" transform="translate(0 ${water * 2}) scale(1 -1)"`, blur('1 5', all)),
      ),
      times(30, () =>
        rect(
          random.between(-40, w),
          random.between(water + 10, h),
          random.between(60, 260),
          2,
          '#e9f1df',
          'opacity=".3"',
        ),
      ),
      at(
        w * 0.36,
        h * 0.83,
        1.7,
        ellipse(0, 14, 128, 6, '#1d4a50', 'opacity=".5"'),
        path('M-126 0Q-100 10 0 9T126 -4L120 10Q0 20 -118 11Z', '#8a6a3c'),
        times(8, (n) => line(`M${-104 + n * 30} 2v8`, '#5f4728', 2)),
        path('M-14 4Q-18 -44 0 -48Q18 -44 14 4Z', '#29383f'),
        circle(0, -55, 8.5, '#d9a77c'),
        path('M-27 -56L0 -74L27 -56Q0 -50 -27 -56Z', '#d9bd7a'),
        line('M24 -92L46 34', '#6b5230', 3.5),
        line('M-10 -34L30 -48', '#29383f', 7),
        path('M60 0Q56 -22 68 -26Q76 -42 84 -40L92 -37L84 -33Q86 -8 78 0Z', '#22303a'),
      ),
      times(12, (n) => {
        const [root, tall, lean] = [
          w - random.between(0, 190),
          random.between(150, 370),
          random.between(20, 130),
        ];
        return path(
          `M${root - 6} ${h}Q${root - lean * 0.2} ${h - tall * 0.6} ${root - lean} ${h - tall}Q${root + 4} ${h - tall * 0.55} ${root + 8} ${h}Z`,
          n % 2 ? '#2c5b4b' : '#1f4a3f',
        );
      }),
    ].join('');
  },

  // The milky band and the firs must not depend on `time`, or they would jump between frames. The
  // ground shape is drawn after the firs and overlaps their feet.
  tent_stars(w, h, time = 0) {
    const random = randomOf(19);
    const ground = h * 0.78;
    // Scatters dots along a band from 0.05w, 0.68h to w, -0.02h. Three draws less 1.5 give an
    // offset between -225 and 225 that is mostly near 0, so the band thins out at its sides. Its
    // own random source keeps a change here from moving the firs.
    const milky = (seed) => {
      const dust = randomOf(seed);
      return times(320, () => {
        const [along, off] = [dust.next(), (dust.next() + dust.next() + dust.next() - 1.5) * 150];
        // Squaring the draw makes small dots common: 0.5 gives a radius of 1.25, and the upper
        // limit is 3.2.
        return circle(
          w * 0.05 + along * w * 0.95 + off * 0.6,
          h * 0.68 - along * h * 0.7 + off,
          dust.next() ** 2 * 2.6 + 0.6,
          dust.oneOf(['#fff', '#ffe4c0', '#cfd9ff']),
          `opacity="${round(dust.between(0.2, 0.9))}"`,
        );
      });
    };
    // Draws one tongue of fire standing on y = 0. The sway `a` makes 3 swings per loop and the
    // stretch `b` makes 4; whole counts bring the shape back at time 1. For tall = 112 the tip
    // moves between 94.08 and 112. The phase keeps the nested flames from moving as one.
    const flame = (wide, tall, color, phase) => {
      const [a, b] = [Math.sin((time * 3 + phase) * TURN), Math.sin((time * 4 + phase * 2) * TURN)];
      return path(
        `M${-wide} 0Q${-wide * 1.15} ${-tall * 0.45} ${-wide * 0.2 + a * 6} ${-tall * (0.92 + b * 0.08)}Q${wide * 0.1 + b * 5} ${-tall * 0.6} ${wide * 0.42 + a * 4} ${-tall * 0.66}Q${wide * 1.2} ${-tall * 0.3} ${wide} 0Z`,
        color,
      );
    };
    return [
      sky(w, h, ['#070a26', '#141b4d', '#2c3274', '#5d4a86']),
      blur(
        50,
        path(`M-60 ${h * 0.75}L${w * 0.9} -60H${w + 160}L${w * 0.2} ${h * 0.85}Z`, '#8a7cc9', 'opacity=".4"'),
      ),
      stars(w, h * 0.75, 190, 5, time),
      milky(9),
      line(`M${w * 0.16} ${h * 0.12}l150 74`, '#fff', 3, 'opacity=".75"') +
        circle(w * 0.16 + 150, h * 0.12 + 74, 4.5, '#fff'),
      path(ridge(w, h, ground - 30, 260, 14, 0.6), '#1b2153'),
      path(ridge(w, h, ground, 130, 6, 0.5), '#121640'),
      times(20, (n) =>
        at((n / 19) * w, ground + random.between(0, 22), random.between(0.7, 1.5), fir('#0b0e2c')),
      ),
      path(`M0 ${h}V${ground + 8}Q${w * 0.5} ${ground - 26} ${w} ${ground + 14}V${h}Z`, '#0e1030'),
      at(
        w * 0.36,
        ground + 104,
        1.5,
        glow(0, -50, 210, '#ffb65a', 0.75),
        radial(['#ffe0a0', '#ff9d45', '#b9502f'], (fill) => path('M-106 0L-4 -122L106 0Z', fill)),
        path('M-4 -122L-40 0H26Z', '#ffeec2', 'opacity=".75"'),
        path('M-8 -30Q-20 -28 -20 0H14Q12 -28 0 -30ZM-4 -52', '#7a3726'),
        circle(-4, -40, 9, '#7a3726'),
        line('M-4 -122L-128 6M-4 -122L126 6', '#5b2a24', 2.6),
      ),
      at(
        w * 0.74,
        ground + 150,
        1.25,
        glow(0, -30, 250 + Math.sin(time * TURN * 3) * 10, '#ff9640', 0.85),
        flame(36, 112, '#ff7a2e', 0),
        flame(24, 80, '#ffb43e', 0.3),
        flame(13, 46, '#fff0b0', 0.6),
        line('M-50 6L46 -8M-46 -8L50 6', '#3a1f1c', 13),
        times(14, (n) => {
          // The sparks are spread evenly over the loop. At rise 0.5 one is at y = -185 with radius
          // 2.2 and opacity 0.45; near 1 the opacity falls to 0, which hides the step back to the
          // bottom.
          const rise = (time + n / 14) % 1;
          return circle(
            Math.sin((rise * 1.5 + n / 5) * TURN) * 24 + (n % 5) * 7 - 14,
            -70 - rise * 230,
            2.8 * (1 - rise) + 0.8,
            '#ffce7a',
            `opacity="${round((1 - rise) * 0.9)}"`,
          );
        }),
      ),
      at(
        w * 0.9,
        ground + 156,
        1.3,
        path('M-20 0Q-30 -50 -8 -62H8Q24 -48 22 0Z', '#0a0b22'),
        circle(-2, -72, 12, '#0a0b22'),
        line('M-18 -40L-44 -34', '#0a0b22', 9),
        line('M-22 -48Q-26 -30 -20 -4', '#ff9d4d', 3, 'opacity=".8"'),
      ),
    ].join('');
  },

  // The poles stand at x = 70 and x = w - 60, and both `flags` calls repeat these values; the
  // cords meet the poles only while they agree.
  snow_peak(w, h) {
    // Stacks three polygons that share corners: the whole outline, the lit right side and a pale
    // cap. Shared corners, such as those at 0.26 and 0.52 of `wide`, have to change together. For
    // base 740, tall 540 and wide 480 the top is at 200 and the first right corner lies 124.8 to
    // the right, at 362.
    const peak = (x, base, tall, wide, shade, light) => {
      const top = base - tall;
      return [
        path(
          `M${x - wide} ${base}L${x - wide * 0.5} ${top + tall * 0.52}L${x - wide * 0.3} ${top + tall * 0.4}L${x} ${top}L${x + wide * 0.26} ${top + tall * 0.3}L${x + wide * 0.52} ${top + tall * 0.58}L${x + wide} ${base}Z`,
          shade,
        ),
        path(
          `M${x} ${top}L${x + wide * 0.26} ${top + tall * 0.3}L${x + wide * 0.52} ${top + tall * 0.58}L${x + wide} ${base}H${x + wide * 0.16}L${x + wide * 0.2} ${top + tall * 0.7}L${x + wide * 0.02} ${top + tall * 0.5}L${x + wide * 0.1} ${top + tall * 0.26}Z`,
          light,
        ),
        path(
          `M${x} ${top}L${x - wide * 0.3} ${top + tall * 0.4}L${x - wide * 0.2} ${top + tall * 0.38}L${x - wide * 0.13} ${top + tall * 0.5}L${x - wide * 0.02} ${top + tall * 0.32}L${x + wide * 0.1} ${top + tall * 0.26}Z`,
          '#fff2ea',
          'opacity=".85"',
        ),
      ].join('');
    };
    // Samples a sagging cord at 17 points; the sine adds nothing at the ends and 74 units at n =
    // 8. `slice(1, -1)` drops the ends, so 15 flags hang between the poles and the five colours
    // repeat exactly three times.
    const flags = (x1, y1, x2, y2) => {
      const points = Array.from({ length: 17 }, (_, n) => [
        x1 + ((x2 - x1) * n) / 16,
        y1 + ((y2 - y1) * n) / 16 + Math.sin((n / 16) * Math.PI) * 74,
      ]);
      return (
        line(`M${points.map(([x, y]) => `${round(x)} ${round(y)}`).join('L')}`, '#4a3450', 2.5) +
        points
          .slice(1, -1)
          .map(([x, y], n) =>
            path(
              `M${x - 14} ${y}h28l${n % 3} 34h-30Z`,
              ['#3f8ed0', '#fbf6ea', '#e0523f', '#4fae6a', '#f2b93b'][n % 5],
            ),
          )
          .join('')
      );
    };
    return [
      sky(w, h, ['#3a4b94', '#8a76b8', '#f3a793', '#ffd9a8']),
      stars(w, h * 0.2, 30, 4),
      peak(w * 0.2, h * 0.72, 330, 360, '#7d74a9', '#e0aeb0'),
      peak(w * 0.84, h * 0.72, 380, 400, '#7268a3', '#e6b0ab'),
      peak(w * 0.5, h * 0.74, 540, 480, '#655c9b', '#ffc3a1'),
      blur(22, ellipse(w * 0.5, h * 0.71, w * 0.62, 34, '#ffe6d6', 'opacity=".75"')),
      path(ridge(w, h, h * 0.755, 60, 6, 0.35), '#4c4579'),
      path(ridge(w, h, h * 0.9, 90, 15, 0.25), '#37325f'),
      line(`M70 ${h * 0.92}V${h * 0.44}M${w - 60} ${h * 0.92}V${h * 0.38}`, '#2b2448', 8),
      flags(70, h * 0.46, w - 60, h * 0.4),
      flags(70, h * 0.56, w - 60, h * 0.58),
      at(
        w * 0.47,
        h * 0.93,
        1.2,
        path('M-16 0Q-22 -50 -6 -62H8Q22 -48 18 0Z', '#c9503f'),
        circle(0, -73, 12, '#2b2448'),
        path('M10 -56Q30 -50 26 -16L12 -16Z', '#2f6f8f'),
        line('M-18 -38L-36 0', '#2b2448', 3),
      ),
      path(`M0 ${h}V${h * 0.93}Q${w * 0.5} ${h * 0.9} ${w} ${h * 0.94}V${h}Z`, '#241f45'),
    ].join('');
  },

  // The flowers are computed first because they are used twice: the first 16, all from the first
  // bough, are also mirrored and blurred as background, then all are drawn over the boughs. The
  // list of line widths needs one entry per bough.
  blossom(w, h, time = 0) {
    const random = randomOf(27);
    const flower = (x, y, size, turn) =>
      at(
        x,
        y,
        size,
        group(
          `transform="rotate(${round(turn)})"`,
          times(5, (n) =>
            path(
              'M0 0Q-21 -17 -11 -37L0 -31L11 -37Q21 -17 0 0Z',
              n % 2 ? '#ffd3df' : '#ffc2d3',
              `transform="rotate(${n * 72})"`,
            ),
          ),
          circle(0, 0, 7, '#e8597f'),
          times(
            5,
            (n) =>
              line('M0 -4V-17', '#e8597f', 1.6, `transform="rotate(${n * 72 + 36})"`) +
              circle(0, -18, 2.4, '#ffd97a', `transform="rotate(${n * 72 + 36})"`),
          ),
        ),
      );
    // Each row is a cubic curve: start, two control points, end. These are fixed units, so the
    // boughs do not scale with the picture.
    const bough = [
      [-40, 120, 250, 210, 420, 160, 640, 300],
      [250, 205, 330, 340, 470, 400, 560, 540],
      [-40, 400, 120, 430, 210, 560, 330, 610],
      [420, 160, 560, 90, 690, 120, 850, 60],
    ];
    const flowers = bough.flatMap(([x0, y0, x1, y1, x2, y2, x3, y3]) =>
      Array.from({ length: 17 }, () => {
        const t = random.between(0.12, 1);
        const u = 1 - t;
        // Evaluates the cubic curve for one coordinate, so the flowers follow the line that the
        // `C` command draws. At t = 0.5 the weights are 0.125, 0.375, 0.375 and 0.125, which puts
        // the first bough at 326.25, 191.25.
        const mix = (a, b, c, d) => u ** 3 * a + 3 * u * u * t * b + 3 * u * t * t * c + t ** 3 * d;
        return [
          mix(x0, x1, x2, x3) + random.between(-44, 44),
          mix(y0, y1, y2, y3) + random.between(-44, 44),
          random.between(0.65, 1.45),
          random.between(0, 72),
        ];
      }),
    );
    return [
      sky(w, h, ['#8fb8e8', '#c9c7ee', '#fbd3da', '#ffe9d2']),
      glow(w * 0.7, h * 0.62, 480, '#fff7e0', 0.95),
      path(ridge(w, h, h * 0.82, 190, 7, 0.3), '#b6a8d8', 'opacity=".75"'),
      path(ridge(w, h, h * 0.9, 130, 3, 0.25), '#9a8fca', 'opacity=".8"'),
      at(
        w * 0.7,
        h * 0.86,
        1,
        path('M-60 0V-52H60V0Z', '#7f6aa8'),
        path('M-96 -48Q-66 -58 -52 -92H52Q66 -58 96 -48Z', '#5f4f8c'),
        path('M-62 -88Q-38 -98 -28 -124H28Q38 -98 62 -88Z', '#5f4f8c'),
        rect(-12, -36, 24, 36, '#ffd9a0'),
      ),
      blur(
        12,
        flowers
          .slice(0, 16)
          .map(([x, y]) => circle(w - x * 0.9, h * 0.08 + y * 0.5, 32, '#ffb9cd', 'opacity=".4"'))
          .join(''),
      ),
      ...bough.map(([x0, y0, x1, y1, x2, y2, x3, y3], n) =>
        line(`M${x0} ${y0}C${x1} ${y1} ${x2} ${y2} ${x3} ${y3}`, '#54303f', [17, 11, 13, 9][n]),
      ),
      ...flowers.map(([x, y, size, turn]) => flower(x, y, size, turn)),
      times(26, (n) => {
        // Adds `time` to a drawn start, and the remainder sends a petal from the bottom back to
        // the top. The number of draws per petal must not depend on `time`, or later petals would
        // change places between frames.
        const fall = (random.next() + time) % 1;
        return path(
          'M0 0Q-11 -9 0 -22Q11 -9 0 0Z',
          '#ffc2d3',
          `opacity=".9" transform="translate(${round(random.between(0, w) + fall * 40)} ${round(fall * h)}) rotate(${round(random.between(0, 360) + time * 360)}) scale(${n % 3 ? 1 : 1.7})"`,
        );
      }),
    ].join('');
  },

  // The list of `f` values runs from far to near, so near trees are painted over far ones, with
  // one tree on each side of the path at every step.
  ginkgo(w, h) {
    const random = randomOf(5);
    const gold = ['#ffd34d', '#ffc02e', '#f7a81b', '#ffe07a', '#e8901a'];
    const [x, y] = [w * 0.5, h * 0.56];
    // Foot, height, trunk and crown grow with f: f = 0.5 puts the foot 270 units to the side and
    // 185 below y, with a height of 605. The crown shifts towards the path by 60 * f.
    const tree = (side, f) => {
      const foot = { x: x + side * (60 + f * 420), y: y + 20 + f * 330 };
      const tall = 180 + f * 850;
      // The trunk takes its second colour at f = 0.5 and its third at 0.9; `Math.min` keeps f = 1
      // from reading past the list.
      return (
        path(
          `M${foot.x - 8 - f * 20} ${foot.y}L${foot.x - 4 - f * 8} ${foot.y - tall * 0.8}H${foot.x + 4 + f * 8}L${foot.x + 8 + f * 20} ${foot.y}Z`,
          ['#6b4636', '#5b3a2e', '#46291f'][Math.min(2, Math.floor(f * 3))],
        ) +
        times(46, () => {
          // The power 0.6 moves draws outwards, for example 0.25 to about 0.44, so the crown is
          // not crowded at its centre.
          const [a, r] = [random.next() * TURN, random.next() ** 0.6];
          return circle(
            foot.x + Math.cos(a) * r * (70 + f * 260) - side * f * 60,
            foot.y - tall * 0.86 + Math.sin(a) * r * tall * 0.36,
            (0.35 + random.next()) * (16 + f * 42),
            random.oneOf(gold),
            'opacity=".9"',
          );
        })
      );
    };
    return [
      sky(w, h, ['#9ed0ea', '#e6efe0', '#fff0c4']),
      glow(x, y - 40, 460, '#fffbe6', 1),
      path(`M0 ${h}V${y + 40}H${w}V${h}Z`, '#e9ab2f'),
      linear(['#d9c2a0', '#8f7a6b'], (fill) =>
        path(`M${x - 34} ${y + 20}L${w * 0.06} ${h}H${w * 0.94}L${x + 34} ${y + 20}Z`, fill),
      ),
      times(230, () => {
        // One draw sets both place and size, so leaves near the viewer are larger: depth 0.5 gives
        // radii of 7.5 and 4.5.
        const depth = random.next();
        return ellipse(
          random.between(0, w),
          y + 44 + depth ** 1.4 * (h - y),
          2 + depth * 11,
          1.5 + depth * 6,
          random.oneOf(gold),
          `opacity="${round(random.between(0.5, 1))}"`,
        );
      }),
      ...[0, 0.1, 0.25, 0.5, 0.9].flatMap((f) => [tree(-1, f), tree(1, f)]),
      at(
        x + 10,
        h * 0.8,
        1.25,
        ellipse(0, 42, 70, 8, '#5e4a40', 'opacity=".4"'),
        `<circle cx="-40" cy="16" r="27" fill="none" stroke="#2d2f45" stroke-width="4"/><circle cx="44" cy="16" r="27" fill="none" stroke="#2d2f45" stroke-width="4"/>`,
        line('M-40 16L-16 -20H28L44 16L4 14L-16 -20M28 -20L24 -36H38M4 14L28 -20M-40 16H4', '#d5492f', 4.5),
        line('M-24 -24H-6', '#2d2f45', 7),
        path('M-26 -26Q-30 -74 -6 -84Q12 -80 10 -44L-2 -24Z', '#f5f1e8'),
        line('M0 -68L30 -38', '#f5f1e8', 9),
        line('M-12 -26L6 14', '#2d4a6b', 13),
        circle(2, -98, 14, '#f1c8a5'),
        path(
          'M-15 -92Q-18 -118 4 -116Q20 -114 16 -100Q4 -108 -4 -98Q-6 -76 -22 -72Q-12 -84 -15 -92Z',
          '#33222a',
        ),
      ),
      times(24, () =>
        path(
          'M0 0Q-15 -5 -13 -18Q0 -25 13 -18Q15 -5 0 0ZM0 0V12',
          random.oneOf(gold),
          `transform="translate(${round(random.between(0, w))} ${round(random.between(h * 0.1, h * 0.9))}) rotate(${round(random.between(-90, 90))}) scale(${round(random.between(0.7, 1.9))})"`,
        ),
      ),
    ].join('');
  },

  // The sea ends at 0.87h, but the beach shapes drawn after it start higher and cover that edge.
  // The pale shape and the sand follow the same curve 0.015h apart, which leaves a rim of 15 units
  // for h = 1000.
  palm_beach(w, h) {
    // `lean` is the sideways distance from foot to crown before scaling: size 1.75 and lean 130
    // put the crown 227.5 to the right and 735 above the foot. Eight leaves fan out from -198 to
    // 19 degrees.
    const palm = (x, y, size, lean) => {
      const [tx, ty] = [x + lean * size, y - 420 * size];
      return (
        line(`M${x} ${y}Q${x + lean * 0.2 * size} ${y - 220 * size} ${tx} ${ty}`, '#3d2342', 22 * size) +
        times(8, (n) => {
          const turn = -198 + n * 31;
          const [dx, dy] = [
            Math.cos((turn / 360) * TURN) * 210 * size,
            Math.sin((turn / 360) * TURN) * 120 * size,
          ];
          // The tip drops 64 * size below the fan's ellipse while both control points lie higher,
          // which bends the leaf downwards; the distance between them gives its breadth.
          return path(
            `M${tx} ${ty}Q${tx + dx * 0.5} ${ty + dy - 76 * size} ${tx + dx} ${ty + dy + 64 * size}Q${tx + dx * 0.42} ${ty + dy - 14 * size} ${tx} ${ty}Z`,
            n % 2 ? '#2b1c3d' : '#3a2650',
          );
        }) +
        [-10, 12, 2]
          .map((c, n) => circle(tx + c * size, ty + (12 + n * 6) * size, 12 * size, '#5b3046'))
          .join('')
      );
    };
    return [
      sky(w, h * 0.62, ['#3f6fb5', '#8f8fd0', '#f6a5a5', '#ffd3a0']),
      times(6, (n) => ellipse((n * 277) % w, h * (0.1 + (n % 5) * 0.07), 160, 13, '#fff', 'opacity=".32"')),
      glow(w * 0.62, h * 0.52, 420, '#fff0c2', 1),
      circle(w * 0.62, h * 0.51, 56, '#fffadf'),
      linear(['#ffc7a0', '#5fb7c4', '#2f8fae', '#7fd6cf'], (fill) => rect(0, h * 0.57, w, h * 0.3, fill)),
      glitter(w * 0.62, h * 0.575, h * 0.76, 190, '#fff8da', 3),
      path(`M0 ${h * 0.57}Q${w * 0.12} ${h * 0.53} ${w * 0.3} ${h * 0.57}Z`, '#6a5f9a'),
      path(
        `M0 ${h}V${h * 0.8}Q${w * 0.35} ${h * 0.74} ${w * 0.6} ${h * 0.81}T${w} ${h * 0.79}V${h}Z`,
        '#eafaf4',
      ),
      linear(['#f6d5a6', '#dba878'], (fill) =>
        path(
          `M0 ${h}V${h * 0.815}Q${w * 0.35} ${h * 0.755} ${w * 0.6} ${h * 0.825}T${w} ${h * 0.805}V${h}Z`,
          fill,
        ),
      ),
      at(
        w * 0.62,
        h * 0.9,
        1.25,
        ellipse(14, 26, 150, 12, '#a8744f', 'opacity=".4"'),
        path('M-66 22L24 -14L100 22Z', '#fff4e2'),
        line('M-66 22L24 -14M-30 26V8M84 26V16', '#8a5a3f', 5),
        line('M30 24L-6 -146', '#8a5a3f', 6),
        path(
          'M-122 -108Q-84 -196 -6 -190Q84 -184 110 -128Q80 -138 56 -124Q26 -142 -4 -124Q-36 -140 -62 -118Q-92 -126 -122 -108Z',
          '#f2645a',
        ),
        path('M-62 -118Q-52 -176 -6 -190Q34 -176 56 -124Q26 -142 -4 -124Q-36 -140 -62 -118Z', '#fff1de'),
        circle(-112, 18, 16, '#f5b93c'),
        path('M-126 12Q-112 24 -98 12', '#e8574c'),
      ),
      palm(w * 0.14, h * 0.93, 1.75, 130),
      palm(w * 0.03, h * 0.9, 1.3, 60),
      at(w * 0.3, h * 0.955, 1, path('M0 0L9 -22L18 0L40 2L22 15L30 37L9 24L-12 37L-4 15L-22 2Z', '#e8785c')),
    ].join('');
  },
};
