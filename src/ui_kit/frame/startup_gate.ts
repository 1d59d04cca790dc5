import { afterFrame } from '#core/after_frame.ts';

/** Two moments of the start-up that later work can wait for. */
export class StartupGate {
  private readonly appReadyCompletion = Promise.withResolvers<void>();
  private readonly settledCompletion = Promise.withResolvers<void>();
  private completed = false;

  /** Resolves once the application has drawn its first frame. */
  readonly appReady = this.appReadyCompletion.promise;

  /**
   * Resolves once the first page shows its main content, and at the latest at the first touch or after a timeout.
   * Work for views that are not visible yet waits for it.
   */
  readonly settled = this.settledCompletion.promise;

  /** Runs `before`, then resolves `appReady`. Only the first call counts. */
  complete(before: () => void): void {
    if (this.completed) return;
    this.completed = true;
    before();
    this.appReadyCompletion.resolve();
  }

  /** Resolves `settled` after the next frame. */
  settle(): void {
    afterFrame(() => this.settledCompletion.resolve());
  }
}
