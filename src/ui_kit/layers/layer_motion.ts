import type { Transition } from './transitions.ts';

/** An element that moves when a layer opens or closes, with its style at both ends. */
interface Track {
  readonly element: Element;
  /** The styles while the layer is closed and while it is open. */
  readonly away: Keyframe;
  readonly there: Keyframe;
}

type End = 'away' | 'there';

const AT_REST: Keyframe = { transform: 'none', opacity: 1 };
const PULL_MS = 1000;

/** The transition used with reduced motion. */
const STILL: Transition = { away: { opacity: 0 }, forwardMs: 120, reverseMs: 80 };

/**
 * Animates a layer, and the layers below it, as its transition says. The animations run on the compositor, so
 * they stay smooth while the page is busy.
 */
export class LayerMotion {
  private readonly transition: Transition;
  private tracks: readonly Track[] = [];
  private running: readonly Animation[] = [];
  private pulled = 0;

  constructor(
    private readonly element: HTMLElement,
    transition: Transition,
  ) {
    const still = matchMedia('(prefers-reduced-motion: reduce)').matches;
    this.transition = still ? STILL : transition;
  }

  /** Resolves to true when the layer has arrived, to false when another movement interrupted it. */
  comeIn(): Promise<boolean> {
    return this.glide('there', this.transition.forwardMs);
  }

  leave(): Promise<boolean> {
    return this.glide('away', this.transition.reverseMs);
  }

  /** Follows a finger: 0 is open, 1 is closed. */
  pull(share: number): void {
    if (this.pulled === 0) {
      const timing = { duration: PULL_MS, fill: 'both' } as const;
      this.run(
        this.findTracks().map(({ away, there }) => [there, away]),
        timing,
      );
      for (const animation of this.running) animation.pause();
    }
    this.pulled = Math.min(1, Math.max(Number.EPSILON, share));
    for (const animation of this.running) animation.currentTime = this.pulled * PULL_MS;
  }

  private async glide(end: End, ms: number): Promise<boolean> {
    const interrupted = this.running.length > 0;
    const steps = (interrupted ? this.tracks : this.findTracks()).map((track) => {
      const to = track[end];
      return [interrupted ? presentStyle(track.element, to) : track[end === 'away' ? 'there' : 'away'], to];
    });
    const left = this.pulled === 0 ? 1 : end === 'away' ? 1 - this.pulled : this.pulled;
    this.pulled = 0;
    this.run(steps, {
      duration: ms * Math.max(0.4, left),
      easing: this.transition.curve ?? 'ease-out',
      fill: 'both',
    });
    const running = this.running;
    try {
      await Promise.all(running.map(({ finished }) => finished));
    } catch {
      return false; // interrupted by the next movement
    }
    // A closed layer keeps its end style until its element is removed. All others rest there without an animation.
    for (const [at, animation] of running.entries()) {
      if (end === 'there' || !this.element.contains(this.tracks[at]?.element ?? null)) animation.cancel();
    }
    this.running = [];
    return true;
  }

  private run(steps: readonly (readonly Keyframe[])[], timing: KeyframeAnimationOptions): void {
    const before = this.running;
    this.running = steps.flatMap((frames, at) => this.tracks[at]?.element.animate([...frames], timing) ?? []);
    for (const animation of before) animation.cancel();
  }

  private findTracks(): readonly Track[] {
    const { away, below } = this.transition;
    const [barrier, surface] = this.element.children;
    this.tracks = [
      ...(barrier ? [{ element: barrier, away: { opacity: 0 }, there: { opacity: 1 } }] : []),
      ...(surface ? [{ element: surface, away, there: restOf(away) }] : []),
      ...(below
        ? covered(this.element).map((element) => ({ element, away: restOf(below), there: below }))
        : []),
    ];
    return this.tracks;
  }
}

function restOf(frame: Keyframe): Keyframe {
  return Object.fromEntries(Object.keys(frame).map((key) => [key, AT_REST[key]]));
}

function presentStyle(element: Element, like: Keyframe): Keyframe {
  const style = getComputedStyle(element);
  return Object.fromEntries(Object.keys(like).map((key) => [key, style.getPropertyValue(key)]));
}

/** The page below a layer, with the sheets and dialogs that lie over it. */
function covered(element: Element): Element[] {
  const below = element.previousElementSibling;
  if (!below) return [];
  return below.matches('.layer-page') ? [below] : [below, ...covered(below)];
}
