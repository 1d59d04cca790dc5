/*
 * Builds decorative scenes as strings of SVG markup from a width, a height and, in all but one, a
 * time fraction. Each method works out anchor points and local helpers, then joins an array of
 * fragments whose order is the paint order: background first, near figures last. Nothing is kept
 * between calls. Scenes with random scatter make their own generator from a fixed number and draw
 * from it in code order, so an added or moved draw can change what later shapes receive. Several
 * scenes hold part of the picture in a string and paint it twice, upright and flipped as a
 * reflection.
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
  lantern,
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

/** Streets, houses and festivals, drawn into `w` by `h`. `time` runs from 0 to 1 and loops without a jump. */
export const town = {
  // One-point perspective drawn by hand: a fraction `f` runs from 0 at the far end of the alley to
  // about 1 at the viewer, and positions, sizes and stroke widths are scaled by it. Time reaches
  // the stars alone; the rest is the same on each frame.
  lantern_alley(w, h, time = 0) {
    const random = randomOf(9);
    // The vanishing point. Walls, paving lines and lantern strings are all measured from it, so
    // moving it shifts the whole alley together.
    const end = { x: w * 0.5, y: h * 0.46 };
    // Draws one side wall with its three lit windows; `side` is -1 for left and 1 for right. The
    // two gradient colours swap with the side, so the dark stop stays at the picture edge on both.
    const wall = (side) => {
      const edge = side < 0 ? 0 : w;
      // Interpolates from the vanishing point (`f` = 0) to the picture edge (`f` = 1). As `edge -
      // end.x` is negative on the left, one formula serves both walls.
      const near = (f) => end.x + (edge - end.x) * f;
      return [
        linear(
          side < 0 ? ['#1c1430', '#53304a'] : ['#53304a', '#1c1430'],
          (fill) => path(`M${edge} -40L${near(0.16)} ${end.y - 120}V${end.y + 60}L${edge} ${h + 60}Z`, fill),
          [0, 0, 1, 0],
        ),
        ...[0.8, 0.52, 0.36].map((f) => {
          const [x, y, tall] = [near(f), end.y - 40 * f, 260 * f];
          // The window spans from `f` to 82% of `f`, so its width shrinks with distance. With 500
          // units between centre and edge, `f` = 0.8 gives 500 * 0.8 * 0.18 = 72, and `f` = 0.36
          // gives about 32.
          const width = Math.abs(near(f) - near(f * 0.82));
          // `x` is the window side nearest the viewer: its left edge on the left wall but its
          // right edge on the right wall. The width is subtracted there because `rect` is given a
          // left edge, and the window must extend towards the vanishing point.
          const left = side < 0 ? x : x - width;
          return (
            radial(['#ffdf95', '#f3973f', '#a84a2a'], (fill) =>
              rect(left, y, width, tall, fill, 'opacity=".85"'),
            ) +
            line(
              `M${left + width / 2} ${y}V${y + tall}M${left} ${y + tall / 3}H${left + width}M${left} ${y + (tall * 2) / 3}H${left + width}`,
              '#3a1d25',
              4 * f,
            )
          );
        }),
      ].join('');
    };
    return [
      sky(w, h, ['#141135', '#3c2460', '#a04e63', '#e59a62']),
      stars(w, h * 0.3, 50, 2, time),
      glow(end.x, end.y, 460, '#ffb45e', 0.8),
      path(`M${end.x - 70} ${end.y + 60}L-60 ${h + 20}H${w + 60}L${end.x + 70} ${end.y + 60}Z`, '#2c1b33'),
      ...Array.from({ length: 11 }, (_, n) => {
        // Squaring spreads the paving lines out towards the viewer: `n` = 5 gives 0.25, only a
        // quarter of the way down, while `n` = 10 gives 1, which lands 62 units below the bottom
        // edge.
        const f = (n / 10) ** 2;
        const y = end.y + 62 + f * (h - end.y);
        return line(
          `M${end.x - 72 - f * 520} ${y}H${end.x + 72 + f * 520}`,
          '#5c3440',
          1.5 + f * 4,
          'opacity=".6"',
        );
      }),
      wall(-1),
      wall(1),
      blur(
        40,
        path(
          `M${end.x - 60} ${end.y + 70}L${end.x - 250} ${h}H${end.x + 250}L${end.x + 60} ${end.y + 70}Z`,
          '#ff9e4d',
          'opacity=".34"',
        ),
      ),
      ...Array.from({ length: 6 }, (_, n) => {
        // Six strings of lanterns from `f` = 0.2 to 1.15, far to near, so nearer strings paint
        // over farther ones. Height, sag, half-width, stroke and lantern size are all derived from
        // this one value.
        const f = 0.2 + (n / 5) ** 1.5 * 0.95;
        const y = end.y - 110 - f * 265;
        const sag = 70 * f;
        const half = 300 * f;
        // A quadratic curve reaches half the depth of its control point, so a control at `sag * 2`
        // makes the cord hang exactly `sag` at the middle. Lanterns use the same parabola, `sag *
        // (1 - place * place)`: full sag at 0, about 56% of it at 0.66. The extra `18 * f` lowers
        // them below the cord. Change both formulas together or the lanterns leave their cord.
        return (
          line(`M${end.x - half} ${y}Q${end.x} ${y + sag * 2} ${end.x + half} ${y}`, '#1a0f20', 2 * f) +
          [-0.66, 0, 0.66]
            .map((place) =>
              at(end.x + place * half, y + sag * (1 - place * place) + 18 * f, f * 0.92, lantern()),
            )
            .join('')
        );
      }),
      at(
        end.x + 18,
        h * 0.83,
        1.5,
        ellipse(0, 4, 34, 7, '#0c0816', 'opacity=".6"'),
        path('M-15 0Q-20 -62 0 -70Q20 -62 15 0Z', '#140d22'),
        circle(0, -80, 11, '#140d22'),
        path('M-52 -84Q0 -142 52 -84Q40 -92 26 -86Q13 -94 0 -86Q-13 -94 -26 -86Q-40 -92 -52 -84Z', '#d84c3a'),
        line('M0 -112V-40', '#140d22', 2),
      ),
      blur(
        9,
        times(16, () =>
          circle(
            random.between(0, w),
            random.between(h * 0.1, h),
            random.between(5, 15),
            '#ffce7a',
            `opacity="${round(random.between(0.1, 0.4))}"`,
          ),
        ),
      ),
    ].join('');
  },

  // A skyline above a river, with the same buildings mirrored in the water. The buildings do not
  // depend on time; only the stars receive it.
  city_night(w, h, time = 0) {
    const random = randomOf(31);
    // Draws one depth layer of `count` buildings standing on `base`, between `low` and `high`
    // tall. `lit` is the chance, from 0 to 1, that a window is drawn at all.
    const row = (count, base, low, high, color, lit) =>
      times(count, (n) => {
        // Width is 0.8 to 1.35 of an even slot, so neighbours may overlap or leave a gap through
        // which the layer behind shows.
        const wide = random.between(0.8, 1.35) * (w / count);
        const tall = random.between(low, high);
        const x = (n * w) / count - 20;
        const top = base - tall;
        // Windows sit on a grid of 26 by 20 units, and flooring the counts keeps them within the
        // walls. A building 220 tall gets 8 rows, the last one ending 14 + 7 * 26 + 13 = 209 below
        // the roof. An unlit cell uses one random draw and a lit one uses three, so changing `lit`
        // also alters the buildings that come after.
        const windows = times(Math.floor(tall / 26), (floor) =>
          times(Math.floor(wide / 20), (column) =>
            random.next() < lit
              ? rect(
                  x + 8 + column * 20,
                  top + 14 + floor * 26,
                  10,
                  13,
                  random.oneOf(['#ffd98a', '#ffbf69', '#ffe9bd', '#9fd4ff']),
                  `opacity="${round(random.between(0.45, 1))}"`,
                )
              : '',
          ),
        );
        // About three buildings in ten get a mast with a red light. The draw happens after the
        // windows, so it depends on how many of those were lit.
        const mast =
          random.next() < 0.3
            ? line(`M${x + wide / 2} ${top}v-46`, color, 3) + circle(x + wide / 2, top - 48, 3.5, '#ff5d5d')
            : '';
        // The wall goes 40 units below the base, which leaves no gap at the waterline; the water
        // rectangle painted later covers the surplus.
        return rect(x, top, wide, tall + 40, color) + windows + mast;
      });
    const river = h * 0.74;
    // Three layers from back to front, each shorter, darker and more often lit than the one
    // behind. They are joined once and the string is reused for the reflection; calling `row`
    // again would draw new random values and the water would show a different city.
    const city = [
      row(13, river, 220, 470, '#2a2454', 0.28),
      row(10, river, 120, 380, '#1b1740', 0.36),
      row(9, river, 60, 210, '#120f2e', 0.42),
    ].join('');
    // The reflection maps `y` to `2 * river - y`: the waterline stays put and a roof 100 above it
    // lands 100 below. Clipping to the water is needed because the 40 units of wall below the
    // waterline flip to above it and would otherwise show over the city. The dark streaks come
    // after the reflection so that they break it up.
    return [
      sky(w, river, ['#0b0c2a', '#1d1a52', '#4d2f78', '#b0567c', '#f2936c']),
      stars(w, h * 0.35, 120, 6, time),
      moon(w * 0.76, h * 0.15, 44),
      glow(w * 0.4, river, 620, '#ff9d6b', 0.45),
      city,
      linear(['#2a2050', '#0d0b26'], (fill) => rect(0, river, w, h - river, fill)),
      clip(
        rect(0, river, w, h - river, '#000'),
        group(`opacity=".42" transform="translate(0 ${river * 2}) scale(1 -1)"`, blur('3 9', city)),
      ),
      times(46, () =>
        rect(
          random.between(-40, w),
          random.between(river + 6, h),
          random.between(40, 210),
          2,
          '#0d0b26',
          'opacity=".55"',
        ),
      ),
      path(`M0 ${h}V${h - 72}Q${w * 0.5} ${h - 108} ${w} ${h - 60}V${h}Z`, '#07061a'),
      ...[0.12, 0.37, 0.63, 0.9].map(
        (x) =>
          line(`M${w * x} ${h - 84}v-88`, '#07061a', 6) +
          glow(w * x, h - 176, 90, '#ffd58a', 0.9) +
          circle(w * x, h - 176, 8, '#fff0c8'),
      ),
    ].join('');
  },

  // A winter night in which the stars, both aurora bands, the chimney smoke and the snow depend on
  // time. In the last three, time enters as whole turns or whole falls, so the values at 0 and 1
  // agree.
  snow_cabin(w, h, time = 0) {
    const random = randomOf(12);
    const ground = h * 0.74;
    // Places a fir with snow patches at the point `(x, y)`. The snow is written in the tree's own
    // coordinates, so it scales with `size`, from under 1 in the far row to 4.6 in the foreground.
    const tree = (x, y, size, color) =>
      at(
        x,
        y,
        size,
        fir(color),
        path('M0 -100L9 -76L0 -80L-9 -76ZM-17 -44L0 -52L17 -44L0 -46Z', '#dfe6ff', 'opacity=".75"'),
      );
    // Draws a curtain of light from 64 upright strips between the width fractions `from` and `to`,
    // around the height fraction `top`. Both ends may lie outside 0 to 1 to run off the picture.
    // `phase` shifts the waves so that two curtains do not move alike.
    const aurora = (from, to, top, color, phase) =>
      linear(
        [
          [color, 0, 0],
          [color, 0.7, 0.75],
          [color, 1, 0],
        ],
        (fill) =>
          blur(
            9,
            times(64, (n) => {
              const place = n / 63;
              // Two waves are added: a still one of 50 units that gives the curtain its folds, and
              // one of 26 units that travels. Time is multiplied by exactly one turn here, and a
              // fractional multiple would make the curtain jump when the loop restarts.
              const sway =
                Math.sin((place * 1.4 + phase) * TURN) * 50 +
                Math.sin((place * 0.7 + time + phase) * TURN) * 26;
              // Strip height varies between 12% and 36% of the picture and does not depend on
              // time.
              const tall = h * (0.24 + 0.12 * Math.sin((place * 3.1 + phase) * TURN));
              // The sum can fall to about 0.05 between bright folds and is raised to at least 0.1
              // when written, so the curtain thins out but never breaks. The last term favours the
              // middle over the two ends.
              const shine =
                0.35 + 0.3 * Math.sin((place * 5 + phase + time) * TURN) + 0.2 * Math.sin(place * Math.PI);
              // The strips are 20 wide whatever `w` is. At `w` = 1000 the first curtain spaces
              // them about 12 apart, so they overlap and the blur can merge them. 40% of a strip
              // lies above the swaying centre line.
              return rect(
                w * (from + (to - from) * place),
                h * top + sway - tall * 0.4,
                20,
                tall,
                fill,
                `opacity="${round(Math.max(shine, 0.1))}"`,
              );
            }),
          ),
      );
    return [
      sky(w, h, ['#0a1038', '#16295e', '#35508c', '#8196c4']),
      stars(w, h * 0.5, 130, 8, time),
      aurora(-0.05, 0.7, 0.2, '#5ff2b8', 0.1),
      aurora(0.35, 1.05, 0.12, '#7fa8ff', 0.55),
      path(ridge(w, h, ground - 60, 220, 6, 0.65), '#5d77ac'),
      path(ridge(w, h, ground - 10, 130, 2, 0.4), '#7e97c6'),
      times(26, (n) =>
        tree(
          (n / 25) * w + random.between(-14, 14),
          ground + random.between(-6, 26),
          random.between(0.7, 1.5),
          n % 2 ? '#1b2c55' : '#223867',
        ),
      ),
      linear(['#dfe8ff', '#a9bbe6', '#7e93c9'], (fill) =>
        path(
          `M0 ${h}V${ground + 18}Q${w * 0.3} ${ground - 16} ${w * 0.55} ${ground + 20}T${w} ${ground + 6}V${h}Z`,
          fill,
        ),
      ),
      at(
        w * 0.56,
        ground + 78,
        1.5,
        glow(0, -42, 240, '#ffb85c', 0.75),
        path('M-88 0V-70H88V0Z', '#4b2c2b'),
        times(5, (n) => rect(-88, -70 + n * 14, 176, 3, '#35201f')),
        rect(-66, -52, 38, 32, '#ffd77d'),
        line('M-47 -52V-20M-66 -36H-28', '#35201f', 3),
        rect(28, -52, 38, 32, '#ffd77d'),
        line('M47 -52V-20M28 -36H66', '#35201f', 3),
        rect(-15, -50, 30, 50, '#ffb654'),
        circle(9, -24, 2.5, '#35201f'),
        path('M-112 -62L0 -136L112 -62L100 -52L0 -112L-100 -52Z', '#f3f6ff'),
        path('M-88 -66L0 -114L88 -66Z', '#3d2524'),
        circle(0, -84, 11, '#ffd77d'),
        rect(46, -140, 20, 46, '#35201f'),
        rect(42, -144, 28, 9, '#f3f6ff', 'rx="4"'),
        blur(
          7,
          line(`M56 -150q${14 + Math.sin(time * TURN) * 8} -26 0 -50t10 -54`, '#dbe4ff', 15, 'opacity=".42"'),
        ),
      ),
      path(
        `M${w * 0.56 - 22} ${ground + 80}Q${w * 0.5} ${h * 0.9} ${w * 0.36} ${h}H${w * 0.56}Q${w * 0.6} ${h * 0.9} ${w * 0.56 + 22} ${ground + 80}Z`,
        '#8fa3d6',
        'opacity=".6"',
      ),
      tree(w * 0.1, h * 0.95, 4.1, '#14224a'),
      tree(w * 0.94, h * 0.98, 4.6, '#14224a'),
      times(130, (n) => {
        // The elements are evaluated from left to right, so each flake takes four draws in a fixed
        // order. `loops` is 1 or 2: the number of whole falls in one run of `time`.
        const [x, y, size, loops] = [
          random.next(),
          random.next(),
          random.next(),
          1 + Math.floor(random.next() * 2),
        ];
        // Wraps a flake from the bottom back to the top. Because `loops` is whole, a flake
        // starting at 0.3 with 2 loops is at 0.3 again when time reaches 1.
        const fall = (y + time * loops) % 1;
        // Size sets both radius (1.4 to 5.6) and opacity (0.35 to 0.95), so large flakes look near
        // and small ones far. The sideways drift of 14 units makes one full turn per run.
        return circle(
          x * w + Math.sin((time + n / 9) * TURN) * 14,
          fall * h,
          1.4 + size * 4.2,
          '#fff',
          `opacity="${round(0.35 + size * 0.6)}"`,
        );
      }),
    ].join('');
  },

  // A seven-storey tower against a sunset. It uses no random generator: clouds and bushes are
  // scattered by multiplying the index and taking a remainder, which gives irregular but
  // repeatable places.
  pagoda_dusk(w, h, time = 0) {
    const [x, base] = [w * 0.54, h * 0.84];
    const floors = Array.from({ length: 7 }, (_, n) => {
      // Each storey is 15 narrower than the one below, from 150 at the bottom to 60 at the top. A
      // storey is 96 high and so is the step in `y`, so the bodies meet without gaps; the two
      // figures must change together.
      const wide = 150 - n * 15;
      const y = base - 92 - n * 96;
      // The body comes first, then its windows, then the roof over its upper edge. The roof rises
      // 26 above `y`, into the foot of the next storey, and its eaves reach out to 1.24 times
      // `wide` on either side.
      return [
        rect(x - wide * 0.62, y, wide * 1.24, 96, '#2b1636'),
        ...[-0.36, 0, 0.36].map((place) =>
          radial(['#ffe2a0', '#f79a46'], (fill) =>
            rect(x + place * wide - 10, y + 32, 20, 40, fill, 'rx="10"'),
          ),
        ),
        path(
          `M${x - wide * 1.24} ${y + 10}Q${x - wide * 0.86} ${y + 4} ${x - wide * 0.62} ${y - 26}H${x + wide * 0.62}Q${x + wide * 0.86} ${y + 4} ${x + wide * 1.24} ${y + 10}L${x + wide * 0.9} ${y + 16}H${x - wide * 0.9}Z`,
          '#170b24',
        ),
        line(`M${x - wide * 0.9} ${y + 16}H${x + wide * 0.9}`, '#ffb45e', 3, 'opacity=".7"'),
      ].join('');
    });
    // The storeys were built from the ground up but are painted from the top down, so each roof
    // covers the foot of the storey above it. In building order the upper body would hide the
    // roof's ridge. `toReversed` returns a copy and leaves `floors` as it was. The hill and bushes
    // follow and hide the foot of the tower.
    return [
      sky(w, h, ['#26205e', '#6a3585', '#d95a74', '#ff9c62', '#ffd58c']),
      stars(w, h * 0.24, 50, 3, time),
      times(6, (n) =>
        ellipse(
          (n * 263) % w,
          h * (0.3 + (n % 4) * 0.09),
          200,
          12 + (n % 3) * 5,
          n % 2 ? '#ff9f7c' : '#8c3f88',
          'opacity=".4"',
        ),
      ),
      glow(w * 0.2, h * 0.6, 460, '#ffe19a', 0.85),
      circle(w * 0.2, h * 0.6, 62, '#fff3cc'),
      path(ridge(w, h, h * 0.74, 170, 11, 0.45), '#8c3c6d'),
      path(ridge(w, h, h * 0.8, 110, 5, 0.3), '#5a2a5e'),
      glow(x, base - 330, 430, '#ffab57', 0.35),
      ...floors.toReversed(),
      line(`M${x} ${base - 700}V${base - 800}`, '#170b24', 7),
      ...[0, 1, 2].map((n) => ellipse(x, base - 722 - n * 18, 15 - n * 4, 5, '#170b24')),
      path(`M0 ${h}V${base + 6}Q${w * 0.5} ${base - 44} ${w} ${base + 16}V${h}Z`, '#1b0d2a'),
      times(15, (n) =>
        circle(
          (n / 14) * w,
          base + 16 + ((n * 37) % 30),
          46 + ((n * 53) % 40),
          n % 2 ? '#150a22' : '#1f0f2f',
        ),
      ),
      ...[0, 1, 2, 3].map((n) =>
        line(`M${w * 0.13 + n * 52} ${h * 0.34 - (n % 2) * 26}q10 -12 20 0q10 -12 20 0`, '#2a1640', 3.4),
      ),
    ].join('');
  },

  // A wet street with neon signs. Everything above the curb is held in one string that is painted
  // again, mirrored and blurred, on the road; ripples, a figure and falling rain go on top.
  rain_street(w, h, time = 0) {
    const random = randomOf(77);
    const curb = h * 0.58;
    // Draws a neon sign: glow, dark board with a coloured rim, then bars. Each bar is `[x, y,
    // width, height]` in fractions of the board, so the pattern stretches with it: 0.5 of a board
    // 74 wide is 37.
    const sign = (x, y, wide, tall, color, bars) =>
      glow(x + wide / 2, y + tall / 2, Math.max(wide, tall) * 1.3, color, 0.5) +
      rect(x, y, wide, tall, '#120a22', `rx="10" stroke="${color}" stroke-width="5"`) +
      bars
        .map(([bx, by, bw, bh]) => rect(x + bx * wide, y + by * tall, bw * wide, bh * tall, color, 'rx="4"'))
        .join('');
    // Swings between 0.6 and 1 three times per run. The multiplier must stay whole for the
    // brightness at the end to match the start. It dims one sign as a group, and the mirrored copy
    // dims with it.
    const flicker = 0.8 + 0.2 * Math.sin(time * TURN * 3);
    // The house fronts are as tall as `curb` but start lower than the top edge, so they run on
    // below the curb until the road covers them. They are 0.23 of the width at steps of 0.21,
    // which makes neighbours overlap. The random windows are drawn once here, so street and
    // reflection agree.
    const street = [
      ...[0, 1, 2, 3, 4].map((n) =>
        rect(
          n * w * 0.21 - 10,
          h * (0.1 + ((n * 7) % 5) * 0.035),
          w * 0.23,
          curb,
          ['#1a1238', '#231644', '#160f31', '#271a4a', '#1b1239'][n],
        ),
      ),
      times(58, () =>
        rect(
          random.between(10, w - 30),
          random.between(h * 0.2, h * 0.42),
          15,
          21,
          random.oneOf(['#ffd38a', '#86d6ff', '#ff9bd0']),
          `opacity="${round(random.between(0.2, 0.75))}"`,
        ),
      ),
      sign(w * 0.07, h * 0.2, 74, 250, '#ff4f9a', [
        [0.25, 0.08, 0.5, 0.16],
        [0.25, 0.3, 0.5, 0.05],
        [0.25, 0.4, 0.5, 0.16],
        [0.42, 0.62, 0.16, 0.28],
      ]),
      group(
        `opacity="${round(flicker)}"`,
        sign(w * 0.72, h * 0.15, 82, 290, '#35e0d8', [
          [0.2, 0.07, 0.6, 0.05],
          [0.42, 0.07, 0.16, 0.2],
          [0.2, 0.34, 0.6, 0.14],
          [0.2, 0.55, 0.6, 0.05],
          [0.2, 0.66, 0.22, 0.24],
          [0.58, 0.66, 0.22, 0.24],
        ]),
      ),
      sign(w * 0.32, h * 0.315, 260, 74, '#ffb347', [
        [0.07, 0.25, 0.14, 0.62],
        [0.28, 0.25, 0.05, 0.5],
        [0.4, 0.25, 0.2, 0.12],
        [0.4, 0.6, 0.2, 0.14],
        [0.68, 0.25, 0.24, 0.5],
      ]),
      ...[0.04, 0.37, 0.7].map(
        (x, n) =>
          linear(
            [
              ['#ffe3ad', '#f6a25a'],
              ['#ffd9f0', '#e56cae'],
              ['#d8fff5', '#4db6b9'],
            ][n],
            (fill) => rect(w * x, curb - 176, w * 0.27, 176, fill, 'rx="4"'),
          ) +
          path(
            `M${w * x - 14} ${curb - 176}H${w * (x + 0.27) + 14}L${w * (x + 0.27) - 2} ${curb - 216}H${w * x + 2}Z`,
            ['#c8402f', '#5d3aa8', '#1f6f83'][n],
          ) +
          line(
            `M${w * (x + 0.135)} ${curb - 176}V${curb}M${w * x} ${curb - 60}H${w * (x + 0.27)}`,
            '#2a1838',
            5,
          ),
      ),
    ].join('');
    // The flip maps `y` to `2 * curb - y`, keeping the curb line fixed. The clip is required
    // because the parts of the fronts below the curb land above it when flipped.
    return [
      sky(w, h, ['#120d33', '#35205f', '#6d2f70']),
      street,
      linear(['#241a47', '#0e0a22'], (fill) => rect(0, curb, w, h - curb, fill)),
      clip(
        rect(0, curb, w, h - curb, '#000'),
        group(`opacity=".55" transform="translate(0 ${curb * 2}) scale(1 -1)"`, blur('5 26', street)),
      ),
      times(7, (n) => {
        // Ripple progress from 0 to 1, twice per run and offset by a seventh from one ripple to
        // the next.
        const ring = (time * 2 + n / 7) % 1;
        // The ring widens as it fades: at progress 0.5 it has radii of 30 and 7.5 and opacity
        // 0.275. Opacity reaches 0 at full size, which hides the moment it restarts from a point.
        return `<ellipse cx="${((n * 331) % 820) + 40}" cy="${round(curb + 60 + ((n * 167) % 400))}" rx="${round(ring * 60)}" ry="${round(ring * 15)}" fill="none" stroke="#cfe2ff" stroke-width="2.5" opacity="${round((1 - ring) * 0.55)}"/>`;
      }),
      at(
        w * 0.5,
        h * 0.86,
        2.1,
        ellipse(0, 3, 46, 7, '#07051a', 'opacity=".6"'),
        path('M-19 0Q-25 -72 -4 -84H8Q27 -70 21 0Z', '#1b1433'),
        circle(2, -94, 12, '#1b1433'),
        path(
          'M-80 -92Q-66 -158 2 -162Q72 -158 84 -92Q70 -102 56 -92Q42 -102 29 -92Q16 -102 2 -92Q-12 -102 -26 -92Q-39 -102 -52 -92Q-66 -102 -80 -92Z',
          '#f2c14e',
        ),
        path('M-80 -92Q-66 -158 2 -162Q-32 -146 -26 -92Q-39 -102 -52 -92Q-66 -102 -80 -92Z', '#d99a2b'),
        line('M2 -168V-60', '#0f0a20', 2.6),
        line('M-10 -70L2 -62', '#1b1433', 8),
      ),
      times(120, () => {
        // Every drop makes 3, 4 or 5 whole falls per run, so it is back at its starting height
        // when time reaches 1.
        const [x, y, long, loops] = [
          random.next(),
          random.next(),
          random.between(30, 70),
          3 + Math.floor(random.next() * 3),
        ];
        // Runs from 80 above the picture to 20 below it. A streak is at most 70 long, so at the
        // top it is wholly out of view and the wrap cannot be seen; longer streaks would need a
        // larger offset.
        const fall = ((y + time * loops) % 1) * (h + 100) - 80;
        // The drop drifts left as it falls, and the streak itself leans left too. Start positions
        // extend 80 past the right edge to make up for that drift.
        return line(
          `M${round(x * (w + 80) - fall * 0.06)} ${round(fall)}l-${round(long * 0.1)} ${round(long)}`,
          '#cfe0ff',
          2,
          'opacity=".3"',
        );
      }),
    ].join('');
  },

  // A stone bridge between two houses, mirrored in the water. Positions come from fixed numbers
  // and index remainders, and time is handed to the stars alone.
  moon_bridge(w, h, time = 0) {
    const water = h * 0.62;
    // The bridge body has a semicircle of radius 132 cut out of it: the arc's end points are 264
    // apart, exactly its diameter. The lighter trim fills the band between radii 132 and 146, so
    // both paths must share the inner radius and the centre.
    const bridge = [
      path(
        `M${w * 0.2} ${water}Q${w * 0.32} ${water - 60} ${w * 0.42} ${water - 158}Q${w * 0.5} ${water - 205} ${w * 0.58} ${water - 158}Q${w * 0.68} ${water - 60} ${w * 0.8} ${water}H${w * 0.5 + 132}A132 132 0 0 0 ${w * 0.5 - 132} ${water}Z`,
        '#8f95b8',
      ),
      path(
        `M${w * 0.5 - 146} ${water}A146 146 0 0 1 ${w * 0.5 + 146} ${water}H${w * 0.5 + 132}A132 132 0 0 0 ${w * 0.5 - 132} ${water}Z`,
        '#b9bdd6',
      ),
      line(
        `M${w * 0.2} ${water - 22}Q${w * 0.32} ${water - 84} ${w * 0.42} ${water - 184}Q${w * 0.5} ${water - 230} ${w * 0.58} ${water - 184}Q${w * 0.68} ${water - 84} ${w * 0.8} ${water - 22}`,
        '#d3d6e8',
        7,
      ),
      times(13, (n) => {
        // Runs from -0.5 to 0.5 across the bridge, with the middle post at 0.
        const place = n / 12 - 0.5;
        // Posts follow a cosine hump, 202 above the water in the middle and about 20 at the ends.
        // The angle must stay within a quarter turn: 0.5 * 2.9 = 1.45 is just below 1.57. Beyond
        // that the cosine turns negative and the power 1.2 yields NaN, which would break the path.
        return line(
          `M${w * (0.5 + place * 0.54)} ${water - 4 - 198 * Math.cos(place * 2.9) ** 1.2}v-34`,
          '#d3d6e8',
          6,
        );
      }),
      at(
        w * 0.47,
        water - 196,
        0.8,
        path('M-14 0Q-20 -52 0 -62Q20 -52 14 0Z', '#c9503f'),
        circle(0, -73, 11, '#1a1536'),
        path('M-46 -76Q0 -132 46 -76Q0 -90 -46 -76Z', '#f0d9a8'),
        line('M0 -104V-40', '#1a1536', 2.4),
      ),
    ].join('');
    // Draws a house whose foot is on the waterline and whose left wall is at `x`. Windows come
    // every 66 units, one for each full 70 of width, so widths of 230 and 260 both give three. The
    // eaves reach 22 beyond the walls.
    const house = (x, wide, tall) =>
      rect(x, water - tall, wide, tall, '#e4e2ee') +
      path(
        `M${x - 22} ${water - tall + 4}Q${x - 4} ${water - tall - 8} ${x + 8} ${water - tall - 44}H${x + wide - 8}Q${x + wide + 4} ${water - tall - 8} ${x + wide + 22} ${water - tall + 4}Z`,
        '#2a2a4a',
      ) +
      times(
        Math.floor(wide / 70),
        (n) =>
          rect(x + 20 + n * 66, water - tall + 34, 34, 44, '#ffc876', 'rx="3"') +
          line(
            `M${x + 37 + n * 66} ${water - tall + 34}v44M${x + 20 + n * 66} ${water - tall + 56}h34`,
            '#7a4a36',
            3,
          ),
      ) +
      at(x + wide - 10, water - tall + 18, 0.5, lantern());
    // Both houses run past the picture edges. The joined string is used upright and again in the
    // reflection, so a change here shows in both.
    const scene = house(-30, 230, 150) + house(w - 226, 260, 170) + bridge;
    // The mirrored moon is drawn separately, not at its place in the sky. Flipped about the
    // waterline at 0.62, a moon at height 0.2 would land at 1.04, below the picture; one at 0.33
    // lands at 0.91 and is visible.
    return [
      sky(w, water, ['#111339', '#2a2a6b', '#5a4a8f', '#a878a6']),
      stars(w, h * 0.4, 90, 8, time),
      moon(w * 0.5, h * 0.2, 74),
      path(ridge(w, water, water - 10, 190, 9, 0.35), '#453c7a', 'opacity=".7"'),
      scene,
      linear(['#4d4684', '#15143a'], (fill) => rect(0, water, w, h - water, fill)),
      clip(
        rect(0, water, w, h - water, '#000'),
        group(
          `opacity=".55" transform="translate(0 ${water * 2}) scale(1 -1)"`,
          blur('1 4', scene, moon(w * 0.5, h * 0.33, 66)),
        ),
      ),
      times(36, (n) =>
        rect(
          ((n * 173) % (w + 80)) - 40,
          water + 12 + ((n * 67) % (h - water)),
          60 + ((n * 41) % 150),
          2,
          '#15143a',
          'opacity=".45"',
        ),
      ),
      at(
        w * 0.24,
        h * 0.86,
        1.3,
        path('M-110 0Q-80 24 0 22T112 -6L96 22Q40 36 -84 30Z', '#1a1536'),
        path('M-46 14V-14Q-4 -46 44 -16V14Z', '#3c3566'),
        at(54, -22, 0.42, lantern()),
      ),
    ].join('');
  },

  // A still scene: it takes no time argument and calls `stars` without one. The tower parts are
  // placed by fixed offsets from the lamp and the foot, while land, sea and sky scale with the
  // picture.
  lighthouse(w, h) {
    const sea = h * 0.66;
    const [x, foot] = [w * 0.68, h * 0.72];
    // The lamp is a fixed 452 above the foot, whatever the height. The taper, bands, windows and
    // door rely on that distance.
    const lamp = foot - 452;
    // Both beams start at the lamp and are painted before the tower, so the lamp room covers the
    // point where they meet. The later translucent shape darkens one side of the tower and
    // therefore has to follow the red bands.
    return [
      sky(w, sea, ['#0c1338', '#1f2c68', '#4b4a8f', '#b5718f', '#f6a06f']),
      stars(w, h * 0.4, 120, 13),
      linear(
        [
          ['#fff0b8', 0, 0],
          ['#fff0b8', 1, 0.6],
        ],
        (fill) => path(`M${x} ${lamp}L-40 ${lamp - 210}V${lamp + 40}Z`, fill),
        [0, 0, 1, 0],
      ),
      linear(
        [
          ['#fff0b8', 0, 0.45],
          ['#fff0b8', 1, 0],
        ],
        (fill) => path(`M${x} ${lamp}L${w + 30} ${lamp - 20}V${lamp + 90}Z`, fill),
        [0, 0, 1, 0],
      ),
      linear(['#c06f86', '#3b3a78', '#11163f'], (fill) => rect(0, sea, w, h - sea, fill)),
      glitter(w * 0.3, sea + 6, h * 0.9, 240, '#ffcfa0', 11),
      path(
        `M${w * 0.36} ${h}Q${w * 0.4} ${h * 0.8} ${w * 0.54} ${h * 0.74}Q${w * 0.66} ${h * 0.68} ${w * 0.84} ${h * 0.72}L${w} ${h * 0.7}V${h}Z`,
        '#1b1a42',
      ),
      path(
        `M${w * 0.5} ${h}Q${w * 0.6} ${h * 0.82} ${w * 0.76} ${h * 0.8}T${w} ${h * 0.78}V${h}Z`,
        '#12122f',
      ),
      glow(x, lamp, 260, '#ffe9a6', 0.95),
      path(`M${x - 62} ${foot + 10}L${x - 38} ${lamp + 54}H${x + 38}L${x + 62} ${foot + 10}Z`, '#f4ecdf'),
      ...[0, 1, 2].map((n) => {
        const [top, bottom] = [lamp + 96 + n * 124, lamp + 156 + n * 124];
        // Half the tower's width at height `y`, going from 38 just below the gallery to 62 at the
        // foot, a drop of 408. At `lamp + 156` this is 38 + 102 / 408 * 24 = 44. The bands use it
        // to end flush with the sloping walls, so its numbers must match the tower outline below
        // the lamp.
        const half = (y) => 38 + ((y - lamp - 54) / (foot + 10 - lamp - 54)) * 24;
        return path(
          `M${x - half(top)} ${top}H${x + half(top)}L${x + half(bottom)} ${bottom}H${x - half(bottom)}Z`,
          '#d8493a',
        );
      }),
      path(`M${x + 8} ${lamp + 54}H${x + 38}L${x + 62} ${foot + 10}H${x + 16}Z`, '#2a1c46', 'opacity=".28"'),
      rect(x - 52, lamp + 40, 104, 14, '#221a40'),
      rect(x - 26, lamp - 28, 52, 68, '#fff3c4'),
      line(`M${x - 9} ${lamp - 28}v68M${x + 9} ${lamp - 28}v68`, '#221a40', 4),
      path(`M${x - 38} ${lamp - 26}Q${x} ${lamp - 92} ${x + 38} ${lamp - 26}Z`, '#d8493a'),
      line(`M${x} ${lamp - 66}v-30`, '#221a40', 5),
      rect(x - 13, foot - 46, 26, 54, '#3a2a50', 'rx="13"'),
      rect(x - 8, lamp + 176, 16, 26, '#ffd27a', 'rx="8"'),
      at(
        x + 132,
        foot + 26,
        1,
        rect(-54, -52, 108, 56, '#d9cfc6'),
        path('M-68 -48L0 -96L68 -48Z', '#5f3046'),
        rect(-36, -36, 26, 24, '#ffc86e'),
        rect(10, -36, 26, 24, '#ffc86e'),
      ),
      ...[0, 1, 2].map((n) =>
        path(
          `M0 ${h}V${h * (0.87 + n * 0.045)}q${w * 0.06} -22 ${w * 0.12} 0t${w * 0.12} 0t${w * 0.12} 0t${w * 0.12} 0t${w * 0.12} 0t${w * 0.12} 0t${w * 0.12} 0t${w * 0.2} 0V${h}Z`,
          ['#2b3272', '#1c2358', '#10163f'][n],
          'opacity=".8"',
        ),
      ),
    ].join('');
  },

  // A turning wheel over a fairground, mirrored faintly in the ground. Time enters through `spot`
  // for the wheel and is also passed to the stars.
  ferris_wheel(w, h, time = 0) {
    const [x, y, r] = [w * 0.5, h * 0.43, 320];
    const colors = ['#ff6b8b', '#ffb84d', '#ffe66d', '#5fe0c0', '#5fb4ff', '#b48bff'];
    // Gives the point for position `n` of `count` on a circle round the hub. `count` sets both the
    // spacing and the speed: one run of `time` advances everything by one position, which is 22.5
    // degrees for 16. With `y` pointing down, growing angles turn clockwise.
    const spot = (n, count, radius) => {
      const turn = (n / count + time / count) * TURN;
      return [x + Math.cos(turn) * radius, y + Math.sin(turn) * radius];
    };
    // The supports stand still while spokes, bulbs and cabins turn. One string serves the upright
    // wheel and its reflection, so both show the same moment.
    const wheel = [
      glow(x, y, 620, '#b06bff', 0.4),
      line(`M${x} ${y}L${x - 190} ${h * 0.83}M${x} ${y}L${x + 190} ${h * 0.83}`, '#d6c8ff', 13),
      ...[r, r - 44, 120].map(
        (ring) => `<circle cx="${x}" cy="${y}" r="${ring}" fill="none" stroke="#d6c8ff" stroke-width="5"/>`,
      ),
      times(16, (n) => line(`M${x} ${y}L${spot(n, 16, r).map(round).join(' ')}`, '#a58be0', 3)),
      times(64, (n) => {
        // The 64 bulbs use quarter steps of 16 rather than a count of 64. That keeps them at the
        // speed of the spokes; a count of 64 would turn them four times slower.
        const [cx, cy] = spot(n * 0.25, 16, r);
        return circle(cx, cy, 5, colors[n % 6]);
      }),
      times(32, (n) => {
        const [cx, cy] = spot(n * 0.5, 16, r - 44);
        return circle(cx, cy, 4, '#fff3c9');
      }),
      times(16, (n) => {
        const [cx, cy] = spot(n, 16, r);
        // The cabin is moved to its point on the rim but not rotated, so it hangs upright all the
        // way round.
        return at(
          cx,
          cy,
          1,
          glow(0, 30, 64, colors[n % 6], 0.5),
          line('M0 0V12', '#d6c8ff', 4),
          rect(-27, 12, 54, 44, colors[n % 6], 'rx="17"'),
          rect(-19, 21, 38, 17, '#fff6da', 'rx="6" opacity=".9"'),
        );
      }),
      circle(x, y, 30, '#ffe6a6'),
      circle(x, y, 15, '#ff8fae'),
    ].join('');
    // The reflection flips about 0.84 of the height, since its offset of 1.68 is twice that, and
    // the clip starts at the same line. Change one and the others must follow.
    return [
      sky(w, h, ['#120f38', '#30206b', '#7a3a8c', '#e0708a']),
      stars(w, h * 0.6, 90, 17, time),
      path(ridge(w, h, h * 0.8, 60, 8, 0.5), '#3a1f62'),
      wheel,
      path(`M0 ${h}V${h * 0.83}H${w}V${h}Z`, '#1a0f38'),
      clip(
        rect(0, h * 0.84, w, h * 0.16, '#000'),
        group(`opacity=".3" transform="translate(0 ${h * 1.68}) scale(1 -1)"`, blur('3 8', wheel)),
      ),
      ...[0.12, 0.83].map((place, n) =>
        at(
          w * place,
          h * 0.855,
          1.05,
          path('M-74 0V-62H74V0Z', '#f6e9d8'),
          path('M-90 -60L-70 -112H70L90 -60Z', ['#f0566a', '#3fa7c9'][n]),
          times(3, (stripe) =>
            path(
              `M${-54 + stripe * 46} -60L${-42 + stripe * 36} -112h18L${-28 + stripe * 46} -60Z`,
              '#fff6e6',
            ),
          ),
          rect(-58, -46, 116, 26, '#ffc766'),
          glow(0, -34, 140, '#ffc766', 0.5),
        ),
      ),
      times(
        15,
        (n) =>
          line(`M${(n / 14) * w} ${h * 0.77}q${w / 28} 30 ${w / 14} 0`, '#3a1f62', 2.5) +
          circle((n / 14) * w + w / 28, h * 0.77 + 19, 6.5, colors[n % 6]),
      ),
      ...[0.38, 0.44, 0.63].map((place, n) =>
        at(
          w * place,
          h * 0.93,
          1.3 - n * 0.08,
          path('M-13 0Q-18 -46 -5 -56H6Q18 -46 14 0Z', '#0d0722'),
          circle(0, -66, 11, '#0d0722'),
        ),
      ),
      at(
        w * 0.455,
        h * 0.93 - 108,
        0.9,
        line('M-4 40Q6 0 2 -22', '#fff', 1.6),
        path('M0 -22Q-32 -44 -22 -70Q-10 -84 0 -68Q10 -84 22 -70Q32 -44 0 -22Z', '#ff5d7d'),
      ),
    ].join('');
  },

  // Five bursts over a city by the water, each on its own shifted clock. The default time of 0.3
  // gives a still picture with bursts open; at time 0 the first one would have no size yet.
  fireworks(w, h, time = 0.3) {
    const shore = h * 0.74;
    // Each row holds the centre as fractions of the picture, the reach in units, two colours, and
    // the moment in the run when the burst opens. The first colour makes streaks and glow, the
    // second the tips and the climbing rocket.
    const bursts = [
      [0.3, 0.2, 250, ['#ffd36b', '#ff8f4d'], 0.0],
      [0.72, 0.29, 290, ['#ff7fb0', '#ffd1e4'], 0.12],
      [0.46, 0.44, 200, ['#7fe3ff', '#d6f7ff'], 0.45],
      [0.84, 0.11, 170, ['#b79bff', '#efe3ff'], 0.8],
      [0.13, 0.4, 170, ['#8dffb0', '#e6ffe0'], 0.5],
    ];
    const sparks = bursts
      .map(([x, y, size, colors, start], which) => {
        // Time since this burst opened, wrapped into 0 to 1. The added 1 keeps the remainder from
        // going negative: at time 0.05 a burst starting at 0.12 has age 0.93, so it is still
        // climbing towards its next opening.
        const age = (time - start + 1) % 1;
        const [cx, cy] = [x * w, y * h];
        // The last 14% of a burst's clock shows the rocket. Sparks have faded out by 0.82, so the
        // two states never overlap and the sky is empty at this spot for a moment between them.
        if (age > 0.86) {
          // Climb progress from 0 at the shore to 1 at the centre of the burst; age 0.93 is
          // halfway. The tail shrinks from 70 to 28 units on the way.
          const rise = (age - 0.86) / 0.14;
          const tip = shore - (shore - cy) * rise;
          return (
            line(`M${cx} ${tip + 70 * (1 - rise * 0.6)}L${cx} ${tip}`, colors[1], 4, 'opacity=".8"') +
            glow(cx, tip, 30, colors[1], 0.9)
          );
        }
        // Opens fast and then slows: at age 0.25 the burst already has 87.5% of its reach, and
        // from 0.5 on it stays fully open.
        const open = 1 - (1 - Math.min(age / 0.5, 1)) ** 3;
        // Stays bright early and falls off late. Past 0.82 the formula goes below zero, so it is
        // held at 0.
        const fade = Math.max(0, 1 - (age / 0.82) ** 2.4);
        // Each burst has its own generator, which hides the one declared further down for the
        // skyline. With a shared one, a burst in its rocket phase would skip its draws and make
        // the sparks of others jump between frames.
        const random = randomOf(which * 31 + 3);
        return [
          glow(cx, cy, size * 1.9, colors[0], 0.5 * fade),
          ...[1, 0.68, 0.38].map((shell, ring) =>
            times(26 - ring * 6, (n, count = 26 - ring * 6) => {
              // Angles are spread evenly over 26, 20 or 14 sparks, with each inner shell turned by
              // a further 0.4 and a little jitter. `count` takes its default as long as `times`
              // passes the callback no second argument; a value passed there would replace it.
              const turn = (n / count) * TURN + ring * 0.4 + random.next() * 0.08;
              const reach = size * shell * open * (0.92 + random.next() * 0.12);
              // Sparks sink with the square of age. `spot` scales the drop by distance from the
              // centre, so the outer end of a streak falls further than its inner end and the
              // streak bends down.
              const drop = age * age * 150;
              const spot = (r) =>
                `${round(cx + Math.cos(turn) * r)} ${round(cy + Math.sin(turn) * r + drop * (r / size))}`;
              // `spot` returns text for use in a path, so the coordinates are split and turned
              // back into numbers for the circle. The tip dot thus uses the same rounded point as
              // the end of the streak.
              const [ex, ey] = spot(reach).split(' ');
              // The streak starts at 62% of the reach and its start moves outwards with age, so
              // the trail grows shorter as the spark fades.
              return (
                line(
                  `M${spot(reach * (0.62 + age * 0.3))}L${ex} ${ey}`,
                  colors[0],
                  3.4 - ring * 0.6,
                  `opacity="${round(fade * 0.85)}"`,
                ) + circle(Number(ex), Number(ey), 4.6 - ring, colors[1], `opacity="${round(fade)}"`)
              );
            }),
          ),
        ].join('');
      })
      .join('');
    const random = randomOf(3);
    // The reflection is squashed as well as flipped: `y` becomes `1.52 * shore - 0.52 * y`, which
    // leaves the shore in place. The two factors must differ by exactly 1 for that. Only the
    // sparks are mirrored, not the skyline.
    return [
      sky(w, h, ['#090a26', '#171648', '#3a2564', '#6b3a70']),
      stars(w, h * 0.5, 60, 21, time),
      sparks,
      times(22, (n) => {
        // The height is drawn before the windows because they take it as their upper limit; this
        // keeps window tops from rising above the roof.
        const tall = random.between(30, 150);
        return (
          rect((n / 22) * w - 6, shore - tall, w / 22 + 12, tall + 6, '#100c2c') +
          times(5, () =>
            rect(
              (n / 22) * w + random.between(2, 26),
              shore - random.between(6, tall),
              6,
              8,
              '#ffd38a',
              'opacity=".8"',
            ),
          )
        );
      }),
      linear(['#251b52', '#0a0822'], (fill) => rect(0, shore, w, h - shore, fill)),
      clip(
        rect(0, shore, w, h - shore, '#000'),
        group(`opacity=".42" transform="translate(0 ${shore * 1.52}) scale(1 -.52)"`, blur('4 14', sparks)),
      ),
      times(34, (n) =>
        rect(
          ((n * 173) % (w + 80)) - 40,
          shore + 8 + ((n * 67) % (h - shore)),
          60 + ((n * 41) % 170),
          2,
          '#0a0822',
          'opacity=".5"',
        ),
      ),
      times(13, (n) =>
        at(
          ((n + 0.5) / 13) * w,
          h + 14 - (n % 3) * 12,
          1.5 + (n % 3) * 0.16,
          path('M-20 0Q-26 -40 -8 -52H8Q26 -40 20 0V40H-20Z', '#05041a'),
          circle(0, -62, 13, '#05041a'),
          n % 4 === 1
            ? line('M12 -40L26 -84', '#05041a', 7) +
                rect(16, -102, 20, 30, '#05041a', 'rx="3"') +
                rect(18, -99, 16, 24, '#8a7cc9', 'rx="1"')
            : '',
        ),
      ),
    ].join('');
  },

  // Lanterns hang in front while others rise from the town behind. The hanging ones are prepared
  // first although painted later, so their random draws come before those of the rising ones.
  lanterns(w, h, time = 0) {
    const random = randomOf(14);
    // Multiplying by 5 modulo 13 visits every one of the 13 slots once, as the two share no
    // factor: 0, 5, 10, 2 and so on. Sizes grow from 0.7 to 2.4 with the index, so big lanterns
    // are spread across the width and are painted over the small ones.
    const hanging = Array.from({ length: 13 }, (_, n) => ({
      x: ((((n * 5) % 13) + 0.5) / 13) * w,
      length: random.between(0.02, 0.34) * h,
      size: 0.7 + (n / 12) ** 2 * 1.7,
      phase: random.next(),
      color: random.oneOf(['#e8442e', '#f0653a', '#e8324a', '#f28a2e']),
    }));
    return [
      sky(w, h, ['#100d33', '#2c1b58', '#7a3560', '#d4694f']),
      stars(w, h * 0.6, 90, 4, time),
      glow(w * 0.5, h * 0.86, 700, '#ff9b4a', 0.6),
      path(ridge(w, h, h * 0.83, 100, 8, 0.3), '#3a1d4d'),
      times(24, (n) => {
        // `loops` must be whole so that a lantern ends the run where it began.
        const [x, loops, size] = [random.next() * w, 1, random.between(0.14, 0.46)];
        const rise = (random.next() + time * loops) % 1;
        // Opacity is 0 at both ends of the climb, rising over the first sixth and falling over the
        // last third. This hides the jump from the top back to the rooftops.
        return at(
          x + Math.sin((time + n / 5) * TURN) * 12,
          h * 0.86 - rise * h * 0.86,
          size,
          group(
            `opacity="${round(Math.min(1, (1 - rise) * 3, rise * 6))}"`,
            glow(0, 0, 120, '#ffb45a', 0.6),
            path('M-30 40Q-42 -30 0 -44Q42 -30 30 40Z', '#ffb35a'),
            path('M-30 40H30L24 48H-24Z', '#b9532c'),
          ),
        );
      }),
      ...[0, 1].flatMap((side) =>
        [0, 1, 2]
          .map((n) => {
            // Houses step inwards from both edges in mirror image, 250, 188 and 126 tall. Each
            // side's list is reversed, so the outermost, tallest and darkest house is painted last
            // and stands in front.
            const x = side ? w - 30 - n * 92 : 30 + n * 92;
            const tall = 250 - n * 62;
            return (
              path(
                `M${x - 74} ${h * 0.87}V${h * 0.87 - tall}H${x + 74}V${h * 0.87}Z`,
                ['#1c0f2e', '#28153a', '#351c46'][n],
              ) +
              path(
                `M${x - 108} ${h * 0.87 - tall + 8}Q${x - 76} ${h * 0.87 - tall - 6} ${x - 62} ${h * 0.87 - tall - 44}H${x + 62}Q${x + 76} ${h * 0.87 - tall - 6} ${x + 108} ${h * 0.87 - tall + 8}Z`,
                '#120a20',
              ) +
              rect(x - 30, h * 0.87 - tall + 36, 24, 36, '#ffc069') +
              rect(x + 8, h * 0.87 - tall + 36, 24, 36, '#ffc069')
            );
          })
          .toReversed(),
      ),
      path(`M0 ${h}V${h * 0.865}Q${w / 2} ${h * 0.85} ${w} ${h * 0.865}V${h}Z`, '#1a0d26'),
      blur(30, ellipse(w / 2, h * 0.94, 300, 60, '#ff9b4a', 'opacity=".34"')),
      ...hanging.map(({ x, length, size, phase, color }) =>
        group(
          `transform="translate(${round(x)} -10) rotate(${round(Math.sin((time + phase) * TURN) * 4)})"`,
          line(`M0 0V${round(length)}`, '#1a0d26', 2.5),
          at(0, length, size, lantern(color)),
        ),
      ),
      times(9, (n) =>
        at(
          ((n + 0.5) / 9) * w + ((n * 37) % 30),
          h + 8 - (n % 3) * 22,
          1.7 + (n % 2) * 0.25,
          path('M-19 0Q-25 -42 -8 -54H8Q25 -42 19 0V40H-19Z', '#0c0618'),
          circle(0, -64, 13, '#0c0618'),
          n % 3 === 1 ? line('M14 -40L30 -60', '#0c0618', 6) + at(32, -50, 0.36, lantern()) : '',
        ),
      ),
    ].join('');
  },

  // A drive towards a vanishing point at the centre. Moving things take a fraction of the way
  // along the road and raise it to a power, which makes them creep in the distance and rush past
  // nearby; sizes and offsets then follow from that `near` value.
  night_drive(w, h, time = 0) {
    const [x, y] = [w * 0.5, h * 0.5];
    const random = randomOf(8);
    const buildings = (side) =>
      times(9, (n) => {
        // In one run a building moves on by a ninth of the way, far slower than lamps and lane
        // marks. While time is below 1 the sum stays below 1, so index order is also far to near
        // and closer buildings cover farther ones.
        const near = ((n / 9 + time * (1 / 9)) % 1) ** 2.6;
        const edge = x + side * (110 + near * 980);
        const tall = (160 + ((n * 97) % 160)) * (0.45 + near * 3.4);
        const wide = 60 + near * 460;
        // `edge` is the wall facing the road. On the left side the width is subtracted so that the
        // building extends away from the road on both sides.
        const left = side > 0 ? edge : edge - wide;
        // Wall and windows share the same top, `y + near * 260 - tall` plus a margin, so they move
        // as one. The wall has 400 units added below. The twelve windows form three columns and
        // four rows, sized as fractions of the building, and the remainder of `n * k` picks the
        // dim ones.
        return (
          rect(
            left,
            y + 30 + near * 260 - tall,
            wide,
            tall + 400,
            `rgb(${20 + n * 2},${16 + n * 2},${54 - near * 26})`,
          ) +
          times(12, (k) =>
            rect(
              left + wide * (0.12 + (k % 3) * 0.28),
              y + 40 + near * 260 - tall + Math.floor(k / 3) * tall * 0.16,
              wide * 0.13,
              tall * 0.07,
              ['#ffd38a', '#8fd7ff', '#ffb0d4'][(n + k) % 3],
              `opacity="${(n * k) % 4 ? 0.75 : 0.15}"`,
            ),
          )
        );
      });
    const lamp = (side) =>
      times(7, (n) => {
        // Each lamp travels the whole road once per run, and cubing holds it back at first:
        // halfway through, it has covered only an eighth of the distance.
        const near = ((n / 7 + time) % 1) ** 3;
        const [lx, ly] = [x + side * (64 + near * 700), y + 10 + near * 330];
        const tall = 60 + near * 900;
        // The post ends in an arm leaning towards the road, hence the minus before `side`. Glow
        // and bulb use nearly the same offsets, so the light sits at the arm's tip for any height.
        return (
          line(
            `M${lx} ${ly}V${ly - tall}L${lx - side * tall * 0.24} ${ly - tall * 1.03}`,
            '#2a2450',
            2 + near * 16,
          ) +
          glow(lx - side * tall * 0.25, ly - tall * 1.02, 26 + near * 330, '#ffc56b', 0.95) +
          ellipse(lx - side * tall * 0.25, ly - tall * 1.02, 5 + near * 46, 2.4 + near * 14, '#fff0c4')
        );
      });
    // The distant skyline is the only part that uses the random generator. The road is painted
    // over the feet of the buildings, the cars over the road, the street lamps over the cars, and
    // the dashboard shapes last. The stars get no time here and stay still.
    return [
      sky(w, h, ['#0a0b2e', '#241b5a', '#6a3478', '#e0707a']),
      stars(w, h * 0.34, 60, 4),
      moon(w * 0.7, h * 0.15, 40),
      glow(x, y, 420, '#ff9f80', 0.6),
      times(16, (n) => rect(x - 210 + n * 27, y + 6 - random.between(20, 120), 30, 130, '#1f1850')),
      buildings(-1),
      buildings(1),
      path(`M${x - 34} ${y + 6}L${-w * 0.75} ${h}H${w * 1.75}L${x + 34} ${y + 6}Z`, '#17132f'),
      ...[-1, 1].map((side) =>
        path(
          `M${x + side * 31} ${y + 6}L${x + side * w * 1.02} ${h}H${x + side * w * 1.08}L${x + side * 33} ${y + 6}Z`,
          '#ffcf87',
          'opacity=".75"',
        ),
      ),
      times(10, (n) => {
        const place = (n / 10 + time) % 1;
        // Both ends of a lane mark are cubed separately, so it lengthens as it approaches: at 0.5
        // it covers 0.125 to 0.162, at 0.9 it covers 0.729 to 0.844. A mark reaches 8 units below
        // the picture before it wraps, so its return is not seen.
        const [from, to] = [place ** 3, (place + 0.045) ** 3];
        const spot = (near, side) => `${round(x + side * (1 + near * 17))} ${round(y + 8 + near * (h - y))}`;
        return path(`M${spot(from, -1)}L${spot(from, 1)}L${spot(to, 1)}L${spot(to, -1)}Z`, '#fff3d6');
      }),
      ...[
        [-0.5, 0.35],
        [-0.5, 0.85],
      ].map(([lane, phase]) => {
        // The two oncoming cars share a lane and are half a run apart. The power 3.2 keeps them
        // small for longer before they grow, from scale 0.1 to 2.7.
        const near = ((phase + time) % 1) ** 3.2;
        const [cx, cy, size] = [x + lane * (40 + near * 900), y + 14 + near * 520, 0.1 + near * 2.6];
        return at(
          cx,
          cy,
          size,
          glow(-34, 0, 120, '#fff2cf', 0.9),
          glow(34, 0, 120, '#fff2cf', 0.9),
          path('M-62 26V-8Q-56 -18 -44 -22L-32 -52H32L44 -22Q56 -18 62 -8V26Z', '#0c0a20'),
          circle(-38, 0, 11, '#fffbe8'),
          circle(38, 0, 11, '#fffbe8'),
        );
      }),
      ...[0.62].map((phase) => {
        // The car ahead keeps its place on the road. Its scale swings gently between 0.73 and 0.83
        // once per run, as if the gap were changing.
        const size = 0.78 + Math.sin((time + phase) * TURN) * 0.05;
        return at(
          x + 120,
          y + 180,
          size,
          path('M-80 40V-8Q-76 -22 -58 -26L-42 -66H42L58 -26Q76 -22 80 -8V40Z', '#1d1540'),
          path('M-46 -28L-36 -58H36L46 -28Z', '#3a3170'),
          glow(-58, 2, 70, '#ff3b4d', 0.9),
          glow(58, 2, 70, '#ff3b4d', 0.9),
          rect(-74, -6, 30, 13, '#ff6472', 'rx="5"'),
          rect(44, -6, 30, 13, '#ff6472', 'rx="5"'),
          rect(-18, 8, 36, 12, '#e8e4ff', 'rx="2"'),
        );
      }),
      lamp(-1),
      lamp(1),
      path(`M0 ${h}V${h * 0.9}Q${w * 0.5} ${h * 0.83} ${w} ${h * 0.9}V${h}Z`, '#07061a'),
      glow(w * 0.28, h * 0.95, 130, '#5fd0ff', 0.5),
      `<circle cx="${w * 0.28}" cy="${h * 1.0}" r="92" fill="none" stroke="#2a2450" stroke-width="20"/>`,
      rect(w * 0.55, h * 0.915, 210, 56, '#16204a', 'rx="10"'),
      line(`M${w * 0.57} ${h * 0.945}q24 -26 48 0t48 0t48 0`, '#6fe0d0', 4),
    ].join('');
  },
};
