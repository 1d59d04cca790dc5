import { person } from './avatars.mjs';
import { at, blur, clip, group, linear, rect, TURN } from './kit.mjs';

/** The size of a cover's drawing, and of a film's. */
export const COVER = [900, 1200];
export const FILM = [900, 1600];
export const WIDE_FILM = [1600, 900];

/** Draws out of focus what is behind a host, a little larger, because its edges are soft. */
const behind = (...parts) => at(-36, -48, 1.08, blur(5, ...parts));

/** The picture of a host in lists of rooms. `place` draws what is behind them. */
export const hostCover = (gender, number, place) =>
  behind(place(...COVER, 0.3)) + at(20, 340, 4.3, person(gender, number));

/**
 * The same host as their phone films them, with their head between the header and the chat of the room. `time` runs
 * from 0 to 1, during which the place moves through several `rounds`. Below what the cover shows of the place is its
 * reflection, which the host almost hides.
 */
export function hostFrame(gender, number, place, time, rounds = 1) {
  const [width, height] = FILM;
  const view = place(...COVER, (time * rounds) % 1);
  const shore = 1160;
  const reflection = group(`transform="translate(0 ${shore * 2}) scale(1 -1)"`, view);
  return [
    behind(view, clip(rect(0, shore, width, height - shore, '#000'), reflection)),
    linear(
      [
        ['#0d0b1a', 0, 0],
        ['#0d0b1a', 1, 0.5],
      ],
      (fill) => rect(0, 1000, width, height - 1000, fill),
    ),
    at(-20, 160, 4.7, person(gender, number, poseAt(time, number))),
    // Shade where the chat lies, so that it can be read on bright clothes.
    linear(
      [
        ['#0d0b1a', 0, 0],
        ['#0d0b1a', 0.4, 0.4],
        ['#0d0b1a', 1, 0.5],
      ],
      (fill) => rect(0, 850, width, height - 850, fill),
    ),
  ].join('');
}

/** A host whose phone lies on its side. */
export const wideHostFrame = (gender, number, place, time, rounds = 1) =>
  behind(place(...WIDE_FILM, (time * rounds) % 1)) +
  at(400, 110, 4, person(gender, number, poseAt(time, number)));

/** How a host holds themselves. They breathe twice, and show the face of their cover at the beginning. */
function poseAt(time, number) {
  const wave = (shift) => Math.sin((time + shift + number * 0.37) * TURN);
  const fromSmile = Math.abs(((time + 0.44) % 1) - 0.5);
  const blinks = [0.45, 0.72].map((blink) => Math.abs(time - blink - (number % 5) * 0.02) * 70);
  return {
    breath: (1 - Math.cos(time * 2 * TURN)) / 2,
    smile: soft(1 - fromSmile * 4),
    lids: Math.min(1, ...blinks),
    turn: wave(0),
    tilt: 1.1 * wave(0.2),
  };
}

/** From 0 to 1, slowly at both ends. */
function soft(share) {
  const within = Math.min(1, Math.max(0, share));
  return within * within * (3 - 2 * within);
}
