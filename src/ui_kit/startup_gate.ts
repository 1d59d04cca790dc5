import { afterFrame } from '#core/after_frame.ts';
import { Completion } from '#core/completion.ts';

/** Lets work that needs a laid-out application wait for its first frame. */
export class StartupGate {
  private readonly opening = new Completion();
  private readonly calm = new Completion();
  private completed = false;

  /** Done once the application has drawn its first frame. */
  readonly appReady = this.opening.promise;

  /**
   * Done once the first page shows what people come for, and at the latest when they do something or have
   * waited for long. What they do not see yet waits for it.
   */
  readonly settled = this.calm.promise;

  /** Runs `before` and lets everyone through, once. */
  complete(before: () => void): void {
    if (this.completed) return;
    this.completed = true;
    before();
    this.opening.resolve();
  }

  /** What waited goes on once the frame is drawn that has come of this. */
  settle(): void {
    afterFrame(() => this.calm.resolve());
  }
}
