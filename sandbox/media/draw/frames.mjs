import { at, circle, lantern, line, linear, path, rect } from './kit.mjs';

/* The parts of a frame around a name, 123 high: a plate with a lantern at its left end. */

const plate = (shape, edge) =>
  linear(['#5a3a9a', '#2c2260'], (fill) => path(shape, fill)) + line(edge, '#f0c36b', 4);

export const frames = {
  lantern_left: [
    92,
    () =>
      plate('M92 26H44Q14 26 14 61.5Q14 97 44 97H92Z', 'M92 26H44Q14 26 14 61.5Q14 97 44 97H92') +
      at(30, 24, 0.62, lantern('#e8442e', '#ffcf70', 60)),
  ],
  lantern_middle: [
    40,
    () =>
      linear(['#5a3a9a', '#2c2260'], (fill) => rect(0, 26, 40, 71, fill)) +
      line('M-4 26H44M-4 97H44', '#f0c36b', 4),
  ],
  lantern_right: [
    70,
    () =>
      plate('M0 26H26Q56 26 56 61.5Q56 97 26 97H0Z', 'M0 26H26Q56 26 56 61.5Q56 97 26 97H0') +
      circle(56, 61.5, 7, '#ffe39a'),
  ],
};
