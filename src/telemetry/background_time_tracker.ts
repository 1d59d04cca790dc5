import { Scope } from '#core/scope.ts';
import type { Lifecycle } from '#platform/platform.ts';
import type { Telemetry } from './telemetry.ts';

/** Reports how long the application was in the background, each time it returns. */
export class BackgroundTimeTracker {
  private readonly scope = new Scope();
  private wasInFront = false;
  private hiddenSince: number | undefined;

  constructor(
    private readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>,
    lifecycle: Lifecycle,
  ) {
    this.scope.own(
      lifecycle.state.subscribe((state) => {
        if (state === 'hidden' && this.wasInFront) this.hiddenSince ??= performance.now();
        if (state !== 'resumed') return;
        this.wasInFront = true;
        this.reportReturn();
      }),
    );
  }

  release(): void {
    this.scope.release();
  }

  private reportReturn(): void {
    if (this.hiddenSince === undefined) return;
    const seconds = Math.floor((performance.now() - this.hiddenSince) / 1000);
    this.hiddenSince = undefined;
    this.telemetry.reportEventIfEnabled('background', { durationMs: seconds * 1000 });
  }
}
