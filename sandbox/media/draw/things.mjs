/*
 * Builds close-up pictures as strings of SVG markup. Each method lists its shapes from the
 * background up and joins them, so list order decides what covers what. Round subjects such as
 * bowls are stacks of ever smaller discs around one centre; their radii are fixed units, while the
 * centres mostly follow `w` and `h`. Local helpers draw a repeated item around 0, 0 and then
 * place, scale or turn it. Random sources are made inside the call, so pictures share no state,
 * though values within a picture depend on the order of draws.
 */
import {
  at,
  blur,
  circle,
  clip,
  ellipse,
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
  stars,
  TURN,
  times,
} from './kit.mjs';

/** Close-ups of food, pets and things, drawn into `w` by `h`. `time` runs from 0 to 1 and loops without a jump. */
export const things = {
  // The window rectangle occurs three times, as night sky, as clip and as frame, and the copies
  // must stay equal. The frame comes after the clipped view, and its 24 wide stroke reaches 12
  // units inwards over the clip's edge. The fixed top of 70 and the fractions of h meet for h =
  // 1000, where the window ends at 830, exactly on the sill at 0.83h.
  window_cat(w, h) {
    // The right curtain and its folds are the left ones with x replaced by w - x, so edit both
    // sides together. The leaf tips of the plant repeat the ends of its stems, and each leaf uses
    // its own x as its angle: the one at -40 is turned by -40 degrees.
    return [
      rect(0, 0, w, h, '#2a1b33'),
      linear(['#141542', '#3b2b73', '#8a4f83'], (fill) => rect(130, 70, w - 260, h * 0.76, fill, 'rx="14"')),
      clip(
        rect(130, 70, w - 260, h * 0.76, '#000', 'rx="14"'),
        stars(w, h * 0.6, 90, 15),
        moon(w * 0.66, h * 0.29, 82),
        path(ridge(w, h, h * 0.82, 120, 5, 0.2), '#1c1642'),
      ),
      line(`M${w / 2} 70V${h * 0.83}M130 ${h * 0.3}H${w - 130}`, '#4a3040', 14),
      `<rect x="130" y="70" width="${w - 260}" height="${h * 0.76}" rx="14" fill="none" stroke="#5b3a48" stroke-width="24"/>`,
      linear(['#8a5a55', '#5b3a48'], (fill) => rect(80, h * 0.83, w - 160, 44, fill, 'rx="8"')),
      linear(['#2a1b33', '#46293c'], (fill) => rect(0, h * 0.88, w, h * 0.12, fill)),
      at(
        w * 0.4,
        h * 0.835,
        1.95,
        path(
          'M-62 0Q-74 -78 -30 -112Q-40 -150 -30 -176L-8 -160Q4 -164 16 -160L38 -178Q48 -148 36 -116Q72 -74 62 0Z',
          '#17101f',
        ),
        line('M58 -8Q112 6 104 -42Q100 -66 118 -70', '#17101f', 17),
        line('M-30 -170Q-44 -120 -32 -108Q-68 -70 -60 -6', '#b79ad6', 2.6, 'opacity=".55"'),
      ),
      at(
        w * 0.77,
        h * 0.835,
        1.35,
        path('M-34 -62H34L25 0H-25Z', '#c96f4a'),
        path('M-38 -72H38V-58H-38Z', '#dd8458'),
        line(
          'M0 -70Q-8 -130 -40 -160M0 -70Q4 -140 2 -186M0 -70Q12 -120 42 -150M0 -74Q-26 -104 -58 -104M0 -74Q30 -100 58 -100',
          '#3c6b52',
          6,
        ),
        ...[
          [-40, -160],
          [2, -186],
          [42, -150],
          [-58, -104],
          [58, -100],
        ].map(([x, y]) => ellipse(x, y, 15, 9, '#4f8a66', `transform="rotate(${x} ${x} ${y})"`)),
      ),
      path('M0 0H150Q118 260 60 520Q30 700 40 900H0Z', '#6d3b52', 'opacity=".9"'),
      path(
        `M${w} 0H${w - 150}Q${w - 118} 260 ${w - 60} 520Q${w - 30} 700 ${w - 40} 900H${w}Z`,
        '#6d3b52',
        'opacity=".9"',
      ),
      line('M40 0Q36 300 14 640M92 0Q78 280 36 600', '#532a42', 8, 'opacity=".5"'),
      line(
        `M${w - 40} 0Q${w - 36} 300 ${w - 14} 640M${w - 92} 0Q${w - 78} 280 ${w - 36} 600`,
        '#532a42',
        8,
        'opacity=".5"',
      ),
    ].join('');
  },

  // The 22 marks on the basket start on an ellipse of 405 by 148 and run outwards by up to 28 and
  // 14, which keeps them inside the 450 by 172 rim. In the cat, the head is drawn after the body,
  // the stripes and the tail, so it covers where they meet. The three zigzags grow as they rise,
  // and their stroke grows too: size 48 gives a width of 33.6, a height of 36 and a stroke of 6.
  sleeping_cat(w, h) {
    return [
      linear(['#f3c9a0', '#d98f6f'], (fill) => rect(0, 0, w, h, fill)),
      linear(
        [
          ['#fff2cf', 0, 0.9],
          ['#fff2cf', 1, 0.15],
        ],
        (fill) => path(`M${w * 0.3} 0H${w * 0.72}L${w * 0.98} ${h}H${w * 0.16}Z`, fill),
      ),
      line(`M${w * 0.5} 0L${w * 0.56} ${h}`, '#d98f6f', 16, 'opacity=".5"'),
      line(`M${w * 0.25} ${h * 0.36}H${w * 0.85}`, '#d98f6f', 12, 'opacity=".4"'),
      blur(24, ellipse(w * 0.5, h * 0.79, 440, 70, '#7a3f36', 'opacity=".5"')),
      ellipse(w * 0.5, h * 0.7, 450, 180, '#5f7f8c'),
      ellipse(w * 0.5, h * 0.66, 450, 172, '#7fa3ad'),
      ellipse(w * 0.5, h * 0.655, 390, 134, '#6b909b'),
      times(22, (n) =>
        line(
          `M${w * 0.5 + Math.cos((n / 22) * TURN) * 405} ${h * 0.66 + Math.sin((n / 22) * TURN) * 148}l${round(Math.cos((n / 22) * TURN) * 28)} ${round(Math.sin((n / 22) * TURN) * 14)}`,
          '#a9c6cc',
          5,
        ),
      ),
      at(
        w * 0.5,
        h * 0.58,
        1.55,
        ellipse(6, 46, 186, 52, '#3f5c66', 'opacity=".45"'),
        path(
          'M-176 22Q-184 -76 -60 -104Q70 -130 148 -62Q206 0 158 44Q100 74 -40 70Q-166 70 -176 22Z',
          '#ee9a4a',
        ),
        ...[-40, 6, 52, 96].map((x, n) => line(`M${x} ${-106 + n * 9}q14 26 8 54`, '#c9702b', 13)),
        path('M-60 62Q20 84 120 54Q158 38 164 10Q150 52 60 52Q-20 52 -60 62Z', '#fbe0b8'),
        path('M164 8Q190 66 92 76Q-10 86 -70 66Q-92 52 -70 46Q20 66 90 54Q142 44 146 10Z', '#ee9a4a'),
        line('M162 24Q176 66 92 70Q40 76 -20 70', '#c9702b', 4, 'opacity=".5"'),
        path('M-70 66Q-92 52 -70 46Q-46 54 -34 56L-34 74Q-56 72 -70 66Z', '#fbe0b8'),
        path(
          'M-196 -8Q-204 -58 -172 -72L-160 -104L-134 -80Q-116 -84 -98 -78L-70 -98L-66 -62Q-44 -36 -54 0Q-68 42 -124 42Q-184 42 -196 -8Z',
          '#f5a656',
        ),
        path('M-164 -92L-157 -78L-146 -82ZM-74 -86L-92 -76L-74 -64Z', '#f7c1a6'),
        ...[-134, -120, -106].map((x) => line(`M${x} -78v24`, '#c9702b', 7)),
        ellipse(-124, 14, 40, 24, '#fdeed6'),
        path('M-130 4H-116L-123 12Z', '#d9685f'),
        line('M-123 12Q-124 22 -134 22M-123 12Q-122 22 -112 22', '#7a3f36', 2.6),
        line('M-166 -12q13 11 26 0M-106 -12q13 11 26 0', '#5b2f2a', 4),
        ellipse(-172, 8, 13, 8, '#f58f72', 'opacity=".5"'),
        ellipse(-74, 8, 13, 8, '#f58f72', 'opacity=".5"'),
        line('M-160 14L-206 8M-160 22L-204 28M-88 14L-42 8M-88 22L-44 28', '#fff6e6', 2),
      ),
      ...[
        [0.23, 0.3, 34],
        [0.18, 0.2, 48],
        [0.115, 0.085, 66],
      ].map(([x, y, size]) =>
        line(
          `M${w * x} ${h * y}h${size * 0.7}l${-size * 0.7} ${size * 0.75}h${size * 0.7}`,
          '#a8584a',
          size / 8,
        ),
      ),
      at(
        w * 0.87,
        h * 0.86,
        1.1,
        circle(0, 0, 52, '#d8574a'),
        ...[-30, -10, 12].map((y) => line(`M-46 ${y}Q0 ${y - 26} 46 ${y + 8}`, '#f08a78', 4)),
        line('M40 30Q90 66 150 30', '#d8574a', 5),
      ),
    ].join('');
  },

  // The bowl has a fixed outer radius of 338, so it needs a width of at least 676 to fit. Its
  // discs must run from large to small, since a larger one drawn later would hide those before it.
  // Egg, slices and leaves come after the noodles and lie on top.
  noodles(w, h) {
    const [x, y] = [w / 2, h * 0.53];
    // Feeds noodles, rings and drops in this order with three draws for each item, so changing the
    // number of noodles also moves everything scattered later.
    const random = randomOf(17);
    return [
      linear(['#5b3427', '#3a2019'], (fill) => rect(0, 0, w, h, fill), [0, 0, 1, 1]),
      times(9, (n) =>
        line(
          `M0 ${n * 108 + 40}Q${w / 2} ${n * 108 + 24} ${w} ${n * 108 + 46}`,
          '#2b1712',
          5,
          'opacity=".6"',
        ),
      ),
      blur(22, ellipse(x + 18, y + 44, 345, 335, '#160b08', 'opacity=".7"')),
      circle(x, y, 338, '#1f4a63'),
      circle(x, y, 322, '#f3ede1'),
      circle(x, y, 300, '#d8cdb9'),
      radial(['#e2913b', '#c9712b', '#a5521f'], (fill) => circle(x, y, 288, fill)),
      clip(
        circle(x, y, 284, '#000'),
        times(46, (n) => {
          // Picks a strand centre in a flattened area: the radius is scaled by 0.7 across and 0.6
          // down, then shifted by -20 and 20. Angle 0 and r = 100 give x + 50, y + 20.
          const [a, r] = [random.next() * TURN, random.between(40, 215)];
          const [cx, cy] = [x + Math.cos(a) * r * 0.7 - 20, y + Math.sin(a) * r * 0.6 + 20];
          const turn = random.between(-60, 60);
          // A strand is two copies of one curve, a dark one 17 wide and a light one 13 wide lying
          // 4 units higher. Both turn around the same centre, so the dark one stays visible as an
          // edge. A later strand's dark copy falls on earlier strands, which makes them look
          // woven.
          return `<path transform="rotate(${round(turn)} ${round(cx)} ${round(cy)})" d="M${cx - 130} ${cy}q65 -70 130 0t130 0" fill="none" stroke="#9c5a22" stroke-width="17" stroke-linecap="round" opacity=".5"/><path transform="rotate(${round(turn)} ${round(cx)} ${round(cy)})" d="M${cx - 130} ${cy - 4}q65 -70 130 0t130 0" fill="none" stroke="${n % 3 ? '#f7d68c' : '#fbe3a8'}" stroke-width="13" stroke-linecap="round"/>`;
        }),
      ),
      at(
        x - 105,
        y - 92,
        1.15,
        ellipse(4, 8, 92, 70, '#7a3b17', 'opacity=".45"'),
        ellipse(0, 0, 90, 68, '#fffaf0'),
        radial(['#ffb52e', '#f08a1c'], (fill) => ellipse(6, -2, 46, 38, fill)),
        ellipse(-8, -16, 13, 7, '#fff2c4', 'opacity=".8"'),
      ),
      ...[0, 1, 2].map((n) =>
        at(
          x + 92 + n * 22,
          y - 120 + n * 52,
          1,
          group(
            `transform="rotate(${24 + n * 8})"`,
            rect(-70, -24, 150, 56, '#7a3b17', 'rx="24" opacity=".4"'),
            rect(-76, -32, 150, 54, '#b4563d', 'rx="24"'),
            rect(-70, -24, 138, 14, '#f0c3a0', 'rx="7"'),
            rect(-66, 0, 130, 8, '#d98a6c', 'rx="4"'),
          ),
        ),
      ),
      ...[0, 1, 2, 3].map((n) =>
        at(
          x - 150 + n * 36,
          y + 118 + (n % 2) * 24,
          1,
          group(
            `transform="rotate(${-30 + n * 22})"`,
            path('M0 0Q-40 -44 0 -96Q40 -44 0 0Z', n % 2 ? '#3e8a4c' : '#2f733f'),
            line('M0 0V-78', '#a5d68d', 3),
          ),
        ),
      ),
      times(34, () => {
        // An even draw of the radius packs the rings more densely towards the middle. The largest
        // radius is 250, so even with its own size a ring ends before 260 and needs no clip to
        // stay within the soup at 284.
        const [a, r] = [random.next() * TURN, random.between(20, 250)];
        return `<circle cx="${round(x + Math.cos(a) * r)}" cy="${round(y + Math.sin(a) * r)}" r="7" fill="none" stroke="${random.oneOf(['#6db35a', '#8fce74', '#4d9648'])}" stroke-width="4.5"/>`;
      }),
      times(10, () => {
        const [a, r] = [random.next() * TURN, random.between(60, 250)];
        return circle(
          x + Math.cos(a) * r,
          y + Math.sin(a) * r,
          random.between(6, 14),
          '#e8401f',
          'opacity=".75"',
        );
      }),
      group(
        'transform="rotate(-38 720 160)"',
        rect(500, 112, 520, 15, '#1a0d09', 'rx="7" opacity=".4"'),
        rect(490, 98, 520, 14, '#d8a05a', 'rx="7"'),
        rect(500, 136, 520, 14, '#c78c48', 'rx="7"'),
        rect(930, 98, 80, 14, '#a3321f', 'rx="7"'),
        rect(940, 136, 80, 14, '#a3321f', 'rx="7"'),
      ),
      blur(
        14,
        line(
          `M${x - 60} 190q-40 -70 0 -130t0 -120M${x + 70} 200q40 -70 0 -130t0 -130`,
          '#fff',
          16,
          'opacity=".16"',
        ),
      ),
    ].join('');
  },

  // The pot is split by an S-shaped wall that is described three times: by the pale half's path
  // with arcs of 137, by the wall line with arcs of 136, and by the formula in `inPot`. All three
  // must agree, or food lands in the wrong half or on the wall.
  hotpot(w, h) {
    const [x, y] = [w / 2, h / 2];
    const random = randomOf(44);
    // Draws the shadow and the two discs first, then `food` over them. Food is given around 0, 0
    // and scales with the plate; nothing clips it, so it has to fit within the disc by its own
    // coordinates.
    const plate = (px, py, size, ...food) =>
      at(
        px,
        py,
        size,
        blur(9, ellipse(6, 12, 104, 102, '#160806', 'opacity=".6"')),
        circle(0, 0, 102, '#f6efe3'),
        circle(0, 0, 82, '#e2d7c4'),
        ...food,
      );
    // Tries `count` times to place an item in one half of the pot: `side` true means the pale
    // right half, false the red left half. `count` is the number of tries, not of items, because a
    // point in the other half or near the wall yields an empty string. `make` runs only for
    // accepted points, so draws inside it happen only then.
    const inPot = (make, count, side) =>
      times(count, () => {
        // The square root spreads points evenly over the disc's area; without it they would crowd
        // at the centre. A draw of 0.25 gives a radius of 118.
        const [a, r] = [random.next() * TURN, Math.sqrt(random.next()) * 236];
        const [cx, cy] = [Math.cos(a) * r, Math.sin(a) * r];
        // The x of the wall at height cy, taken from two circles of radius 136 centred 136 above
        // and below the middle. The sign puts the bulge on the right in the upper half and on the
        // left in the lower one: cy = -136 gives 136, cy = 136 gives -136, and cy = 0 gives 0.
        // `Math.max` keeps the root from a negative number.
        const border = -Math.sign(cy) * Math.sqrt(Math.max(0, 136 ** 2 - (Math.abs(cy) - 136) ** 2));
        if (Math.abs(cx - border) < 24) return '';
        // The comparison with > is evaluated before ===, so this asks whether the point's side
        // equals the wanted one.
        return cx > border === side ? make(x + cx, y + cy) : '';
      });
    // The plates keep fixed distances from the corners, while the pot stays in the centre with
    // handles reaching 372 to each side. In the last plate the seeds follow a spiral: each step
    // turns by 2.4 radians, about 137.5 degrees, so neighbours do not line up, and the last centre
    // lies at 59.6, inside the 70 radius sauce.
    return [
      linear(['#5a2a22', '#30140f'], (fill) => rect(0, 0, w, h, fill), [0, 0, 1, 1]),
      times(8, (n) =>
        line(
          `M${n * 124 + 20} 0Q${n * 124 + 34} ${h / 2} ${n * 124 + 12} ${h}`,
          '#200c09',
          5,
          'opacity=".6"',
        ),
      ),
      blur(24, circle(x + 14, y + 26, 326, '#0e0403', 'opacity=".8"')),
      rect(x - 372, y - 42, 744, 84, '#3a3a42', 'rx="30"'),
      circle(x, y, 312, '#c9ccd4'),
      circle(x, y, 296, '#8d919c'),
      circle(x, y, 280, '#5b5f6b'),
      clip(
        circle(x, y, 272, '#000'),
        radial(['#f0512d', '#cf2d1a', '#9c1b12'], (fill) => circle(x, y, 274, fill)),
        linear(['#fdf0cd', '#ecd6a0'], (fill) =>
          path(
            `M${x} ${y - 274}A137 137 0 0 1 ${x} ${y}A137 137 0 0 0 ${x} ${y + 274}A274 274 0 0 0 ${x} ${y - 274}Z`,
            fill,
          ),
        ),
      ),
      line(`M${x} ${y - 272}A136 136 0 0 1 ${x} ${y}A136 136 0 0 0 ${x} ${y + 272}`, '#d9dce4', 13),
      inPot((cx, cy) => circle(cx, cy, random.between(8, 24), '#ff9a4a', 'opacity=".55"'), 130, false),
      inPot(
        (cx, cy) =>
          path(
            'M0 -26Q13 0 0 26Q-13 0 0 -26Z',
            '#7d0f0c',
            `transform="translate(${round(cx)} ${round(cy)}) rotate(${round(random.between(0, 180))})"`,
          ) + line('M0 -26v-8', '#4c7a3a', 4, `transform="translate(${round(cx)} ${round(cy)})"`),
        40,
        false,
      ),
      inPot((cx, cy) => circle(cx, cy, 5, '#5a2418'), 60, false),
      inPot(
        (cx, cy) =>
          `<circle cx="${round(cx)}" cy="${round(cy)}" r="10" fill="none" stroke="#6fae52" stroke-width="6"/>`,
        36,
        true,
      ),
      inPot(
        (cx, cy) =>
          ellipse(
            cx,
            cy,
            13,
            9,
            '#e0442e',
            `transform="rotate(${round(random.between(0, 90))} ${round(cx)} ${round(cy)})"`,
          ),
        22,
        true,
      ),
      inPot((cx, cy) => circle(cx, cy, 20, '#fffaf0') + circle(cx - 5, cy - 5, 6, '#fff'), 18, true),
      plate(
        116,
        120,
        1.2,
        times(
          7,
          (n) =>
            path(
              'M-52 -13Q0 -34 52 -13Q58 4 48 15Q0 -4 -48 15Q-58 4 -52 -13Z',
              n % 2 ? '#d9534a' : '#e87a6c',
              `transform="translate(0 ${-42 + n * 14})"`,
            ) + line(`M-34 ${-46 + n * 14}Q0 ${-60 + n * 14} 34 ${-46 + n * 14}`, '#fbd9ce', 4),
        ),
      ),
      plate(
        w - 112,
        118,
        1.15,
        times(
          9,
          (n) =>
            path(
              'M0 0Q-38 -32 0 -78Q38 -32 0 0Z',
              ['#58a84e', '#7cc667', '#3f8a42'][n % 3],
              `transform="rotate(${n * 40})"`,
            ) + line('M0 0V-58', '#d4f0b4', 3, `transform="rotate(${n * 40})"`),
        ),
      ),
      plate(
        114,
        h - 116,
        1.15,
        times(6, (n) =>
          at(
            Math.cos((n / 6) * TURN) * 46,
            Math.sin((n / 6) * TURN) * 46,
            1,
            circle(0, 0, 25, '#8a5a3a'),
            line('M-14 0H14M0 -14V14', '#f6e3c4', 6),
          ),
        ),
        circle(0, 0, 24, '#8a5a3a'),
        line('M-13 0H13M0 -13V13', '#f6e3c4', 6),
      ),
      plate(
        w - 114,
        h - 114,
        1.2,
        circle(0, 0, 70, '#7a3b1c'),
        circle(-14, -12, 40, '#95502a', 'opacity=".7"'),
        times(15, (n) =>
          circle(
            Math.cos(n * 2.4) * (12 + n * 3.4),
            Math.sin(n * 2.4) * (12 + n * 3.4),
            4.4,
            n % 2 ? '#8fce74' : '#fbe9c6',
          ),
        ),
      ),
      blur(
        16,
        line(
          `M${x - 70} ${y - 40}q-50 -90 0 -170t0 -170M${x + 50} ${y - 20}q50 -90 0 -170t0 -190`,
          '#fff',
          24,
          'opacity=".2"',
        ),
      ),
    ].join('');
  },

  // The milk pattern is five leaf shapes, each mirrored around x and narrower and higher than the
  // one before: their lower tips lie at 128, 86, 44, 2 and -40 relative to y. The heart follows,
  // and a line in a coffee colour is drawn last to split them all down the middle. The clip at 176
  // keeps the pattern inside the coffee, whose radius is 178.
  coffee(w, h) {
    const [x, y] = [w * 0.5, h * 0.52];
    // The handle is drawn before the 204 radius cup disc, which hides its inner end, and it turns
    // around the cup's centre rather than its own. The beans look scattered but use remainders
    // instead of random draws: n = 3 gives offsets of 51 and 33 from the corner of their area.
    return [
      linear(['#3f5b57', '#22383a'], (fill) => rect(0, 0, w, h, fill), [0, 0, 1, 1]),
      linear(
        [
          ['#ffe3ad', 0, 0.42],
          ['#ffe3ad', 1, 0],
        ],
        (fill) => path(`M${w} 0L0 ${h * 0.34}V${h * 0.62}L${w} ${h * 0.3}Z`, fill),
        [1, 0, 0, 1],
      ),
      group(
        'transform="rotate(-14 200 170)"',
        blur(14, rect(-60, 10, 440, 300, '#0e1c1d', 'opacity=".6"')),
        rect(-70, -10, 440, 300, '#f6ecd9', 'rx="6"'),
        rect(-70, -10, 214, 300, '#eadfc9', 'rx="6"'),
        times(9, (n) =>
          line(
            `M174 ${36 + n * 26}H${330 - (n % 3) * 34}M-30 ${36 + n * 26}H${116 - (n % 4) * 20}`,
            '#b9a68a',
            5,
          ),
        ),
      ),
      at(
        w * 0.84,
        h * 0.14,
        1.2,
        circle(0, 0, 76, '#c96f4a'),
        circle(0, 0, 62, '#4a2f26'),
        times(11, (n) =>
          path(
            'M0 0Q-26 -40 0 -98Q26 -40 0 0Z',
            n % 2 ? '#5fa572' : '#3f8359',
            `transform="rotate(${n * 33})"`,
          ),
        ),
      ),
      blur(26, circle(x + 26, y + 44, 300, '#0b1718', 'opacity=".7"')),
      circle(x, y, 296, '#f7efe2'),
      circle(x, y, 282, '#fffaf1'),
      circle(x, y, 212, '#e9dcc8'),
      rect(
        x + 150,
        y - 30,
        134,
        60,
        '#fffaf1',
        `rx="30" stroke="#cfbda2" stroke-width="5" transform="rotate(28 ${x} ${y})"`,
      ),
      circle(x, y, 204, '#fffaf1'),
      circle(x, y, 186, '#5a3220'),
      radial(['#c98a52', '#a9683a', '#7c4527'], (fill) => circle(x, y, 178, fill)),
      clip(
        circle(x, y, 176, '#000'),
        ...[0, 1, 2, 3, 4].map((n) =>
          path(
            `M${x} ${y + 128 - n * 42}Q${x - 150 + n * 20} ${y + 60 - n * 44} ${x - 118 + n * 19} ${y - 44 - n * 20}Q${x - 90 + n * 14} ${y + 14 - n * 30} ${x} ${y + 62 - n * 40}Q${x + 90 - n * 14} ${y + 14 - n * 30} ${x + 118 - n * 19} ${y - 44 - n * 20}Q${x + 150 - n * 20} ${y + 60 - n * 44} ${x} ${y + 128 - n * 42}Z`,
            '#fdf0da',
          ),
        ),
        path(
          `M${x} ${y - 62}Q${x - 54} ${y - 96} ${x - 31} ${y - 128}Q${x - 9} ${y - 144} ${x} ${y - 118}Q${x + 9} ${y - 144} ${x + 31} ${y - 128}Q${x + 54} ${y - 96} ${x} ${y - 62}Z`,
          '#fdf0da',
        ),
        line(`M${x} ${y - 70}V${y + 150}`, '#a9683a', 6),
      ),
      at(
        w * 0.2,
        h * 0.87,
        1.15,
        blur(10, ellipse(8, 14, 150, 96, '#0b1718', 'opacity=".6"')),
        ellipse(0, 0, 150, 96, '#e9d9c2'),
        ellipse(0, -4, 118, 70, '#fbf3e6'),
        path('M-92 6Q-70 -72 10 -70Q84 -62 96 0Q64 -22 40 -14Q10 -36 -24 -12Q-60 -18 -92 6Z', '#e0a050'),
        ...[-52, -14, 24, 60].map((cx) => line(`M${cx} -52q-12 22 -2 40`, '#b9742f', 7)),
        path(
          'M-92 6Q-60 -18 -24 -12Q10 -36 40 -14Q64 -22 96 0Q60 14 34 4Q4 -12 -26 10Q-60 4 -92 6Z',
          '#f2c27a',
        ),
      ),
      at(
        w * 0.83,
        h * 0.86,
        1,
        group(
          'transform="rotate(-32)"',
          blur(6, rect(-14, -110, 28, 220, '#0b1718', 'rx="14" opacity=".5"')),
          rect(-7, -60, 14, 180, '#d9dde0', 'rx="7"'),
          ellipse(0, -86, 25, 38, '#eceff1'),
          ellipse(-4, -90, 13, 24, '#cfd5d9'),
        ),
      ),
      times(7, (n) =>
        at(
          w * 0.62 + ((n * 67) % 150),
          h * 0.9 + ((n * 41) % 90),
          1,
          group(
            `transform="rotate(${n * 53})"`,
            ellipse(0, 0, 16, 11, '#4a2818'),
            line('M-12 0Q0 -5 12 0', '#8a5434', 2.4),
          ),
        ),
      ),
      blur(
        15,
        line(
          `M${x - 50} ${y - 60}q-44 -80 0 -150t0 -150M${x + 40} ${y - 50}q44 -80 0 -150t0 -160`,
          '#fff',
          20,
          'opacity=".2"',
        ),
      ),
    ].join('');
  },

  // `time` moves only the insect, by 4 units up and down once per loop. The random draws for the
  // streaks and drops must stay independent of it, or they would jump between frames. The large
  // leaf comes before the large flower so that the flower rests on it.
  lotus(w, h, time = 0) {
    const random = randomOf(33);
    // The outline starts at the centre, follows an ellipse of 128 by 52 almost all the way round
    // and returns, which leaves a narrow notch on the right. The two rim points lie on that
    // ellipse; moving them off it distorts the arc.
    const leaf = (x, y, size, color) =>
      at(
        x,
        y,
        size,
        ellipse(7, 13, 128, 52, '#0e3a40', 'opacity=".4"'),
        path('M0 0L127.7 -3.6A128 52 0 1 1 120.3 -17.8Z', color),
        times(11, (n) =>
          line(
            `M0 0L${round(Math.cos((n / 11) * TURN + 0.35) * 112)} ${round(Math.sin((n / 11) * TURN + 0.35) * 44)}`,
            '#b7e0a8',
            2,
            'opacity=".5"',
          ),
        ),
      );
    // Draws a petal from 0, 0 upwards and turns it around that base. A quadratic curve goes only
    // halfway to its control point, so wide = 44 gives a petal 44 across in total, not 88.
    const petal = (turn, tall, wide, color) =>
      path(
        `M0 0Q${-wide} ${-tall * 0.5} 0 ${-tall}Q${wide} ${-tall * 0.5} 0 0Z`,
        color,
        `transform="rotate(${turn})"`,
      );
    // The order builds the depth: the flattest outer petals first, then steeper and taller ones up
    // to the middle petal of 190, then shorter ones in front that hide the bases. Angles come in
    // mirrored pairs.
    const flower = (x, y, size) =>
      at(
        x,
        y,
        size,
        ellipse(0, 24, 120, 20, '#0e3a40', 'opacity=".35"'),
        ...[-84, -62, 62, 84].map((turn) => petal(turn, 142, 36, '#e8739a')),
        ...[-56, -36, 36, 56].map((turn) => petal(turn, 164, 40, '#f38fb0')),
        ...[-26, 26].map((turn) => petal(turn, 182, 42, '#f9a9c3')),
        petal(0, 190, 44, '#fdc3d5'),
        ...[-46, 46].map((turn) => petal(turn, 116, 36, '#fbb3ca')),
        ...[-18, 18].map((turn) => petal(turn, 126, 36, '#ffd5e1')),
        ellipse(0, -12, 28, 13, '#ffd46a'),
      );
    return [
      linear(['#3c8f8c', '#1c5f68', '#12404e'], (fill) => rect(0, 0, w, h, fill)),
      blur(40, ellipse(w * 0.3, h * 0.16, 300, 90, '#d6f0d0', 'opacity=".4"')),
      times(34, () =>
        rect(
          random.between(-40, w),
          random.between(0, h),
          random.between(50, 200),
          2.4,
          '#a8dccf',
          'opacity=".25"',
        ),
      ),
      leaf(w * 0.16, h * 0.16, 0.95, '#5fa56a'),
      leaf(w * 0.84, h * 0.2, 1.15, '#4f9660'),
      leaf(w * 0.5, h * 0.1, 0.7, '#6db277'),
      leaf(w * 0.1, h * 0.52, 1.3, '#3f8a58'),
      leaf(w * 0.93, h * 0.56, 1.25, '#4a9560'),
      flower(w * 0.8, h * 0.42, 0.66),
      leaf(w * 0.5, h * 0.76, 2.3, '#58a86a'),
      flower(w * 0.48, h * 0.74, 1.75),
      leaf(w * 0.12, h * 0.93, 1.6, '#377f52'),
      leaf(w * 0.92, h * 0.92, 1.5, '#3f8a58'),
      at(
        w * 0.24,
        h * 0.37,
        1.25,
        line('M0 -8Q-10 160 0 330', '#2f7a50', 8),
        petal(0, 96, 28, '#f38fb0'),
        path('M0 0Q-16 -42 0 -96Q16 -42 0 0Z', '#fbb3ca'),
      ),
      at(
        w * 0.245,
        h * 0.255 + Math.sin(time * TURN) * 4,
        1,
        line('M0 -12L6 66', '#c8382e', 6),
        ...[-1, 1].flatMap((side) => [
          ellipse(side * 50, -6, 50, 10, '#e6fbff', `opacity=".75" transform="rotate(${side * -12})"`),
          ellipse(side * 46, 14, 44, 9, '#e6fbff', `opacity=".6" transform="rotate(${side * 10})"`),
        ]),
        circle(0, -18, 10, '#8a2420'),
      ),
      times(12, () =>
        circle(
          w * 0.5 + random.between(-240, 240),
          h * 0.78 + random.between(-60, 80),
          random.between(4, 10),
          '#eafff4',
          'opacity=".8"',
        ),
      ),
    ].join('');
  },

  // The random source serves only the nine bits in the sauce. They lie within 46 units of the
  // centre in x and y, so a corner bit reaches about 71 and stays inside the 78 radius sauce.
  dumplings(w, h) {
    const random = randomOf(6);
    // The pleats start lower towards the sides, at -26.4 for px = 10 and -12 for px = 50, and lean
    // inwards as they run down, so they follow the curved top edge.
    const dumpling = (x, y, turn) =>
      at(
        x,
        y,
        1,
        group(
          `transform="rotate(${turn})"`,
          ellipse(3, 10, 74, 50, '#9c7a4a', 'opacity=".5"'),
          radial(['#fffdf6', '#f6ecd8', '#dcc9a6'], (fill) =>
            path('M-74 8Q-66 -46 0 -50Q66 -46 74 8Q44 48 0 46Q-44 48 -74 8Z', fill),
          ),
          ...[-50, -30, -10, 10, 30, 50].map((px) =>
            line(`M${px} ${-30 + Math.abs(px) * 0.36}Q${px * 0.7} -8 ${px * 0.5} 6`, '#cbb48c', 4.5),
          ),
          line('M-68 0Q-56 -40 0 -44Q56 -40 68 0', '#fff', 6, 'opacity=".8"'),
        ),
      );
    // All rings, slats and rim marks derive from `r`, but the ring of seven dumplings has a fixed
    // radius of 178. With a half width of 74 they reach 252, inside the clip at r - 54 = 276; a
    // smaller `r` would cut them off.
    const [x, y, r] = [w * 0.45, h * 0.47, 330];
    return [
      linear(['#7a2f2a', '#4a1a1c'], (fill) => rect(0, 0, w, h, fill), [0, 0, 1, 1]),
      times(8, (row) =>
        times(
          8,
          (column) =>
            `<path d="M${column * 130 - 20} ${row * 130}q32 -32 65 0t65 0" fill="none" stroke="#8f403a" stroke-width="3" opacity=".5"/>`,
        ),
      ),
      blur(26, circle(x + 22, y + 38, r + 4, '#1c0707', 'opacity=".75"')),
      circle(x, y, r, '#b98344'),
      circle(x, y, r - 14, '#e3b56e'),
      circle(x, y, r - 44, '#a8743a'),
      circle(x, y, r - 54, '#ecd09a'),
      clip(
        circle(x, y, r - 54, '#000'),
        times(17, (n) => rect(x - r, y - r + n * 40, r * 2, 6, '#d3ac6c')),
        ...[
          [0, 0],
          ...Array.from({ length: 7 }, (_, n) => [
            Math.cos((n / 7) * TURN) * 178,
            Math.sin((n / 7) * TURN) * 178,
          ]),
        ].map(([dx, dy], n) => dumpling(x + dx, y + dy, n * 51)),
      ),
      times(40, (n) =>
        line(
          `M${x + Math.cos((n / 40) * TURN) * (r - 13)} ${y + Math.sin((n / 40) * TURN) * (r - 13)}L${x + Math.cos((n / 40) * TURN) * (r - 42)} ${y + Math.sin((n / 40) * TURN) * (r - 42)}`,
          '#c08f4c',
          3,
        ),
      ),
      at(
        w * 0.85,
        h * 0.83,
        1.1,
        blur(10, circle(8, 14, 108, '#1c0707', 'opacity=".7"')),
        circle(0, 0, 106, '#2f5c7a'),
        circle(0, 0, 94, '#f3eee4'),
        circle(0, 0, 78, '#4a1f12'),
        circle(-20, -20, 30, '#7a3a22', 'opacity=".7"'),
        times(9, () =>
          circle(
            random.between(-46, 46),
            random.between(-46, 46),
            6,
            random.oneOf(['#e0442e', '#f6dfa8', '#7cc667']),
          ),
        ),
      ),
      group(
        `transform="rotate(64 ${w * 0.86} ${h * 0.3})"`,
        rect(w * 0.5, h * 0.28, 520, 15, '#1c0707', 'rx="7" opacity=".4"'),
        rect(w * 0.49, h * 0.26, 520, 13, '#caa06a', 'rx="6"'),
        rect(w * 0.49, h * 0.3, 520, 13, '#b98c54', 'rx="6"'),
      ),
      blur(
        16,
        line(
          `M${x - 80} ${y - 60}q-50 -90 0 -170t0 -160M${x + 70} ${y - 40}q50 -90 0 -170t0 -190`,
          '#fff',
          26,
          'opacity=".2"',
        ),
      ),
    ].join('');
  },

  // The box has fixed edges, 50 to 850 across and 70 to 830 down, while disc, arm and knobs follow
  // `w` and `h`. With w = 900 the disc centre is at 396 and its rim spans 74 to 718, within the
  // box; other sizes need this checked again. The 16 grooves shrink from radius 300 to 135 and so
  // stop outside the label at 112.
  record(w, h) {
    const [x, y] = [w * 0.44, h * 0.52];
    // The arm's path occurs twice, first as a shadow moved by 8 and 14, then as the arm itself.
    // Its end at 0.68w, 0.73h is also the point around which the head turns, so all these must
    // move together.
    return [
      linear(['#7b4a3a', '#4a2a28'], (fill) => rect(0, 0, w, h, fill), [0, 0, 1, 1]),
      times(7, (n) =>
        line(
          `M0 ${n * 140 + 30}Q${w / 2} ${n * 140 + 12} ${w} ${n * 140 + 36}`,
          '#3a1f1e',
          4,
          'opacity=".6"',
        ),
      ),
      glow(w * 0.9, h * 0.06, 520, '#ffb765', 0.6),
      blur(22, rect(66, 96, 800, 760, '#1a0b0c', 'rx="40" opacity=".8"')),
      linear(['#e9dcc6', '#cbb795'], (fill) => rect(50, 70, 800, 760, fill, 'rx="36"')),
      circle(x, y, 322, '#8a7a62'),
      circle(x, y, 312, '#17141c'),
      ...Array.from(
        { length: 16 },
        (_, n) =>
          `<circle cx="${x}" cy="${y}" r="${300 - n * 11}" fill="none" stroke="${n % 4 ? '#26222e' : '#39333f'}" stroke-width="3"/>`,
      ),
      ...[28, 208].map((turn) =>
        linear(
          [
            ['#fff', 0, 0],
            ['#fff', 0.5, 0.2],
            ['#fff', 1, 0],
          ],
          (fill) =>
            path(
              `M${x} ${y}L${x + 310} ${y - 62}A312 312 0 0 1 ${x + 310} ${y + 62}Z`,
              fill,
              `transform="rotate(${turn} ${x} ${y})"`,
            ),
        ),
      ),
      circle(x, y, 112, '#d9503f'),
      circle(x, y, 100, '#f0a04b'),
      clip(
        circle(x, y, 100, '#000'),
        rect(x - 100, y + 10, 200, 100, '#7a3560'),
        circle(x, y + 12, 46, '#fff0c4'),
        path(
          `M${x - 110} ${y + 60}Q${x - 40} ${y - 4} ${x + 10} ${y + 50}T${x + 110} ${y + 40}V${y + 110}H${x - 110}Z`,
          '#3a1d4d',
        ),
      ),
      circle(x, y, 9, '#e9dcc6'),
      line(
        `M${w * 0.855} ${h * 0.2}V${h * 0.56}L${w * 0.68} ${h * 0.73}`,
        '#1a0b0c',
        15,
        'opacity=".3" transform="translate(8 14)"',
      ),
      circle(w * 0.855, h * 0.2, 54, '#b5a283'),
      circle(w * 0.855, h * 0.2, 34, '#5a5360'),
      line(`M${w * 0.855} ${h * 0.2}V${h * 0.56}L${w * 0.68} ${h * 0.73}`, '#d5d8e0', 13),
      group(
        `transform="rotate(45 ${w * 0.68} ${h * 0.73})"`,
        rect(w * 0.68 - 21, h * 0.73 - 22, 42, 64, '#3a3544', 'rx="6"'),
      ),
      circle(w * 0.86, h * 0.8, 33, '#5a5360'),
      line(`M${w * 0.86} ${h * 0.8}l14 -20`, '#ffcf87', 6),
      circle(w * 0.86, h * 0.7, 9, '#ff7a4d'),
      glow(w * 0.86, h * 0.7, 46, '#ff7a4d', 0.8),
    ].join('');
  },

  oranges(w, h) {
    const random = randomOf(71);
    // Rotation and scaling both act around 0, 0, the stem end, so a leaf of any size stays
    // attached where `at` puts it.
    const leaf = (turn, size = 1) =>
      path('M0 0Q-34 -44 0 -116Q34 -44 0 0Z', '#4f9a58', `transform="rotate(${turn}) scale(${size})"`) +
      line('M0 0V-90', '#a8dc94', 3, `transform="rotate(${turn}) scale(${size})"`);
    // The pores lie within 80 units of the centre in x and y; even a corner one reaches only about
    // 116, inside the skin at 120. The small disc comes last to cover the bases of both leaves.
    const whole = (x, y, size, turn) =>
      at(
        x,
        y,
        size,
        blur(12, ellipse(14, 24, 122, 116, '#1f4650', 'opacity=".45"')),
        radial(['#ffc65a', '#ff9d2e', '#e8761a'], (fill) => circle(0, 0, 120, fill), [0.36, 0.32, 0.75]),
        times(26, () =>
          circle(random.between(-80, 80), random.between(-80, 80), 2.6, '#e8761a', 'opacity=".5"'),
        ),
        ellipse(-44, -50, 26, 17, '#fff0c4', 'opacity=".55" transform="rotate(-40 -44 -50)"'),
        leaf(turn),
        leaf(turn + 74, 0.8),
        circle(0, 0, 11, '#6f8a3a'),
      );
    // Ten segments stand 36 degrees apart. Each spans about 33 degrees between its outer corners,
    // so pale pith shows between them, and its curved top reaches only 100 of the 112 available.
    // The bright line in each is turned 6 degrees further, which sets it off centre.
    const half = (x, y, size) =>
      at(
        x,
        y,
        size,
        blur(12, ellipse(12, 22, 122, 118, '#1f4650', 'opacity=".45"')),
        circle(0, 0, 122, '#f0841f'),
        circle(0, 0, 112, '#fff1cf'),
        times(
          10,
          (n) =>
            path(
              'M0 -12L-26 -88Q0 -112 26 -88Z',
              n % 2 ? '#ffa838' : '#ff9a24',
              `transform="rotate(${n * 36})" stroke="#ffb95a" stroke-width="5" stroke-linejoin="round"`,
            ) + line('M0 -34V-74', '#ffd48a', 4, `transform="rotate(${n * 36 + 6})"`),
        ),
        circle(0, 0, 10, '#fff1cf'),
      );
    // The stripes have a fixed step: the tenth ends at 900, so a wider picture stays plain beyond
    // that.
    return [
      linear(['#8fcad0', '#5fa3b0'], (fill) => rect(0, 0, w, h, fill), [0, 0, 1, 1]),
      times(10, (n) => rect(n * 96 - 10, 0, 46, h, '#a9dadd', 'opacity=".38"')),
      linear(
        [
          ['#fff', 0, 0.34],
          ['#fff', 1, 0],
        ],
        (fill) => path(`M0 0H${w * 0.7}L${w * 0.2} ${h}H0Z`, fill),
      ),
      whole(w * 0.26, h * 0.25, 1.35, 30),
      half(w * 0.72, h * 0.28, 1.3),
      whole(w * 0.7, h * 0.72, 1.55, -70),
      half(w * 0.26, h * 0.7, 1.22),
      at(
        w * 0.47,
        h * 0.5,
        0.95,
        ...[0, 1, 2].map((n) =>
          at(
            n * 44 - 40,
            n * 18 - 20,
            1,
            path('M-60 24Q-50 -50 18 -54Q64 -44 66 18Q4 -22 -60 24Z', '#ff9a24'),
            path('M-60 24Q4 -22 66 18Q6 0 -60 24Z', '#ffe0a0'),
            line('M-30 -10Q0 -34 34 -22', '#ffc76a', 5),
          ),
        ),
      ),
      at(w * 0.94, h * 0.5, 1.1, leaf(-30), leaf(20, 0.8)),
      at(w * 0.06, h * 0.48, 1, leaf(100), leaf(150, 0.8)),
      at(w * 0.5, h * 0.96, 1, leaf(-60), leaf(-10, 0.85)),
    ].join('');
  },

  // The random source places only the stones, so they do not depend on `time`. Fish and ripples
  // come before the pads, which makes the fish swim beneath the leaves.
  koi(w, h, time = 0) {
    const random = randomOf(52);
    // Moves a fish around an ellipse and turns it to face along its path. The centre and radii are
    // fractions of the picture, so the route stretches with it, while the body has a fixed length
    // times `size`.
    const fish = ({ cx, cy, rx, ry, phase, size, colors, turns }) => {
      // `turns` has to be a whole number for the fish to be back at its start at time 1; a
      // negative one swims the other way round.
      const turn = (time * turns + phase) * TURN;
      const [x, y] = [cx * w + Math.cos(turn) * rx * w, cy * h + Math.sin(turn) * ry * h];
      // Takes the direction from the derivative of the position, with `turns` reversing it for a
      // fish going the other way. The body is drawn with its head up, so 90 degrees are added. At
      // turn 0 with turns = 1 the fish is at the right end moving down: the angle is 90 and the
      // heading 180.
      const heading =
        (Math.atan2(Math.cos(turn) * ry * h * turns, -Math.sin(turn) * rx * w * turns) / TURN) * 360 + 90;
      // Eight whole beats per loop, so the tail also closes its cycle at time 1; the phase keeps
      // the fish from beating together.
      const swing = Math.sin((time * 8 + phase) * TURN);
      const [base, spot] = colors;
      // The swing grows towards the tail, from 8 units at y = 78 to 20 at 112, while the head
      // stays still.
      const form = path(
        `M0 -104Q34 -92 34 -34Q32 26 ${round(10 + swing * 8)} 78Q${round(2 + swing * 16)} 100 ${round(swing * 20)} 112Q${round(-6 + swing * 14)} 96 ${round(-10 + swing * 8)} 78Q-32 26 -34 -34Q-34 -92 0 -104Z`,
        base,
      );
      // The shadow comes first, offset by 24 and 40 regardless of size. It turns with the fish but
      // uses a simple outline without the swing.
      return (
        at(
          x + 24,
          y + 40,
          size,
          group(
            `transform="rotate(${round(heading)})" opacity=".35"`,
            blur(6, path('M0 -104Q34 -92 34 -34Q32 26 8 90H-8Q-32 26 -34 -34Q-34 -92 0 -104Z', '#062a33')),
          ),
        ) +
        at(
          x,
          y,
          size,
          group(
            `transform="rotate(${round(heading)})"`,
            path(
              `M30 -40Q${72 + swing * 6} -22 66 12Q42 4 28 -12ZM-30 -40Q${-72 + swing * 6} -22 -66 12Q-42 4 -28 -12Z`,
              base,
              'opacity=".8"',
            ),
            path(
              `M${round(swing * 18)} 104Q${round(swing * 30 - 30)} 150 ${round(swing * 44 - 34)} 172Q${round(swing * 36)} 146 ${round(swing * 44 + 26)} 172Q${round(swing * 30 + 24)} 140 ${round(swing * 18)} 104Z`,
              base,
              'opacity=".85"',
            ),
            form,
            path(
              'M-16 -96Q20 -96 26 -60Q6 -44 -22 -58ZM-26 -20Q10 -34 30 0Q10 34 -24 18ZM-8 46Q14 40 12 66Q2 76 -10 66Z',
              spot,
            ),
            circle(-17, -78, 4, '#161018'),
            circle(17, -78, 4, '#161018'),
            line('M0 -60V40', '#fff', 4, 'opacity=".25"'),
          ),
        )
      );
    };
    // List order is paint order, so a later fish and its shadow pass over earlier ones. The third
    // fish, with cx 0.52 and rx 0.38, has its centre between 0.14w and 0.9w.
    const school = [
      { cx: 0.5, cy: 0.46, rx: 0.3, ry: 0.2, phase: 0, size: 1.25, colors: ['#fff4e6', '#f0522d'], turns: 1 },
      {
        cx: 0.48,
        cy: 0.5,
        rx: 0.26,
        ry: 0.26,
        phase: 0.52,
        size: 1.45,
        colors: ['#f57a2c', '#fff1da'],
        turns: 1,
      },
      {
        cx: 0.52,
        cy: 0.52,
        rx: 0.38,
        ry: 0.34,
        phase: 0.26,
        size: 1.05,
        colors: ['#fff4e6', '#3a3440'],
        turns: -1,
      },
      {
        cx: 0.5,
        cy: 0.56,
        rx: 0.18,
        ry: 0.12,
        phase: 0.8,
        size: 0.85,
        colors: ['#ffc94d', '#fff3cf'],
        turns: 1,
      },
      {
        cx: 0.5,
        cy: 0.6,
        rx: 0.36,
        ry: 0.28,
        phase: 0.7,
        size: 1.15,
        colors: ['#fbe9dc', '#d8342c'],
        turns: 1,
      },
    ];
    // Each pad sways by 3 degrees around its own `turn` once per loop.
    const pad = (x, y, size, turn, color) =>
      at(
        x,
        y,
        size,
        group(
          `transform="rotate(${round(turn + Math.sin(time * TURN) * 3)})"`,
          blur(8, circle(16, 24, 100, '#062a33', 'opacity=".45"')),
          path('M0 0L98 18A100 100 0 1 1 94 -32Z', color),
          times(9, (n) =>
            line(
              `M0 0L${round(Math.cos((n / 9) * TURN + 0.5) * 84)} ${round(Math.sin((n / 9) * TURN + 0.5) * 84)}`,
              '#cdeab8',
              3,
              'opacity=".45"',
            ),
          ),
        ),
      );
    return [
      radial(['#2f8f94', '#1a666f', '#0d3f4c'], (fill) => rect(0, 0, w, h, fill), [0.45, 0.4, 0.8]),
      times(30, () =>
        ellipse(
          random.between(0, w),
          random.between(0, h),
          random.between(20, 60),
          random.between(14, 40),
          '#0f4a56',
          'opacity=".5"',
        ),
      ),
      ...school.map(fish),
      times(5, (n) => {
        // Each ripple runs twice per loop, and the five are a fifth of a run apart. At 0.5 its
        // radius is 65 and its opacity 0.2; at the end the opacity is 0, so the restart at radius
        // 0 is not seen. The centres come from remainders and stay in fixed ranges, 120 to 800
        // across and 200 to 1400 down.
        const ring = (time * 2 + n / 5) % 1;
        return `<circle cx="${120 + ((n * 331) % 680)}" cy="${200 + ((n * 467) % 1200)}" r="${round(ring * 130)}" fill="none" stroke="#dffaf0" stroke-width="3" opacity="${round((1 - ring) * 0.4)}"/>`;
      }),
      pad(w * 0.06, h * 0.1, 2, 20, '#4f9a60'),
      pad(w * 0.36, h * 0.03, 1.2, 120, '#62ad6e'),
      pad(w * 0.96, h * 0.9, 2.2, 200, '#458f5a'),
      pad(w * 0.66, h * 0.985, 1.3, 280, '#5aa568'),
      pad(w * 0.95, h * 0.3, 1, 160, '#62ad6e'),
      at(
        w * 0.13,
        h * 0.115,
        1.3,
        ...[0, 45, 90, 135, 180, 225, 270, 315].map((turn) =>
          path(
            'M0 0Q-22 -38 0 -76Q22 -38 0 0Z',
            turn % 90 ? '#f9a9c3' : '#fdd0de',
            `transform="rotate(${turn})"`,
          ),
        ),
        circle(0, 0, 16, '#ffd46a'),
      ),
    ].join('');
  },
};
