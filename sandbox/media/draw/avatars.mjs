/*
 * Draws portraits as SVG text in a square of 200, from shape helpers that each return a piece of
 * markup. `person` seeds a random generator with a number, chooses colours, clothes, eyes and
 * mouth from the tables and joins the layers from back to front; `portrait` sets the result before
 * a backdrop and enlarges it. The choices depend on the order of the random draws and on the
 * lengths of the tables, so an added entry or draw changes faces that people already have. The
 * pets and the newcomer's picture take no number.
 */
import {
  at,
  blur,
  circle,
  clip,
  ellipse,
  glow,
  group,
  lantern,
  line,
  linear,
  path,
  randomOf,
  rect,
  stars,
  TURN,
  times,
} from './kit.mjs';

const skins = ['#ffdcc2', '#fbd0b0', '#f3c19c', '#e8b088', '#ffe3d0', '#fbd5b8'];
const hairs = ['#2a1c24', '#3a2430', '#4b2e2a', '#6b3f2c', '#1f1a2c', '#33222e', '#8a5236', '#5b3a5e'];
/**
 * Also colours the second part of a top and the things worn on the head, such as a cap or
 * headphones.
 */
const clothes = [
  '#f2645a',
  '#ffb84d',
  '#3fa7a0',
  '#5b6ee0',
  '#8a5fd0',
  '#f7f0e4',
  '#2f4a6b',
  '#e88aa8',
  '#5f9a62',
  '#3a3346',
  '#e0a050',
];
const backs = [
  ['#ffd3a0', '#f7868a', '#8a4f9a'],
  ['#a8e0d8', '#4f9fb0', '#2c5a86'],
  ['#ffe6a8', '#ffb26b', '#f0705a'],
  ['#c9c4ff', '#8a7ae0', '#4a3a9a'],
  ['#ffd9e4', '#f59ab8', '#b95f9a'],
  ['#d3f0c4', '#7cc29a', '#3f8a7a'],
  ['#2c2a6b', '#5a3a86', '#c9607a'],
  ['#9fd0f5', '#6a9fe0', '#5a5fc0'],
  ['#ffe9d0', '#f5c08a', '#d98a6a'],
  ['#141a4a', '#2f3f8a', '#6f7fd0'],
];

/**
 * The head is built around x = 100: the face reaches from 69 to 131 and, because its upper curve
 * goes only three quarters of the way to its control points, from y = 67 to 134. Hair, eyes and
 * glasses are placed to fit this outline, and the blush is clipped to it.
 */
const face = 'M69 88C69 60 131 60 131 88C131 114 119 134 100 134C81 134 69 114 69 88Z';

/** The hair behind the head and over the forehead, each in the hair's colour and a lighter one. */
const longHair = {
  bangs: (c, l) => [
    path('M57 92C50 36 150 36 143 92L150 172Q138 182 124 174L120 130H80L76 174Q62 182 50 172Z', c),
    path('M66 94C60 48 140 48 134 94Q130 84 125 79Q100 86 75 79Q70 84 66 94Z', c) +
      line('M84 60Q98 54 114 59', l, 4, 'opacity=".5"'),
  ],
  bob: (c, l) => [
    path('M59 94C48 38 152 38 141 94Q147 124 133 138H67Q53 124 59 94Z', c),
    path('M66 98C56 48 138 42 135 98Q131 78 112 64Q98 82 72 86Q68 90 66 98Z', c) +
      line('M78 66Q88 56 102 55', l, 4, 'opacity=".5"'),
  ],
  bun: (c, l) => [
    circle(100, 42, 19, c) + path('M66 92C58 44 142 44 134 92L132 106H68Z', c),
    path('M67 92C60 50 140 50 133 92Q128 72 100 68Q72 72 67 92Z', c) +
      line('M90 34Q98 29 108 33', l, 4, 'opacity=".5"') +
      line('M69 88Q64 104 68 116', c, 4),
  ],
  // The tail belongs to the back, so that neck and head cover its root. The tie at (133, 70)
  // belongs to the front and stays visible.
  ponytail: (c, l) => [
    path('M124 62Q172 58 166 116Q164 152 144 172Q150 136 138 112Q128 96 120 88Z', c) +
      path('M66 92C58 44 142 44 134 92L130 104H70Z', c),
    path('M67 94C58 48 136 44 134 92Q128 74 108 66Q88 70 74 80Q69 86 67 94Z', c) +
      line('M82 62Q94 54 110 57', l, 4, 'opacity=".5"') +
      circle(133, 70, 6, '#f2645a'),
  ],
  // `side` mirrors one braid about x = 100. Each of its four links lies 2 further out and 15 lower
  // than the last and is 1 narrower on each side: on the right they go from (141, 118) with a half
  // width of 10 to (147, 163) with 7. The tie at (148, 174) ends the braid.
  braids: (c, l) => [
    path('M64 94C56 42 144 42 136 94L134 112H66Z', c) +
      [-1, 1]
        .map(
          (side) =>
            times(
              4,
              (n) =>
                ellipse(100 + side * (41 + n * 2), 118 + n * 15, 10 - n, 10, c) +
                line(
                  `M${100 + side * (36 + n * 2)} ${114 + n * 15}q${side * 5} 5 ${side * 9} 2`,
                  l,
                  2,
                  'opacity=".5"',
                ),
            ) + circle(100 + side * 48, 174, 5, '#ffb84d'),
        )
        .join(''),
    path('M66 94C58 48 142 48 134 94Q130 76 101 62Q70 76 66 94Z', c) +
      line('M101 62V50', l, 2, 'opacity=".6"'),
  ],
  waves: (c, l) => [
    path(
      'M58 90C50 36 150 36 142 90Q152 104 144 120Q156 136 146 152Q152 168 138 178Q128 172 126 150L122 120H78L74 150Q72 172 62 178Q48 168 54 152Q44 136 56 120Q48 104 58 90Z',
      c,
    ),
    path('M66 98C56 50 134 42 135 96Q132 76 114 62Q102 84 74 84Q67 90 66 98Z', c) +
      line('M80 64Q92 54 106 55', l, 4, 'opacity=".5"'),
  ],
  // The back is a row of 19 circles on an arc of radius 47 around (100, 94). `n / 18` runs from 0
  // to 1 and covers 0.62 of a full turn, from about 158 to 381 degrees. As y grows downwards, this
  // leads from the left over the top at y = 47 to the right, and both ends stop near y = 111,
  // which leaves the chin free.
  curls: (c, l) => [
    times(19, (n) =>
      circle(
        100 + Math.cos((n / 18) * TURN * 0.62 + 2.76) * 47,
        94 + Math.sin((n / 18) * TURN * 0.62 + 2.76) * 47,
        17,
        c,
      ),
    ) + circle(100, 76, 40, c),
    times(7, (n) => circle(74 + n * 8.8, 66 - Math.sin((n / 6) * Math.PI) * 8, 12, c)) +
      times(4, (n) => circle(78 + n * 14, 54 - (n % 2) * 6, 3, l, 'opacity=".6"')),
  ],
  pixie: (c, l) => [
    path('M64 92C56 42 144 42 136 92L132 108H68Z', c),
    path('M67 96C56 48 138 40 135 92Q131 80 124 74Q98 88 76 74Q90 72 96 64Q80 72 70 82Z', c) +
      line('M84 58Q96 50 112 54', l, 4, 'opacity=".5"'),
  ],
};
/**
 * Pairs of back and front as for long hair. A style with nothing behind the head still returns an
 * empty text first, because `person` takes the two apart by position.
 */
const shortHair = {
  crop: (c, l) => [
    '',
    path('M68 88C58 54 78 42 102 43C128 42 140 58 132 88Q130 78 125 73Q100 78 76 72Q70 78 68 88Z', c) +
      line('M84 54Q98 48 114 52', l, 4, 'opacity=".4"'),
  ],
  swept: (c, l) => [
    path('M67 94C58 36 142 36 133 94Z', c),
    path('M67 88C58 56 78 34 116 39Q142 44 132 88Q130 76 124 70Q100 72 82 60Q72 70 67 88Z', c) +
      line('M88 50Q104 42 120 48', l, 4, 'opacity=".5"'),
  ],
  messy: (c, l) => [
    path('M67 94C60 42 140 42 133 94Z', c),
    path(
      'M67 90L60 70L70 68L66 50L80 54L86 38L98 48L112 34L116 48L132 42L130 58L142 62L133 74L132 90Q129 80 124 74L114 78L108 70L98 80L90 70L80 78L76 72Q70 78 67 90Z',
      c,
    ) + line('M92 56L100 50M112 52L118 48', l, 3, 'opacity=".5"'),
  ],
  // The lower row of circles follows half a sine wave, from y = 70 at the temples up to about 53
  // in the middle, like the top of the head. The row above alternates between 62 and 53, so that
  // the outline looks uneven.
  curly: (c, l) => [
    '',
    times(8, (n) => circle(69 + n * 8.9, 70 - Math.sin((n / 7) * Math.PI) * 17, 13, c)) +
      times(6, (n) => circle(76 + n * 9.6, 62 - (n % 2) * 9, 10, c)) +
      times(4, (n) => circle(80 + n * 13, 54 - (n % 2) * 6, 3, l, 'opacity=".5"')),
  ],
  curtain: (c, l) => [
    path('M64 90C58 44 142 44 136 90L132 106H68Z', c),
    path('M66 100C52 36 148 36 134 100Q134 82 101 62Q66 82 66 100Z', c) +
      line('M82 66Q88 58 96 56M106 56Q114 58 119 66', l, 3, 'opacity=".5"'),
  ],
  fringe: (c, l) => [
    path('M65 90C58 46 142 46 135 90L131 102H69Z', c),
    path('M67 94C56 38 144 36 133 94Q130 84 126 80L112 84L104 76L94 85L84 78L74 84Q70 86 67 92Z', c) +
      line('M84 62Q98 55 114 60', l, 4, 'opacity=".4"'),
  ],
  knot: (c, l) => [
    circle(106, 50, 14, c),
    path('M68 88C60 52 140 50 132 88Q128 72 100 66Q72 72 68 88Z', c) +
      line('M100 44Q106 40 112 45', l, 3, 'opacity=".5"'),
  ],
};

/** The part of a top that only films show. */
const sleeves = 'Q174 280 176 350H24Q26 280';

/**
 * `sleeves` ends in the middle of a curve, with a control point but no end point. Each top adds
 * the end itself, and it must be the point where its path began: `30 212`, or `26 212` for the
 * wider hoodie. Another start without the same end would leave a slanted edge.
 */
const tops = {
  round: (c) => path(`M30 212Q32 160 78 150Q100 166 122 150Q168 160 170 212${sleeves} 30 212Z`, c),
  hoodie: (c, l) =>
    path(`M26 212Q30 158 76 148H124Q170 158 174 212${sleeves} 26 212Z`, c) +
    path('M68 152Q100 190 132 152Q128 140 118 140Q100 158 82 140Q72 140 68 152Z', l, 'opacity=".55"') +
    line('M90 170V192M110 170V192', '#fffaf0', 3),
  collar: (c) =>
    path(`M30 212Q32 160 78 150H122Q168 160 170 212${sleeves} 30 212Z`, c) +
    path('M80 144L100 172L82 182L66 154ZM120 144L100 172L118 182L134 154Z', '#fffaf0'),
  high: (c, l) =>
    path(`M30 212Q32 164 80 152H120Q168 164 170 212${sleeves} 30 212Z`, c) +
    rect(81, 132, 38, 26, c, 'rx="9"') +
    line('M84 142Q100 149 116 142', l, 3, 'opacity=".5"'),
  // The pale shape comes first and fills the opening at the neck; the garment and its crossing
  // edges are drawn over it.
  wrap: (c, l) =>
    path('M78 148L100 186L122 148Q100 164 78 148Z', '#fffaf0') +
    path(`M30 212Q32 160 78 150L100 184L122 150Q168 160 170 212${sleeves} 30 212Z`, c) +
    line('M78 150L112 206M122 150L88 206', l, 6),
  // The colours change places here: the garment takes the second colour, and the scarf the main
  // one.
  scarf: (c, l) =>
    path(`M30 212Q32 164 80 152H120Q168 164 170 212${sleeves} 30 212Z`, l) +
    path('M70 140Q100 160 130 140Q140 156 126 166Q100 176 74 166Q60 156 70 140Z', c) +
    path('M112 162L134 206H112L100 168Z', c) +
    line('M118 188L130 184', '#fffaf0', 4, 'opacity=".7"'),
};

/**
 * `height` flattens the eye about y = 98 and moves the highlight with it: at 0.5 the eye reaches
 * 2.4 up and down instead of 4.8, and the highlight sits 0.8 above the middle instead of 1.6.
 */
const openEye = (x, height = 1) =>
  ellipse(x, 98, 3.6, 4.8 * height, '#33222e') + circle(x + 1.2, 98 - 1.6 * height, 1.3 * height, '#fff');
const blinking = (x) => line(`M${x - 5} 98Q${x} 101 ${x + 5} 98`, '#33222e', 2.4);
const laughing = (x) => line(`M${x - 6} 99Q${x} 92 ${x + 6} 99`, '#33222e', 3);
const winking = (x) => line(`M${x - 6} 99Q${x} 93 ${x + 6} 99`, '#33222e', 3);
/**
 * `side` is -1 for the left eye and 1 for the right, so the lash points away from the nose: from
 * 79 to 76 on the left, from 121 to 124 on the right.
 */
const lowered = (x) => {
  const side = Math.sign(x - 100);
  return (
    line(`M${x - 6} 96Q${x} 102 ${x + 6} 96`, '#33222e', 3) +
    line(`M${x + side * 7} 95L${x + side * 10} 93`, '#33222e', 2)
  );
};
/** How each eye looks on pictures. */
const eyes = [
  [openEye, openEye],
  [openEye, openEye],
  [laughing, laughing],
  [lowered, lowered],
  [openEye, winking],
];

/** `smile` also opens and closes the eyes that are closed on pictures. */
function drawEye(look, x, smile, lids) {
  // Eyes that are open on pictures follow `lids` alone. The others open as the smile fades: a
  // smile of 1 gives -0.72 and leaves them closed, 0.8 gives 0.48, and below about 0.71 only
  // `lids` limits them.
  const height = look === openEye ? lids : Math.min(lids, 6 * (0.88 - smile));
  // An eye this flat is replaced by a line. An open eye gets the blinking line, while a laughing,
  // lowered or winking one returns to its own, also when it blinks without a smile.
  if (height > 0.2) return openEye(x, height);
  return look === openEye ? blinking(x) : look(x);
}

/**
 * Drawn as at a full smile and around (100, 114), the point about which `smiling` scales. At a
 * smile of 0 a mouth is 0.88 as wide and 0.6 as high, so one drawn elsewhere would drift as it
 * changes.
 */
const mouths = [
  () => line('M93 115Q100 122 107 115', '#b5494a', 3),
  () =>
    path('M91 113Q100 117 109 113Q107 125 100 125Q93 125 91 113Z', '#b5404a') +
    path('M93 114.5Q100 117 107 114.5Q106 118 100 118Q94 118 93 114.5Z', '#fff'),
  () => line('M95 117Q101 119 106 115', '#b5494a', 3),
];

/**
 * `shift` is the turn of the head. The cheeks move inside the outline of the face, which clips
 * them, so they cannot spill onto the hair.
 */
const blush = (shift) =>
  ellipse(79 + shift, 110, 7, 4.5, '#f2786a', 'opacity=".38"') +
  ellipse(121 + shift, 110, 7, 4.5, '#f2786a', 'opacity=".38"');

/** A mouth, narrower and more closed the less it smiles. */
const smiling = (smile, mouth) =>
  group(
    `transform="translate(100 114) scale(${0.88 + 0.12 * smile} ${0.6 + 0.4 * smile}) translate(-100 -114)"`,
    mouth,
  );

/** How near to the viewer things are worn, if not on the hair. */
const nearness = { glasses: 1.5, earrings: -0.3, headphones: -0.2 };

/**
 * Each entry receives a colour from `clothes` and the colour of the hair, and many ignore both. An
 * entry appears only if its name is in a `worn` list in `person`, and each name there needs an
 * entry here, which is why `none` exists. Without a value in `nearness` it moves with the front
 * hair.
 */
const extras = {
  none: () => '',
  // The lenses are centred on the eyes at 86 and 114. With a radius of 11 they leave the gap from
  // 97 to 103 that the bridge spans.
  glasses: () =>
    [86, 114]
      .map(
        (x) =>
          `<circle cx="${x}" cy="98" r="11" fill="#fff" fill-opacity=".16" stroke="#3a2a3a" stroke-width="2.6"/>`,
      )
      .join('') + line('M97 97Q100 94 103 97M75 96L68 93M125 96L132 93', '#3a2a3a', 2.4),
  headphones: (c) =>
    `<path d="M62 96C56 30 144 30 138 96" fill="none" stroke="#fffaf0" stroke-width="7"/>` +
    rect(54, 84, 17, 30, c, 'rx="8"') +
    rect(129, 84, 17, 30, c, 'rx="8"'),
  beret: (c) =>
    path('M60 70Q54 36 102 32Q152 32 144 62Q140 72 122 66Q92 62 60 70Z', c) + line('M106 34L110 25', c, 5),
  straw: () =>
    ellipse(100, 66, 66, 13, '#e8c583') +
    path('M66 64Q66 30 100 30Q134 30 134 64Q100 74 66 64Z', '#f3d79c') +
    path('M66 56Q100 68 134 56V64Q100 74 66 64Z', '#d8574a'),
  cap: (c) =>
    path('M66 74C60 34 140 34 134 74Q100 64 66 74Z', c) +
    path('M92 69Q130 62 154 78Q130 82 98 76Z', c) +
    circle(100, 42, 4, '#fffaf0'),
  knit: (c) =>
    path('M64 78C56 26 144 26 136 78Z', c) +
    rect(61, 66, 78, 16, '#fffaf0', 'rx="8"') +
    circle(100, 30, 10, '#fffaf0') +
    times(6, (n) => line(`M${72 + n * 11} 69v10`, '#d9cfc0', 2.5)),
  // The petals are drawn around the origin, 72 degrees apart so that five close the circle, and
  // the whole flower is then moved to (130, 66).
  flower: () =>
    at(
      130,
      66,
      1,
      times(5, (n) => ellipse(0, -8, 5.5, 8, '#fffaf0', `transform="rotate(${n * 72})"`)),
      circle(0, 0, 4.5, '#ffb84d'),
    ),
  earrings: () =>
    [68, 132]
      .map(
        (x) =>
          circle(x, 110, 3.6, '#ffd36b') + line(`M${x} 112v7`, '#ffd36b', 2) + circle(x, 121, 3, '#ffd36b'),
      )
      .join(''),
  // Brings its own mouth line, since `person` leaves out the usual mouth for a beard. It is drawn
  // directly after the face, so the blush and the nose lie above it.
  beard: (_, hair) =>
    path(
      'M70 100Q72 136 100 137Q128 136 130 100Q126 112 114 110Q100 106 86 110Q74 112 70 100Z',
      hair,
      'opacity=".92"',
    ) + line('M93 118Q100 123 107 118', '#fbd0b0', 3.5),
};

/**
 * A motif may draw further numbers, as the blurred lights do for each of their 13 circles. The
 * rest ignore the generator they are given.
 */
const motifs = [
  (random) =>
    circle(random.between(60, 140), random.between(50, 90), random.between(46, 66), '#fff', 'opacity=".26"'),
  () =>
    circle(146, 46, 20, '#fff6da', 'opacity=".9"') +
    path('M0 170Q50 118 100 156T200 138V200H0Z', '#fff', 'opacity=".2"'),
  () => stars(200, 130, 34, 6) + circle(48, 44, 14, '#fff3d6', 'opacity=".95"'),
  () => times(5, (n) => line(`M-10 ${36 + n * 34}q26 -16 52 0t52 0t52 0t60 0`, '#fff', 5, 'opacity=".22"')),
  () =>
    times(9, (n) =>
      path(
        'M0 0Q-13 -24 0 -52Q13 -24 0 0Z',
        '#fff',
        `opacity=".28" transform="translate(${n % 2 ? 178 : 22} ${20 + n * 21}) rotate(${n % 2 ? -50 : 50})"`,
      ),
    ),
  (random) =>
    blur(
      3,
      times(13, () =>
        circle(
          random.between(0, 200),
          random.between(0, 190),
          random.between(4, 15),
          '#fff2c4',
          'opacity=".4"',
        ),
      ),
    ),
  () => rect(30, 22, 140, 150, '#fff', 'rx="70" opacity=".24"'),
];

function backdrop(random) {
  const colors = random.oneOf(backs);
  // The palette is drawn before the motif, so a change to the motifs leaves the colours of
  // existing backdrops as they are.
  return linear(colors, (fill) => rect(0, 0, 200, 200, fill), [0, 0, 0.35, 1]) + random.oneOf(motifs)(random);
}

/** A person's portrait in a square of 200. */
export function portrait(gender, number) {
  // Backdrop and person have generators of their own, so a motif that draws more numbers does not
  // alter the face.
  return backdrop(randomOf(number * 31 + 8)) + near(person(gender, number));
}

/**
 * A person from the chest up, 200 high, in films down to the waist. The same number always gives the same face. For
 * films, `breath`, `smile` and `lids` go from 0 to 1, `turn` from -1 to 1, and `tilt` is in degrees.
 */
export function person(gender, number, { breath = 0, smile = 1, lids = 1, turn = 0, tilt = 0 } = {}) {
  // The gender shifts the seed: number 3 gives 296 for a woman and 362 for a man, so the two are
  // not dressed alike. Any value other than `female` takes the second way.
  const random = randomOf(number * 97 + (gender === 'female' ? 5 : 71));
  for (let skipped = 0; skipped < 3; skipped++) random.next(); // neighbouring seeds start with similar numbers
  const styles = Object.values(gender === 'female' ? longHair : shortHair);
  // The first draws, in this order; the top, the eyes, the mouth and the colour of the extra
  // follow while the layers below are built. None of them may depend on the options for films, or
  // a person would change from one frame to the next.
  const [skin, hair, top, second] = [
    random.oneOf(skins),
    random.oneOf(hairs),
    random.oneOf(clothes),
    random.oneOf(clothes),
  ];
  // The style follows from the number itself, so neighbours differ: long styles repeat after 8
  // numbers, short ones after 7.
  const [back, front] = styles[number % styles.length](hair, '#ffe0c0');
  const worn =
    gender === 'female'
      ? [
          'none',
          'earrings',
          'flower',
          'none',
          'glasses',
          'beret',
          'earrings',
          'none',
          'headphones',
          'straw',
          'knit',
        ]
      : [
          'none',
          'glasses',
          'none',
          'cap',
          'headphones',
          'none',
          'beard',
          'glasses',
          'none',
          'knit',
          'none',
          'straw',
        ];
  // A step of 5 reaches every entry because it shares no factor with the lengths 11 and 12. Women
  // with the numbers 1, 2 and 3 get the entries 5, 10 and 4: beret, knit and glasses. With a
  // length divisible by 5, most entries would never be worn. Names that occur several times, above
  // all `none`, are more frequent.
  const extra = worn[(number * 5) % worn.length];
  /** A part of the head. What is nearer to the viewer moves further when the head turns. */
  const onHead = (nearness, ...parts) =>
    group(`transform="translate(${turn * nearness} ${-1.4 * breath}) rotate(${tilt} 100 140)"`, ...parts);
  // Later layers cover earlier ones, from the back hair to the extra. At `turn` 1 the back hair
  // moves 0.6 to the left and eyes and mouth 1.6 to the right, which gives the head depth. The
  // body does not turn or tilt. A full breath stretches it by 0.007 and lifts it by 2.45: the hem
  // at y = 350 stays in place, and the shoulders at 150 rise by 1.4, exactly as far as the head,
  // so the neck does not come apart. These numbers must change together.
  return [
    onHead(-0.6, back),
    group(
      `transform="translate(0 ${-2.45 * breath}) scale(1 ${1 + 0.007 * breath})"`,
      path('M84 120H116V150Q100 172 84 150Z', skin),
      path('M84 132Q100 146 116 132V138Q100 154 84 140Z', '#a8583f', 'opacity=".25"'),
      random.oneOf(Object.values(tops))(top, second === top ? '#fffaf0' : second),
      line('M54 214Q47 270 50 350M146 214Q153 270 150 350', '#1a1020', 2.5, 'opacity=".16"'),
    ),
    onHead(-0.3, ellipse(68, 99, 6, 9, skin), ellipse(132, 99, 6, 9, skin)),
    onHead(0, path('M69 90C66 56 134 56 131 90Z', hair), path(face, skin)),
    extra === 'beard' ? onHead(1.6, extras.beard(top, hair)) : '',
    onHead(0, clip(path(face), blush(turn))),
    onHead(
      1.6,
      random
        .oneOf(eyes)
        .map((look, side) => drawEye(look, side ? 114 : 86, smile, lids))
        .join(''),
      line('M79 87Q86 83 92 86M108 86Q114 83 121 87', hair, gender === 'female' ? 2.4 : 3.6, 'opacity=".85"'),
      line('M99 103Q102 107 98 108', '#c9805f', 2, 'opacity=".7"'),
      extra === 'beard' ? '' : smiling(smile, random.oneOf(mouths)()),
    ),
    onHead(0.4, front),
    extra === 'beard' ? '' : onHead(nearness[extra] ?? 0.4, extras[extra](random.oneOf(clothes), hair)),
  ].join('');
}

/** Enlarges the face, so that people can be distinguished in a small circle. */
const near = (...parts) => at(-22, -22, 1.22, ...parts);

/**
 * Gives the pets the same enlargement as the portraits. It keeps the centre in place, as 100 *
 * 1.22 - 22 = 100, and moves the lower edge of a body from 212 to about 237, beyond the picture,
 * so that no gap shows below.
 */
const backed = (colors, ...parts) =>
  linear(colors, (fill) => rect(0, 0, 200, 200, fill), [0, 0, 0.35, 1]) +
  circle(100, 96, 76, '#fff', 'opacity=".22"') +
  near(...parts);
const cheeks =
  ellipse(72, 114, 8, 5, '#f58f72', 'opacity=".55"') + ellipse(128, 114, 8, 5, '#f58f72', 'opacity=".55"');
/**
 * The highlight lies to the upper right in both eyes, as in people's eyes, and is not mirrored.
 */
const shine = (x, y) => ellipse(x, y, 5.5, 7, '#2a1c24') + circle(x + 2, y - 2.5, 2, '#fff');

/** The pets that some people show in place of themselves. */
export const pets = {
  // Body, head and face are painted in this order. The collar comes near the end because it hides
  // where the head, which ends at y = 144, meets the body, which begins at 148.
  cat: () =>
    backed(
      ['#ffe0b8', '#f7a07a', '#b9607a'],
      path('M34 212Q40 150 100 148Q160 150 166 212Z', '#f5a656'),
      path('M52 96L48 36L84 60H116L152 36L148 96Q150 144 100 144Q50 144 52 96Z', '#f5a656'),
      path('M56 50L60 76L78 64ZM144 50L140 76L122 64Z', '#f7c1a6'),
      line('M100 58V78M86 60V74M114 60V74', '#c9702b', 6),
      ellipse(100, 120, 26, 17, '#fdeed6'),
      shine(78, 98),
      shine(122, 98),
      path('M94 110H106L100 116Z', '#d9685f'),
      line('M100 116Q98 124 91 123M100 116Q102 124 109 123', '#7a3f36', 2.4),
      line('M60 114L36 110M60 120L38 124M140 114L164 110M140 120L162 124', '#fff6e6', 2),
      cheeks,
      rect(66, 146, 68, 11, '#3fa7a0', 'rx="5"'),
      circle(100, 160, 8, '#ffd36b'),
    ),
  // The pale muzzle reaches up between the eyes, so it has to come after the head and before eyes,
  // nose and mouth.
  dog: () =>
    backed(
      ['#bfe8d8', '#5fae9f', '#2f6f7f'],
      path('M34 212Q40 152 100 150Q160 152 166 212Z', '#e8a45a'),
      path('M72 212Q76 164 100 162Q124 164 128 212Z', '#fff4e2'),
      path('M54 92L52 38Q72 40 84 58H116Q128 40 148 38L146 92Q150 146 100 146Q50 146 54 92Z', '#e8a45a'),
      path('M60 48L62 74L76 62ZM140 48L138 74L124 62Z', '#b9743a'),
      path('M60 104Q66 92 84 100Q100 70 116 100Q134 92 140 104Q146 144 100 144Q54 144 60 104Z', '#fff4e2'),
      ellipse(80, 84, 7, 4, '#fff4e2'),
      ellipse(120, 84, 7, 4, '#fff4e2'),
      shine(80, 99),
      shine(120, 99),
      ellipse(100, 112, 9, 6.5, '#2a1c24'),
      line('M100 118Q99 128 88 126M100 118Q101 128 112 126', '#2a1c24', 2.8),
      path('M93 128Q100 132 107 128Q106 142 100 142Q94 142 93 128Z', '#f0707a'),
      cheeks,
      rect(66, 148, 68, 11, '#d8493a', 'rx="5"'),
    ),
  // `side` mirrors the ears, which stand at x = 75 and 125 and lean outwards by 10 degrees. The
  // inner ear turns about the same point as the outer one and so stays in its middle. The head
  // follows and covers the roots.
  rabbit: () =>
    backed(
      ['#ffdfe8', '#f5a0bd', '#a86ab8'],
      path('M40 212Q44 154 100 152Q156 154 160 212Z', '#fffaf4'),
      ...[-1, 1].map(
        (side) =>
          ellipse(
            100 + side * 25,
            40,
            14,
            40,
            '#fffaf4',
            `transform="rotate(${side * 10} ${100 + side * 25} 70)"`,
          ) +
          ellipse(
            100 + side * 25,
            42,
            7,
            29,
            '#f9c3cf',
            `transform="rotate(${side * 10} ${100 + side * 25} 70)"`,
          ),
      ),
      ellipse(100, 106, 50, 43, '#fffaf4'),
      shine(80, 102),
      shine(120, 102),
      path('M95 112H105L100 117Z', '#e8738a'),
      line('M100 117Q98 125 91 123M100 117Q102 125 109 123', '#a8585f', 2.4),
      cheeks,
      path('M100 158L74 146V172ZM100 158L126 146V172Z', '#5b6ee0'),
      circle(100, 158, 7, '#8fa0ff'),
    ),
  // `shine` would vanish on the dark patches, so these eyes have a white ground with a smaller
  // pupil. The bamboo is drawn last, to stand in front of the body.
  panda: () =>
    backed(
      ['#d9f0c0', '#8cc48a', '#3f7f7a'],
      path('M34 212Q38 152 100 150Q162 152 166 212Z', '#2c2833'),
      circle(58, 58, 19, '#2c2833'),
      circle(142, 58, 19, '#2c2833'),
      ellipse(100, 100, 56, 50, '#fffaf4'),
      ellipse(76, 98, 15, 18, '#2c2833', 'transform="rotate(24 76 98)"'),
      ellipse(124, 98, 15, 18, '#2c2833', 'transform="rotate(-24 124 98)"'),
      ...[78, 122].map((x) => circle(x, 97, 6, '#fff') + circle(x + 1, 97, 4, '#17131c')),
      ellipse(100, 112, 8, 5.5, '#2c2833'),
      line('M100 117Q98 127 90 124M100 117Q102 127 110 124', '#2c2833', 2.6),
      cheeks,
      line('M132 208L158 132', '#6fae52', 7),
      path('M150 152Q166 140 178 146Q168 160 150 152ZM158 132Q150 116 158 106Q168 118 158 132Z', '#8fce74'),
    ),
};

/** The picture of people who have not chosen one yet. */
export const newcomer = () =>
  linear(['#1d1b4b', '#5a3a86', '#c9607a'], (fill) => rect(0, 0, 200, 200, fill)) +
  stars(200, 120, 26, 4) +
  glow(100, 104, 110, '#ffb45e', 0.7) +
  at(100, 44, 1.15, lantern());
