import { ValueHolder } from '#core/value_holder.ts';

/** Lets work that needs a laid-out application wait for its first frame. */
export class StartupGate {
  private open = () => {};
  private completed = false;

  /** Done once the application has drawn its first frame. */
  readonly appReady = new Promise<void>((resolve) => {
    this.open = resolve;
  });

  /** Set by the first-use notice; its other showings then leave themselves out. */
  readonly noticeAccepted = new ValueHolder(false);

  /** Runs `before` and lets everyone through, once. */
  complete(before: () => void): void {
    if (this.completed) return;
    this.completed = true;
    before();
    this.open();
  }
}
