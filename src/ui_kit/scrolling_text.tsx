import type { ComponentChildren } from 'preact';
import { useRef } from 'preact/hooks';
import { Scope } from '#core/scope.ts';
import { wantsStillness } from './reduced_motion.ts';
import './scrolling_text.css';
import { useController } from './use_controller.ts';

interface Passes {
  /** Pixels a second. */
  readonly speed: number;
  /** Between the end of the text and its beginning, which follows. */
  readonly gap: number;
  /** How far from the left the text begins each pass; never further than the right edge. */
  readonly startAt?: number;
  /** Without end when not said; a text that fits stays where it is then. */
  readonly passes?: number;
  readonly slowDownMs?: number;
  /** How long it rests after each pass. */
  readonly pauseMs?: number;
  /** After the last pass. */
  readonly onDone?: () => void;
}

export interface ScrollingTextProps extends Passes {
  readonly children: ComponentChildren;
}

/** One line that runs through its place in passes. Another text needs another `key`, to begin anew. */
export function ScrollingText({ children, ...passes }: ScrollingTextProps) {
  const line = useRef<HTMLDivElement>(null);
  useController(() => new TextPasses(() => line.current, passes));
  return (
    <div class="scrolling-text" style={{ '--gap': `${passes.gap}px` }}>
      <div ref={line}>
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

/** Speed falls evenly to nothing: the way is half of what it would be without. */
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
      const still = wantsStillness();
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

  /** What is waited for then never comes. */
  release(): void {
    this.movement?.cancel();
    this.scope.release();
  }

  /** From its beginning to where it begins again. */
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

  /** For whom nothing is to move: one part after the other, in the same time. */
  private leaf(line: HTMLElement, box: HTMLElement): Animation {
    const parts = Math.max(2, Math.ceil(line.offsetWidth / box.clientWidth));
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
