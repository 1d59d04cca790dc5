/** The building blocks of the drawings. All functions return SVG as text. */

export function randomOf(seed) {
  // Each generator has its own state, so equal seeds give equal sequences. An added or removed
  // call shifts all values after it and changes the drawing.
  let state = seed;
  const next = () => {
    // `| 0` wraps the sum to 32 bits. The step is odd, so the state passes through all 2 ** 32
    // values before it repeats.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // `>>> 0` makes the number unsigned, so the result is from 0 to just below 1.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  return {
    next,
    between: (from, to) => from + next() * (to - from),
    // As `next` stays below 1, the index stays within the list; an empty list gives undefined.
    oneOf: (items) => items[Math.floor(next() * items.length)],
  };
}

/**
 * `make` gets the index from 0; a count of 0 gives an empty string.
 */
export const times = (count, make) => Array.from({ length: count }, (_, at) => make(at)).join('');
/**
 * Keeps one decimal: 32.76 becomes 32.8.
 */
export const round = (number) => Math.round(number * 10) / 10;
export const TURN = Math.PI * 2;

/**
 * Shared by all drawings and never reset, because a reference such as `url(#i5)` must find a
 * single element in the whole page.
 */
let lastId = 0;
const newId = () => `i${++lastId}`;

const stopsOf = (stops) =>
  stops
    .map((stop, at) => {
      // A bare colour becomes a list of one, and missing offsets are spread evenly: three colours
      // get 0, 0.5 and 1. A single stop needs its own offset, as 0 / 0 is not a number.
      const [color, offset = at / (stops.length - 1), opacity = 1] = [stop].flat();
      return `<stop offset="${offset}" stop-color="${color}" stop-opacity="${opacity}"/>`;
    })
    .join('');

/** Defines a gradient and passes its reference to `use`. A stop is a colour or [colour, offset, opacity]. */
export function linear(stops, use, [x1, y1, x2, y2] = [0, 0, 0, 1]) {
  // The direction is in fractions of the painted shape's box, by default from top to bottom.
  const id = newId();
  return `<linearGradient id="${id}" x1="${x1}" y1="${y1}" x2="${x2}" y2="${y2}">${stopsOf(stops)}</linearGradient>${use(`url(#${id})`)}`;
}

export function radial(stops, use, [cx, cy, r] = [0.5, 0.5, 0.5]) {
  const id = newId();
  return `<radialGradient id="${id}" cx="${cx}" cy="${cy}" r="${r}">${stopsOf(stops)}</radialGradient>${use(`url(#${id})`)}`;
}

export const rect = (x, y, width, height, fill, more = '') =>
  `<rect x="${round(x)}" y="${round(y)}" width="${round(width)}" height="${round(height)}" fill="${fill}" ${more}/>`;
export const circle = (cx, cy, r, fill, more = '') =>
  `<circle cx="${round(cx)}" cy="${round(cy)}" r="${round(r)}" fill="${fill}" ${more}/>`;
export const ellipse = (cx, cy, rx, ry, fill, more = '') =>
  `<ellipse cx="${round(cx)}" cy="${round(cy)}" rx="${round(rx)}" ry="${round(ry)}" fill="${fill}" ${more}/>`;
export const path = (d, fill, more = '') => `<path d="${d}" fill="${fill}" ${more}/>`;
export const line = (d, color, width, more = '') =>
  `<path d="${d}" fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" ${more}/>`;
/**
 * The parts must be strings; a list among them would be joined with commas.
 */
export const group = (more, ...parts) => `<g ${more}>${parts.join('')}</g>`;
/**
 * The parts are scaled about their own 0 0 and then moved, so `x` and `y` are not scaled. The
 * scale stays unrounded, as 0.62 would become 0.6.
 */
export const at = (x, y, scale, ...parts) =>
  group(`transform="translate(${round(x)} ${round(y)}) scale(${scale})"`, ...parts);

export function blur(amount, ...parts) {
  // The filter's area is far larger than the parts, because blur beyond it would be cut off.
  const id = newId();
  return `<filter id="${id}" x="-150%" y="-60%" width="400%" height="220%"><feGaussianBlur stdDeviation="${amount}"/></filter>${group(`filter="url(#${id})"`, ...parts)}`;
}

/** Clips the parts to a shape. */
export function clip(shape, ...parts) {
  // Only the outline of the shape counts; its fill has no effect.
  const id = newId();
  return `<clipPath id="${id}">${shape}</clipPath>${group(`clip-path="url(#${id})"`, ...parts)}`;
}

export const sky = (width, height, stops) => linear(stops, (fill) => rect(0, 0, width, height, fill));

/**
 * Falls off fast at first and reaches 0 at the rim, so no edge shows. A strength of 0.7 gives 0.7,
 * 0.315, 0.084 and 0.
 */
export const glow = (x, y, r, color, strength = 1) =>
  radial(
    [
      [color, 0, strength],
      [color, 0.25, strength * 0.45],
      [color, 0.6, strength * 0.12],
      [color, 1, 0],
    ],
    (fill) => circle(x, y, r, fill),
  );

export function stars(width, height, count, seed = 1, time = 0) {
  const random = randomOf(seed);
  return times(count, () => {
    // The powers move stars towards the top and make large ones rare: 0.5 becomes 0.33 of the
    // height, or a size of 0.125.
    const [x, y, size] = [random.between(0, width), random.next() ** 1.6 * height, random.next() ** 3];
    // The speed is a whole number from 1 to 3, so that the twinkling at time 1 joins that at time
    // 0.
    const [speed, phase] = [1 + Math.floor(random.next() * 3), random.next()];
    // Large stars can come close to 1.2, which is cut to 1 below.
    const shine = 0.35 + size * 0.6 + 0.25 * Math.sin((time * speed + phase) * TURN);
    return circle(
      x,
      y,
      0.8 + size * 2.2,
      '#fff6e0',
      `opacity="${round(Math.min(Math.max(shine, 0.08), 1))}"`,
    );
  });
}

export const moon = (x, y, r, color = '#fff3d6') =>
  glow(x, y, r * 6, color, 0.35) +
  circle(x, y, r, color) +
  circle(x - r * 0.3, y - r * 0.2, r * 0.22, '#e9d9b4', 'opacity=".5"') +
  circle(x + r * 0.35, y + r * 0.3, r * 0.14, '#e9d9b4', 'opacity=".5"') +
  circle(x + r * 0.1, y - r * 0.5, r * 0.1, '#e9d9b4', 'opacity=".4"');

/** The outline of hills from the left edge to the right, closed below. `jag` 0 is soft, 1 is rocky. */
export function ridge(width, bottom, base, height, seed, jag = 0.4) {
  const random = randomOf(seed);
  let line = [random.next(), random.next(), random.next(), random.next(), random.next()];
  // Each pass puts a shifted midpoint between neighbours, so 5 points grow to 9, 17, 33, 65, 129
  // and 257. The shifts shrink with each pass: for a `jag` of 0.4 they start at 0.24 and are
  // multiplied by 0.45.
  for (let spread = jag * 0.6; line.length < 150; spread *= 0.35 + jag * 0.25) {
    line = line.flatMap((y, at) => {
      const next = line[at + 1];
      return next === undefined ? [y] : [y, (y + next) / 2 + (random.next() - 0.5) * spread];
    });
  }
  // Averages each point with its neighbours, 8 times for a `jag` of 0.4 and not at all for 1. The
  // end points stand in for their missing neighbour.
  for (let soft = Math.round((1 - jag) * 14); soft > 0; soft--) {
    line = line.map((y, at) => ((line[at - 1] ?? y) + y * 2 + (line[at + 1] ?? y)) / 4);
  }
  const step = width / (line.length - 1);
  const points = line.map((y, at) => `${round(at * step)} ${round(base - y * height)}`);
  return `M0 ${bottom}L${points.join('L')}L${width} ${bottom}Z`;
}

/** Short light strokes on water below a light at `x`. */
export function glitter(x, top, bottom, spread, color, seed, time = 0) {
  const random = randomOf(seed);
  return times(70, () => {
    const depth = random.next();
    // The power gathers strokes near the top, where they are also narrower and thinner, as if
    // farther away.
    const y = top + depth ** 1.3 * (bottom - top);
    const wide = (0.25 + depth) * spread;
    // The sum of two random numbers less 1 favours 0, so the strokes crowd below the light.
    const [dx, length] = [(random.next() + random.next() - 1) * wide, random.between(0.1, 0.5) * wide];
    const shift = Math.sin((time + random.next()) * TURN) * wide * 0.08;
    // A whole speed of 1 or 2 lets the shimmer loop; the opacity stays between 0 and 0.7.
    const shine = 0.35 + 0.35 * Math.sin((time * (1 + Math.floor(random.next() * 2)) + random.next()) * TURN);
    return ellipse(x + dx + shift, y, length, 1 + depth * 3, color, `opacity="${round(shine)}"`);
  });
}

/** A hanging paper lantern; its top is at 0 0 and it is about 100 high. */
export function lantern(color = '#e8442e', light = '#ffcf70', reach = 130) {
  // The ribs share the body's height, so they meet at its ends, y 4 and 80, where the two bars
  // painted later cover them.
  return [
    line('M0 -30V0', '#3a1c1c', 2.5),
    glow(0, 42, reach, light, 0.55),
    radial([light, [color, 0.75], '#a8261c'], (fill) => ellipse(0, 42, 46, 38, fill), [0.5, 0.55, 0.6]),
    ...[14, 30].map(
      (rx) =>
        `<ellipse cx="0" cy="42" rx="${rx}" ry="38" fill="none" stroke="#8f1d16" stroke-opacity=".35" stroke-width="1.5"/>`,
    ),
    rect(-18, 0, 36, 7, '#d9a441', 'rx="2"'),
    rect(-18, 77, 36, 7, '#d9a441', 'rx="2"'),
    line('M-7 86V112M0 86V120M7 86V112', '#d9a441', 2),
  ].join('');
}

/** A pointed conifer that stands at 0 0, 100 high. */
export const fir = (color) =>
  path('M0 -100L14 -66H8L22 -38H13L30 -8H4V0H-4V-8H-30L-13 -38H-22L-8 -66H-14Z', color);

/** A star of four thin points. */
export const sparkle = (x, y, size, color = '#fff6d0') =>
  path(
    'M0 -12Q2 -2 12 0Q2 2 0 12Q-2 2 -12 0Q-2 -2 0 -12Z',
    color,
    `transform="translate(${x} ${y}) scale(${size})"`,
  );
