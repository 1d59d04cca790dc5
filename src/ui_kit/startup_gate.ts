import { Completion } from '#core/completion.ts';

/** Lets work that needs a laid-out application wait for its first frame. */
export class StartupGate {
  private readonly opening = new Completion();
  private completed = false;

  /** Done once the application has drawn its first frame. */
  readonly appReady = this.opening.promise;

  /** Runs `before` and lets everyone through, once. */
  complete(before: () => void): void {
    if (this.completed) return;
    this.completed = true;
    before();
    this.opening.resolve();
  }
}
