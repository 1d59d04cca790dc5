import { gifts } from './gifts.mjs';
import { at, linear, rect } from './kit.mjs';

const sign = (colors, gift, size = 0.72) => {
  const margin = 100 - size * 100;
  return linear(colors, (fill) => rect(0, 0, 200, 200, fill)) + at(margin, margin, size, ...gifts[gift]());
};

/** The pictures of senders of notices, in a square of 200 that is shown as a circle. */
export const senders = {
  bulletin: () => sign(['#5b3a86', '#2a1a45'], 'lantern', 0.78),
  events: () => sign(['#24407a', '#141d44'], 'firework'),
  help: () => sign(['#2f8f86', '#1b4f5c'], 'umbrella'),
};
