import type { ComponentChildren } from 'preact';
import { useRef } from 'preact/hooks';
import { Scope } from '#core/scope.ts';
import { prefersReducedMotion } from '../frame/reduced_motion.ts';
import './scrolling_text.css';
import { useController } from '../hooks/use_controller.ts';

interface Passes {
  /** In pixels per second. */
  readonly speed: number;
  /** The space between the end of the text and its next repetition. */
  readonly gap: number;
  /** Where each pass starts, from the left. At most the right edge. */
  readonly startAt?: number;
  /** How often the text runs through. Endless by default, where a text that fits does not move. */
  readonly passes?: number;
  readonly slowDownMs?: number;
  /** The pause after each pass. */
  readonly pauseMs?: number;
  /** Called after the last pass. */
  readonly onDone?: () => void;
}

export interface ScrollingTextProps extends Passes {
  readonly children: ComponentChildren;
}

/**
 * A line of text that scrolls through its area (a marquee). Give each text its own `key`, so that a new one
 * starts from its beginning.
 */
export function ScrollingText({ children, ...passes }: ScrollingTextProps) {
  const line = useRef<HTMLDivElement>(null);
  useController(() => new TextPasses(() => line.current, passes));
  // A text that comes in from the right edge waits there.
  const waits = passes.startAt === Number.POSITIVE_INFINITY;
  return (
    <div class="scrolling-text" style={{ '--gap': `${passes.gap}px` }}>
      <div ref={line} style={waits ? { transform: 'translateX(100cqw)' } : undefined}>
        <span class="last" aria-hidden="true">
          {children}
        </span>
        {children}
        <span class="next" aria-hidden="true">
          {children}
        </span>
      </div>
    </div>
  );
}

/** Slows down evenly to a stop, which covers half the distance of constant speed. */
const SLOWING = 'cubic-bezier(0.333, 0.667, 0.667, 1)';

class TextPasses {
  private readonly scope = new Scope();
  private movement: Animation | undefined;

  constructor(
    private readonly findLine: () => HTMLElement | null,
    private readonly options: Passes,
  ) {}

  async start(): Promise<void> {
    const { passes = Number.POSITIVE_INFINITY, pauseMs = 0, onDone } = this.options;
    const line = this.findLine();
    const box = line?.parentElement;
    if (!line || !box || (passes === Number.POSITIVE_INFINITY && line.offsetWidth <= box.clientWidth)) return;
    for (let pass = 1; pass <= passes; pass++) {
      const still = prefersReducedMotion();
      line.classList.toggle('moving', !still);
      line.classList.toggle('again', !still && pass > 1);
      this.movement?.cancel();
      const movement = still ? this.leaf(line, box) : this.run(line, box);
      this.movement = movement;
      await new Promise((resolve) => movement.addEventListener('finish', resolve));
      if (pauseMs > 0) await new Promise<void>((resolve) => this.scope.after(pauseMs, resolve));
    }
    onDone?.();
  }

  /** Also leaves `start` waiting for ever, so that `onDone` is not called. */
  release(): void {
    this.movement?.cancel();
    this.scope.release();
  }

  /** Scrolls the text once, to the start of its next repetition. */
  private run(line: HTMLElement, box: HTMLElement): Animation {
    const { gap, startAt = 0, speed, slowDownMs = 0 } = this.options;
    const from = Math.min(startAt, box.clientWidth);
    const way = line.offsetWidth + gap;
    const slow = Math.min(way, (speed * slowDownMs) / 2000);
    const duration = this.msOf(way + slow);
    return line.animate(
      [
        at(from),
        { ...at(from - way + slow), offset: this.msOf(way - slow) / duration, easing: SLOWING },
        at(from - way),
      ],
      { duration, fill: 'forwards' },
    );
  }

  /** For reduced motion: shows one part of the text after another, in the same time. */
  private leaf(line: HTMLElement, box: HTMLElement): Animation {
    const parts = Math.max(2, Math.ceil(line.offsetWidth / Math.max(1, box.clientWidth)));
    return line.animate([at(0), at(Math.min(0, box.clientWidth - line.offsetWidth))], {
      duration: this.msOf(line.offsetWidth + box.clientWidth),
      easing: `steps(${parts}, jump-none)`,
      fill: 'forwards',
    });
  }

  private msOf(pixels: number): number {
    return (pixels / this.options.speed) * 1000;
  }
}

const at = (left: number): Keyframe => ({ transform: `translateX(${left}px)` });
