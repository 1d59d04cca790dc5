import type { Transition } from './transitions.ts';

/** One element that takes part in the coming and going of a layer. */
interface Track {
  readonly element: Element;
  /** While the layer is away, and while it is in its place. */
  readonly away: Keyframe;
  readonly there: Keyframe;
}

type End = 'away' | 'there';

const AT_REST: Keyframe = { transform: 'none', opacity: 1 };
const PULL_MS = 1000;

/** What stands for every movement where the person wants none. */
const STILL: Transition = { away: { opacity: 0 }, forwardMs: 120, reverseMs: 80 };

/**
 * Moves the parts of a layer's element, and the layers below it as its transition says. The browser
 * draws the frames by itself, however busy the page is.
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

  /** True when it has arrived, false when another movement came between. */
  comeIn(): Promise<boolean> {
    return this.glide('there', this.transition.forwardMs);
  }

  leave(): Promise<boolean> {
    return this.glide('away', this.transition.reverseMs);
  }

  /** Follows a finger: 0 in its place, 1 away. */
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
      return false; // cancelled by the next movement
    }
    // What is away stays so until its element is gone; the rest is where it would be anyway.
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
