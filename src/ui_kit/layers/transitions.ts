/**
 * How a layer comes and goes: its own way from `away` to its place and, for a page, where the page
 * below it moves to meanwhile. Transforms and opacity only, so that no frame waits for the page's work.
 */
export interface Transition {
  readonly away: Keyframe;
  readonly below?: Keyframe;
  readonly forwardMs: number;
  readonly reverseMs: number;
  readonly curve?: string;
}

/** Starts fast and settles softly, as a thing pushed by a finger does. */
const SETTLING = 'cubic-bezier(0.32, 0.72, 0, 1)';

export const transitions = {
  /** The usual one for pages: in from the right, the covered page gives way a little. */
  push: {
    away: { transform: 'translateX(100%)' },
    below: { transform: 'translateX(-28%)' },
    forwardMs: 420,
    reverseMs: 320,
    curve: SETTLING,
  },
  fade: { away: { opacity: 0 }, forwardMs: 250, reverseMs: 200 },
  /** From a little below its place. */
  rise: { away: { transform: 'translateY(20%)', opacity: 0 }, forwardMs: 200, reverseMs: 100 },
  sheet: { away: { transform: 'translateY(100%)' }, forwardMs: 340, reverseMs: 240, curve: SETTLING },
  dialog: { away: { transform: 'scale(0.94)', opacity: 0 }, forwardMs: 180, reverseMs: 120 },
} satisfies Record<string, Transition>;
