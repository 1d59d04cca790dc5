import { Completion } from '#core/completion.ts';
import { ValueHolder } from '#core/value_holder.ts';

/** Lets work that needs a laid-out application wait for its first frame. */
export class StartupGate {
  private readonly opening = new Completion();
  private completed = false;

  /** Done once the application has drawn its first frame. */
  readonly appReady = this.opening.promise;

  /** For a notice that is to be accepted once: where this is true it leaves itself out. */
  readonly noticeAccepted = new ValueHolder(false);

  /** Runs `before` and lets everyone through, once. */
  complete(before: () => void): void {
    if (this.completed) return;
    this.completed = true;
    before();
    this.opening.resolve();
  }
}
