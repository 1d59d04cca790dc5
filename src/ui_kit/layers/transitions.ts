/**
 * How a layer opens and closes: its own style while closed and, for a page, the style of the covered page. Use only
 * transforms and opacity, which the browser animates without the main thread.
 */
export interface Transition {
  readonly away: Keyframe;
  readonly below?: Keyframe;
  readonly forwardMs: number;
  readonly reverseMs: number;
  readonly curve?: string;
}

/** Starts fast and settles softly. */
const SETTLING = 'cubic-bezier(0.32, 0.72, 0, 1)';

export const transitions = {
  /** The default for pages: slides in from the right while the covered page moves a little to the left. */
  push: {
    away: { transform: 'translateX(100%)' },
    below: { transform: 'translateX(-28%)' },
    forwardMs: 420,
    reverseMs: 320,
    curve: SETTLING,
  },
  fade: { away: { opacity: 0 }, forwardMs: 250, reverseMs: 200 },
  /** Rises a little. */
  rise: { away: { transform: 'translateY(20%)', opacity: 0 }, forwardMs: 200, reverseMs: 100 },
  sheet: { away: { transform: 'translateY(100%)' }, forwardMs: 340, reverseMs: 240, curve: SETTLING },
  dialog: { away: { transform: 'scale(0.94)', opacity: 0 }, forwardMs: 180, reverseMs: 120 },
} satisfies Record<string, Transition>;
