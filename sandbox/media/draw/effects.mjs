/*
 * Describes animations as functions of a time from 0 to 1 and packs some of them for players. A
 * movie is a list of sprites, each a picture name and a function that gives its place. The caller
 * finds the drawings through `pictureOf`, renders each to a PNG and hands them to `packMovie`,
 * which samples the places frame by frame. The transparent films take another path: their
 * functions return the whole SVG of a moment, which the caller renders for each frame. Random
 * values come from seeds and are drawn when the module loads, not per frame.
 */
import { deflateSync } from 'node:zlib';
import protobuf from 'protobufjs';
import { gifts } from './gifts.mjs';
import {
  at,
  blur,
  circle,
  ellipse,
  glow,
  group,
  lantern,
  line,
  linear,
  path,
  radial,
  randomOf,
  rect,
  round,
  stars,
  TURN,
  times,
} from './kit.mjs';

/* The animations that play over the screen when somebody gives a gift. */

export const STAGE = { width: 750, height: 1334 };
/**
 * Sets how densely `packMovie` samples the places. The transparent films get their rate from the
 * caller.
 */
const FRAMES_A_SECOND = 30;

/**
 * Players read the fields by number, so numbers and types must stay as they are. The names matter
 * only to `packMovie`, which has to use the same ones.
 */
const { Movie } = protobuf.parse(`
  syntax = "proto3";
  message Movie { string version = 1; Params params = 2; map<string, bytes> images = 3; repeated Sprite sprites = 4; }
  message Params { float width = 1; float height = 2; int32 rate = 3; int32 frames = 4; }
  message Sprite { string image = 1; repeated Frame frames = 2; }
  message Frame { float alpha = 1; Box box = 2; Matrix transform = 3; }
  message Box { float x = 1; float y = 2; float width = 3; float height = 4; }
  message Matrix { float a = 1; float b = 2; float c = 3; float d = 4; float tx = 5; float ty = 6; }
`).root;

/** The sprites of the movies, in a square of 200. */
export const pieces = {
  // `packMovie` takes 200 by 200 as the size of each sprite and 100, 100 as its middle, so a new
  // piece must keep to that square.
  spark: () =>
    glow(100, 100, 96, '#ffd98c', 1) +
    path('M100 30Q106 94 170 100Q106 106 100 170Q94 106 30 100Q94 94 100 30Z', '#fffaf0'),
  ember: () => glow(100, 100, 98, '#ff8f6b', 1) + circle(100, 100, 26, '#fff0c8'),
  frost: () => glow(100, 100, 98, '#8fd0ff', 1) + circle(100, 100, 26, '#f4fbff'),
  flash: () => glow(100, 100, 98, '#fff1c4', 1),
  petal: () => path('M100 20Q160 70 100 180Q40 70 100 20Z', '#ff8fb0', 'opacity=".9"'),
  /** Stretched to a plate much wider than high. */
  plate: () =>
    linear(
      ['#ffe39a', '#d9963a'],
      (fill) => `<rect width="200" height="200" rx="13" ry="56" fill="${fill}"/>`,
    ) +
    linear(
      ['#8a2f6a', '#3a1c5a'],
      (fill) => `<rect x="1.5" y="7" width="197" height="186" rx="12" ry="50" fill="${fill}"/>`,
    ),
  // The fog_spirit movie stretches this square over its stage of 428 by 760: 200 times 3.8 is 760
  // high, and times 0.57 it is 433 wide. The glow sits at 97 so that it lands near row 369, behind
  // the face.
  fogNight: () =>
    linear(['#120d2e', '#3b2a72', '#1a1238'], (fill) => rect(0, 0, 200, 200, fill)) +
    glow(100, 97, 90, '#9b86ff', 0.5),
  cloud: () => blur(10, ellipse(100, 100, 72, 24, '#d0c7ff', 'opacity="0.4"')),
  fogFace: () => fogFace(),
};

/**
 * Starts fast and slows down: 0.5 gives 0.875. Expects 0 to 1, which callers ensure with
 * `between`.
 */
const ease = (t) => 1 - (1 - t) ** 3;
/**
 * The progress of `t` from `from` to `to`, held at 0 before and at 1 after: `between(0.1, 0, 0.4)`
 * is 0.25. The two limits must differ, or it divides by zero.
 */
const between = (t, from, to) => Math.min(Math.max((t - from) / (to - from), 0), 1);
/** Fades in at the start and out at the end. */
const fade = (t, edge = 0.12) => Math.min(between(t, 0, edge), 1 - between(t, 1 - edge, 1));

/**
 * The items share one random source in turn, so an extra draw in `make` changes all items after
 * it.
 */
const many = (count, seed, make) => {
  const random = randomOf(seed);
  return Array.from({ length: count }, (_, number) => make(random, number));
};

/** A burst of sparks that slow down and fall. */
const burst = ({ x, y, from, reach, picture, count, seed }) =>
  many(count, seed, (random, number) => {
    // Spreads the sparks evenly around the centre, each with 55 to 100 percent of the reach.
    // Chosen outside the function of time, so a spark keeps its course from frame to frame.
    const [angle, far] = [(number / count) * TURN, reach * random.between(0.55, 1)];
    return [
      picture,
      (t) => {
        // A spark lives for 0.42 of the movie. `from` may be at most 0.58, or the burst is cut off
        // at the end.
        const life = between(t, from, from + 0.42);
        const way = ease(life) * far;
        // The squared term adds a fall of up to 120, slow at first. The size shrinks from 0.42 to
        // 0.168, and the spark is hidden before and after its life.
        return {
          x: x + Math.cos(angle) * way,
          y: y + Math.sin(angle) * way + life ** 2 * 120,
          scale: 0.42 * (1 - life * 0.6),
          alpha: life > 0 && life < 1 ? 1 - life ** 3 : 0,
        };
      },
    ];
  });

/** The movies of gifts: length in seconds, and sprites with their position at each time from 0 to 1. */
export const movies = {
  lantern: [
    4,
    many(11, 5, (random, number) => {
      // The step of 277 scatters the lanterns over 60 to 699 without repeating a place: 60, 337,
      // 614, 251 and so on.
      const [x, size, begin] = [
        60 + ((number * 277) % 640),
        random.between(0.7, 1.7),
        random.between(0, 0.35),
      ];
      return [
        'lantern',
        (t) => {
          // The latest start, 0.35, plus 0.65 makes 1, so each lantern completes its climb. It
          // goes from 1440, below the stage of 1334, to -200, above it.
          const life = between(t, begin, begin + 0.65);
          // Adding `number` puts the lanterns out of step. One value drives both the drift and the
          // tilt, so they lean the way they drift.
          const sway = Math.sin(life * TURN * 1.5 + number);
          return {
            x: x + sway * 26,
            y: 1440 - life * 1640,
            scale: size,
            turn: sway * 0.1,
            alpha: fade(life, 0.1),
          };
        },
      ];
    }),
  ],
  kite: [
    3.5,
    [
      ...many(16, 3, (_random, number) => [
        'petal',
        (t) => ({
          x: ((number * 131) % 750) + Math.sin(t * TURN + number) * 60,
          y: -80 + between(t, (number % 5) * 0.07, 1) * 1400 * (0.7 + (number % 4) * 0.12),
          scale: 0.16 + (number % 3) * 0.05,
          turn: t * TURN * (number % 2 ? 1 : -1) + number,
          alpha: fade(t, 0.15),
        }),
      ]),
      [
        'kite',
        (t) => ({
          x: -140 + ease(between(t, 0, 0.45)) * 515 + between(t, 0.62, 1) ** 2 * 640,
          y:
            900 -
            ease(between(t, 0, 0.45)) * 380 +
            Math.sin(t * TURN * 2) * 30 -
            between(t, 0.62, 1) ** 2 * 500,
          scale: 1.9,
          turn: Math.sin(t * TURN * 2) * 0.14,
          alpha: 1,
        }),
      ],
    ],
  ],
  star: [
    3,
    [
      [
        'star',
        (t) => ({
          x: 375,
          y: -180 + ease(between(t, 0, 0.4)) * 760,
          scale: 1.6 + Math.sin(between(t, 0.4, 0.62) * Math.PI) * 0.5,
          turn: (1 - ease(between(t, 0, 0.4))) * 3,
          alpha: 1 - between(t, 0.84, 1),
        }),
      ],
      ...burst({ x: 375, y: 580, from: 0.38, reach: 420, picture: 'spark', count: 26, seed: 7 }),
    ],
  ],
  boat: [
    4,
    [
      ...many(14, 9, (_random, number) => [
        'frost',
        (t) => ({
          x: 40 + ((number * 197) % 700),
          y: 900 + ((number * 71) % 240),
          scale: 0.14 + 0.1 * Math.sin(t * TURN * 2 + number) ** 2,
          alpha: fade(t) * 0.8,
        }),
      ]),
      [
        'boat',
        (t) => ({
          x: -180 + t * 1110,
          y: 820 + Math.sin(t * TURN * 2.5) * 22,
          scale: 1.9,
          turn: Math.cos(t * TURN * 2.5) * 0.09,
          alpha: 1,
        }),
      ],
    ],
  ],
  firework: [
    4,
    [
      ...[
        [240, 420, 0.06, 'ember', 260],
        [540, 320, 0.2, 'spark', 300],
        [375, 600, 0.34, 'frost', 380],
        [190, 760, 0.46, 'spark', 260],
        [560, 700, 0.54, 'ember', 320],
      ].flatMap(([x, y, from, picture, reach], seed) =>
        burst({ x, y, from, reach, picture, count: 22, seed }),
      ),
      [
        'firework',
        (t) => ({
          x: 375,
          y: 520,
          scale: 2.4 * ease(between(t, 0.34, 0.5)),
          alpha: between(t, 0.34, 0.4) * (1 - between(t, 0.7, 0.92)),
        }),
      ],
    ],
  ],
};

/**
 * The drift is a sine over one whole turn, so the cloud ends where it began and the movie can
 * loop. Fifths of a turn set neighbours apart. The fog_spirit movie lists some clouds before the
 * face and some after it, which puts the face between them.
 */
const fogCloud = (number, y) => [
  'cloud',
  (t) => ({
    x: 40 + ((number * 137) % 380) + Math.sin((t + number / 5) * TURN) * 26,
    y,
    scale: 1.8,
    alpha: 0.8,
  }),
];

/** The application's own movies. */
export const assetMovies = {
  news_lights: [
    3,
    [
      ['plate', () => ({ x: 345, y: 215, scale: 0.86, wide: 3.8, alpha: 1 })],
      ...[70, 620].map((x, side) => [
        'lantern',
        (t) => ({ x, y: 118, scale: 0.62, turn: Math.sin(t * TURN + side * 2) * 0.2, alpha: 1 }),
      ]),
      ...many(12, 8, (_random, number) => [
        'spark',
        (t) => ({
          x: 60 + ((number * 173) % 580),
          y: number % 2 ? 131 : 299,
          scale: 0.16,
          alpha: Math.max(0, Math.sin((t * 2 + number / 12) * TURN)),
        }),
      ]),
    ],
    { width: 690, height: 310 },
  ],
  /** A badge beside a person's name. */
  badge_lantern: [
    2,
    [
      ['lantern', (t) => ({ x: 70, y: 66, scale: 0.6, turn: Math.sin(t * TURN) * 0.25, alpha: 1 })],
      ...[30, 112].map((x, number) => [
        'spark',
        (t) => ({
          x,
          y: 30 + number * 70,
          scale: 0.14,
          alpha: Math.max(0, Math.sin((t + number / 2) * TURN)),
        }),
      ]),
    ],
    { width: 140, height: 130 },
  ],
  /** A skin for profile cards, whose middle is free for the picture. */
  card_lights: [
    4,
    [
      ...[70, 190, 666, 786].map((x, place) => [
        'lantern',
        (t) => ({ x, y: 190, scale: 0.5, turn: Math.sin((t + place / 4) * TURN) * 0.2, alpha: 1 }),
      ]),
      ...many(10, 5, (_random, number) => [
        'spark',
        (t) => ({
          x: 30 + ((number * 187) % 800),
          y: 120 + ((number * 53) % 90),
          scale: 0.14,
          alpha: Math.max(0, Math.sin((t * 2 + number / 10) * TURN)),
        }),
      ]),
    ],
    { width: 856, height: 400 },
  ],
  fog_spirit: [
    4,
    [
      ['fogNight', () => ({ x: 214, y: 380, scale: 3.8, wide: 0.57, alpha: 1 })],
      ...many(6, 3, (_random, number) => fogCloud(number, 170 + number * 84)),
      [
        'fogFace',
        (t) => ({
          x: 214 + Math.sin(t * TURN) * 8,
          y: 370 + Math.sin(t * 2 * TURN) * 12,
          scale: 1.6 + Math.sin(t * 2 * TURN) * 0.04,
          turn: Math.sin(t * TURN) * 0.05,
          alpha: 1,
        }),
      ],
      ...many(5, 4, (_random, number) => fogCloud(number + 3, 560 + number * 44)),
    ],
    { width: 428, height: 760 },
  ],
  /** A flash of light that hits the fog spirit. It begins and ends empty. */
  challenge_hit: [
    1.5,
    [
      [
        'flash',
        (t) => ({
          x: 214,
          y: 370,
          scale: 1.4 + ease(between(t, 0, 0.3)) * 2.6,
          alpha: Math.min(between(t, 0, 0.04), 1 - between(t, 0.08, 0.36)),
        }),
      ],
      ...burst({ x: 214, y: 370, from: 0.03, reach: 210, picture: 'spark', count: 14, seed: 6 }),
      ...burst({ x: 214, y: 370, from: 0.08, reach: 150, picture: 'flash', count: 9, seed: 2 }),
    ],
    { width: 428, height: 760 },
  ],
};

/** Finds the drawing of a sprite: one of `pieces`, or the gift's own picture. */
export const pictureOf = (name) => pieces[name] ?? (() => [gifts[name]()].flat().join(''));

/** Encodes a movie in the players' format. `pictures` holds the encoded sprites by name. */
export function packMovie([seconds, sprites, stage = STAGE], pictures) {
  // 3.5 seconds give 105 frames.
  const frames = Math.round(seconds * FRAMES_A_SECOND);
  const message = {
    version: '2.0.0',
    params: { ...stage, rate: FRAMES_A_SECOND, frames },
    images: pictures,
    sprites: sprites.map(([image, place]) => ({
      image,
      frames: Array.from({ length: frames }, (_, frame) => {
        // Dividing by one less than the count gives the last frame exactly 1, so a movie needs at
        // least two frames.
        const { x, y, scale, wide = 1, turn = 0, alpha } = place(frame / (frames - 1));
        // An empty frame stands for an invisible sprite, as an absent alpha reads as 0. It must
        // stay in the list, because a frame's position is its time.
        if (alpha <= 0.01) return {};
        // `turn` is in radians here. Both values already contain the scale; `wide` stretches only
        // the picture's own horizontal axis, so a plate with 0.86 and 3.8 is scaled 3.27 across
        // and 0.86 down.
        const [cos, sin] = [Math.cos(turn) * scale, Math.sin(turn) * scale];
        // The matrix turns and scales around the picture's corner, so `tx` and `ty` subtract where
        // the middle would land. Point 100, 100 then falls exactly on `x`, `y`. Without a turn, at
        // scale 0.5 and position 375, 580, they are 325 and 530.
        const half = 100; // pictures turn around their middle
        return {
          alpha: round(alpha * 10) / 10,
          box: { width: 200, height: 200 },
          transform: {
            a: cos * wide,
            b: sin * wide,
            c: -sin,
            d: cos,
            tx: x - half * cos * wide + half * sin,
            ty: y - half * sin * wide - half * cos,
          },
        };
      }),
    })),
  };
  // Players expect the encoded message as one zlib stream, without a header of its own.
  return deflateSync(Movie.encode(Movie.create(message)).finish(), { level: 9 });
}

/**
 * The transforms apply from right to left: the middle of the square moves to the origin, is scaled
 * and turned, and then goes to `x`, `y`. `turn` is in degrees, unlike in the movies. A gift's
 * drawing may be a string or a list of strings, and `flat` accepts both.
 */
const gift = (name, x, y, scale, turn = 0) =>
  group(
    `transform="translate(${round(x)} ${round(y)}) rotate(${round(turn)}) scale(${round(scale * 10) / 10}) translate(-100 -100)"`,
    [gifts[name]()].flat().join(''),
  );

/** The transparent films of gifts: length in seconds, and the drawing at each time from 0 to 1. */
export const clearFilms = {
  comet: [
    3,
    (t) => {
      const way = between(t, 0.05, 0.7);
      // Flies from -160, 60 to 920, 1300, past the right edge of the stage. The tail's steps of 44
      // and 50 follow nearly the same slope. Its glows lose 0.045 of opacity each, so more than 16
      // of them would go below zero.
      const [x, y] = [-160 + way * 1080, 60 + way * 1240];
      return (
        group(`opacity="${round(fade(t, 0.2) * 10) / 10}"`, stars(750, 1334, 60, 4, t)) +
        times(14, (n) =>
          glow(x - n * 44, y - n * 50, 90 - n * 5, n % 2 ? '#9fb4ff' : '#ff9ad0', 0.7 - n * 0.045),
        ) +
        gift('comet', x, y, 2.2)
      );
    },
  ],
  whale: [
    4,
    (t) => {
      // Climbs to 1 by half time, stays there until 0.72 and sinks back to 0, so the whale goes
      // from row 1180 to 620 and back.
      const rise = ease(between(t, 0, 0.5)) - between(t, 0.72, 1) ** 2;
      return group(
        `opacity="${round(fade(t, 0.12) * 10) / 10}"`,
        glow(375, 700, 420, '#3a7fe0', 0.6),
        gift('whale', 375 + Math.sin(t * TURN) * 60, 1180 - rise * 560, 2.9, Math.sin(t * TURN) * 9),
        times(18, (n) => {
          // Bubbles rise from 1300 to 100, and the remainder starts them again at the bottom.
          // Eighteenths spread them out: at the start, number 9 is halfway, at 700.
          const y = 1300 - ((t * 1.3 + n / 18) % 1) * 1200;
          return circle(60 + ((n * 173) % 640), y, 7 + (n % 4) * 5, '#bfe8ff', 'opacity=".6"');
        }),
      );
    },
  ],
  galaxy: [
    4,
    (t) =>
      group(
        `opacity="${round(fade(t, 0.14) * 10) / 10}"`,
        glow(375, 620, 520, '#8a5bff', 0.75),
        group(
          `transform="rotate(${round(t * 40)} 375 620)"`,
          at(-125, -47, 1, stars(1000, 1334, 150, 12, t * 2)),
        ),
        gift('galaxy', 375, 620, 1.4 + ease(between(t, 0, 0.5)) * 1.7, -12 + t * 24),
      ),
  ],
};

/**
 * Runs from -10 to 480, past both edges of the stage of 470, so its ends don't show.
 */
const bolt = 'M392 -10L330 190H372L318 480L424 214H378L436 -10Z';
/**
 * The stroke is painted first, so the fill covers its inner half and the letters keep their
 * weight.
 */
const letter = (text, x, color, shift) =>
  `<text x="${round(x + shift)}" y="292" font-family="Rajdhani, Arial, sans-serif" font-weight="900" font-style="italic" font-size="170" text-anchor="middle" fill="#fff" stroke="${color}" stroke-width="12" paint-order="stroke">${text}</text>`;

/** The application's own transparent films, which play over a contest of two hosts. */
export const assetFilms = {
  versus: [
    3.5,
    (t) => {
      // Both letters arrive at 0.16.
      const come = ease(between(t, 0, 0.16));
      // The whole picture fades out over the last 14 percent.
      const go = between(t, 0.86, 1);
      // `away` shrinks from 460 to 0 and moves the two sides in opposite directions. The flash
      // rises from 0.12, peaks at 0.18, just after the letters meet, and is gone at 0.4.
      const [away, flash] = [(1 - come) * 460, between(t, 0.12, 0.18) * (1 - between(t, 0.18, 0.4))];
      return group(
        `opacity="${round((1 - go) * 10) / 10}"`,
        glow(230 - away, 235, 330, '#2b9bff', 0.8),
        glow(490 + away, 235, 330, '#ff4f9a', 0.8),
        path(bolt, '#fff6d0', `opacity="${round(between(t, 0.1, 0.16) * 10) / 10}"`),
        letter('V', 285, '#2b9bff', -away),
        letter('S', 440, '#ff4f9a', away),
        glow(360, 235, 460 * (0.4 + flash), '#fffbe8', flash),
        times(16, (n) => {
          // The reach varies from 150 to 319 by number, so the sparks don't form a plain ring:
          // 150, 217, 284, 181.
          const way = ease(between(t, 0.13, 0.6)) * (150 + ((n * 67) % 170));
          const angle = (n / 16) * TURN;
          // The factor 0.7 flattens the burst to suit the wide stage. Sparks appear from 0.12 to
          // 0.14 and have faded out by 0.6, when they come to rest.
          return circle(
            360 + Math.cos(angle) * way,
            235 + Math.sin(angle) * way * 0.7,
            5,
            n % 2 ? '#ffd98c' : '#bfe0ff',
            `opacity="${round((1 - between(t, 0.2, 0.6)) * between(t, 0.12, 0.14) * 10) / 10}"`,
          );
        }),
      );
    },
    { width: 720, height: 470 },
  ],
};

/**
 * Gives an entry for `assetPictures`: width, height and a drawing that runs only when called. The
 * words are tilted around 181, 142, the centre of the glow, and are inserted as they stand, so
 * they must be valid in markup.
 */
const stamp = (words, from, to) => [
  363,
  285,
  () =>
    glow(181, 142, 180, from, 0.7) +
    linear([from, to], (fill) =>
      path(
        'M181 20L214 62L268 44L276 98L332 112L304 160L334 206L280 216L262 264L210 242L181 276L152 242L100 264L82 216L28 206L58 160L30 112L86 98L94 44L148 62Z',
        fill,
        'stroke="#fff6d0" stroke-width="8" stroke-linejoin="round"',
      ),
    ) +
    `<text x="181" y="176" font-family="Noto Sans CJK SC" font-weight="900" font-size="84" text-anchor="middle" fill="#fff" stroke="#5a1030" stroke-width="10" paint-order="stroke" transform="rotate(-8 181 142)">${words}</text>`,
];

/** The border of the announcement of a large gift. The text stands on its plate. */
const newsBorder = () =>
  glow(345, 210, 330, '#ffb84d', 0.35) +
  linear(['#7d4bd0', '#3a1d78'], (fill) =>
    path(
      'M60 132H630Q670 132 670 172V266Q670 306 630 306H60Q20 306 20 266V172Q20 132 60 132Z',
      fill,
      'stroke="#ffd977" stroke-width="7"',
    ),
  ) +
  path('M345 70L357 99L389 102L365 123L372 154L345 137L318 154L325 123L301 102L333 99Z', '#ffd977') +
  times(2, (side) => at(side ? 600 : 90, 44, 0.95, lantern('#e8442e', '#ffcf70', 60))) +
  path('M120 132Q230 78 300 120M570 132Q460 78 390 120', 'none', 'stroke="#ffd977" stroke-width="6"');

/** The face of the fog opponent: a sulky ball of fog. */
const fogFace = () =>
  radial(
    [
      ['#e9e4ff', 0],
      ['#b9aef2', 0.6],
      ['#7c6cc9', 1],
    ],
    (fill) =>
      path(
        'M100 22C150 22 176 62 174 108C190 112 192 140 172 146C168 172 138 178 124 164C112 182 88 182 76 164C62 178 32 172 28 146C8 140 10 112 26 108C24 62 50 22 100 22Z',
        fill,
      ),
  ) +
  times(2, (side) => {
    // The eyes lie 28 to either side of the middle at 100. The highlights sit to the right in
    // both, as from one light, while the brows are mirrored and slope down toward the nose.
    const x = side ? 128 : 72;
    return (
      ellipse(x, 98, 13, 17, '#2b2154') +
      circle(x + 4, 91, 5, '#fff') +
      line(`M${side ? 114 : 54} ${side ? 78 : 70}L${side ? 146 : 86} ${side ? 70 : 78}`, '#2b2154', 6) +
      ellipse(side ? 148 : 52, 120, 10, 6, '#f79ac0', 'opacity="0.7"')
    );
  }) +
  line('M86 134Q100 122 114 134', '#2b2154', 5);

/**
 * The still counterpart of the fog_spirit movie. The face, 200 wide at scale 1.6 from 54, 210, has
 * its middle at 214, 370, around which it floats in the movie. Later parts cover earlier ones, so
 * the last five clouds veil its lower edge.
 */
const fogSpirit = () =>
  linear(['#120d2e', '#3b2a72', '#1a1238'], (fill) => rect(0, 0, 428, 760, fill)) +
  glow(214, 370, 260, '#9b86ff', 0.5) +
  times(7, (n) =>
    blur(18, ellipse(40 + ((n * 137) % 380), 180 + n * 82, 130, 34, '#c9bfff', 'opacity="0.28"')),
  ) +
  at(54, 210, 1.6, fogFace()) +
  times(5, (n) => blur(14, ellipse((n * 173) % 428, 560 + n * 40, 150, 40, '#d8d0ff', 'opacity="0.4"')));

/** The funny glasses that the loser of a contest wears. */
const funnyGlasses = () =>
  times(2, (side) =>
    circle(side ? 178 : 82, 84, 48, '#8fe0ff', 'opacity="0.55" stroke="#2b1b3d" stroke-width="14"'),
  ) +
  line('M120 76Q130 64 140 76', '#2b1b3d', 13) +
  times(2, (side) => line(side ? 'M146 24Q178 2 214 26' : 'M114 24Q82 2 46 26', '#5a3420', 15)) +
  ellipse(130, 122, 24, 30, '#ff9d8a', 'stroke="#d9705f" stroke-width="4"') +
  path(
    'M130 150C104 134 62 140 40 182C74 190 106 186 130 168C154 186 186 190 220 182C198 140 156 134 130 150Z',
    '#5a3420',
  );

/** The application's own pictures: width, height, drawing. */
export const assetPictures = {
  fog_spirit: [428, 760, fogSpirit],
  fog_face: [200, 200, fogFace],
  call_forfeit: [260, 200, funnyGlasses],
  challenge_won: stamp('灯亮', '#ffb23d', '#ff5a3d'),
  challenge_lost: stamp('雾浓', '#8f9ad8', '#4a4a9c'),
  news_border: [690, 310, newsBorder],
  call_first: stamp('开始', '#ff9a3d', '#ff3d6e'),
  call_second: stamp('惩罚', '#6f7dff', '#8a2fd0'),
};
