/*
 * Turns lifecycle changes into `background` events. The clock starts at `hidden`, once the
 * application has been in front, and stops at `resumed`, which reports the time and clears it for
 * the next absence.
 */
import { type Age, ageFromNow } from '#core/age.ts';
import { Scope } from '#core/scope.ts';
import type { Lifecycle } from '#platform/platform.ts';
import type { Telemetry } from './telemetry.ts';

/** Reports how long the application was in the background, each time it returns. */
export class BackgroundTimeTracker {
  private readonly scope = new Scope();
  private wasInFront = false;
  private sinceHidden: Age | undefined;

  constructor(
    private readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>,
    lifecycle: Lifecycle,
  ) {
    this.scope.own(
      lifecycle.state.subscribe((state) => {
        // One absence can pass through `hidden` twice, and `??=` keeps the earlier start.
        if (state === 'hidden' && this.wasInFront) this.sinceHidden ??= ageFromNow();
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
    if (!this.sinceHidden) return;
    // Whole seconds only: 2900 ms become 2, reported as 2000.
    const seconds = Math.floor(this.sinceHidden() / 1000);
    this.sinceHidden = undefined;
    this.telemetry.reportEventIfEnabled('background', { durationMs: seconds * 1000 });
  }
}
