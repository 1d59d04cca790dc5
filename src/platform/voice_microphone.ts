import { Scope } from '#core/scope.ts';

/**
 * Brings back a microphone that is lost during a call, because it was unplugged or may no longer be used. While that
 * fails, every new device and every change of the permission starts another attempt.
 */
export class MicrophoneRecovery {
  private readonly scope = new Scope();
  private lost = false;
  /** Attempts run one after another. */
  private attempts = Promise.resolve();

  constructor(
    private readonly reopen: () => Promise<void>,
    /** Called after each attempt. */
    private readonly onAttempt: (works: boolean) => void,
  ) {
    const { signal } = this.scope;
    const retry = () => this.attempt();
    navigator.mediaDevices.addEventListener('devicechange', retry, { signal });
    navigator.permissions
      .query({ name: 'microphone' })
      .then((permission) => permission.addEventListener('change', retry, { signal }))
      .catch(() => {}); // then only a new device starts another attempt
  }

  /** Call this when the microphone has ended by itself. */
  recover(): void {
    this.lost = true;
    this.attempt();
  }

  release(): void {
    this.scope.release();
  }

  private attempt(): void {
    this.attempts = this.attempts.then(async () => {
      if (!this.lost || this.scope.released) return;
      this.lost = false; // the new microphone can be lost, too
      await this.reopen().catch(() => {
        this.lost = true;
      });
      if (!this.scope.released) this.onAttempt(!this.lost);
    });
  }
}
