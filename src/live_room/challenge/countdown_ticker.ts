import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ChallengeProgress, ChallengeStart } from '#data/rooms/room_challenge.ts';

const STEPS = 100;

/** The latest hit: its strength and its running number. */
interface ChallengeHit {
  readonly taken: number;
  readonly number: number;
}

/**
 * Counts a challenge down in a hundred steps and tracks the room's progress. It uses the clock, not the number
 * of ticks, so a page that slept shows the right value.
 */
export class CountdownTicker {
  private readonly scope = new Scope();
  private readonly remainingHolder = this.scope.own(new ValueHolder(0));
  private readonly progressHolder: ValueHolder<ChallengeProgress>;
  private readonly hitHolder = this.scope.own(new ValueHolder<ChallengeHit>({ taken: 0, number: 0 }));

  /** Counts from the challenge's total down to zero. */
  readonly remaining: ReadonlySignal<number> = this.remainingHolder;
  readonly progress: ReadonlySignal<ChallengeProgress>;
  readonly hit: ReadonlySignal<ChallengeHit> = this.hitHolder;

  /** Server time in milliseconds since the epoch. */
  readonly endsAt: number;

  constructor(
    readonly challenge: ChallengeStart,
    /** Server time in milliseconds since the epoch. */
    private readonly now: () => number,
  ) {
    this.progress = this.progressHolder = this.scope.own(new ValueHolder(challenge.progress));
    this.endsAt = challenge.startedAt + STEPS * challenge.interval * 1000;
    this.countDown();
    this.scope.every(Math.ceil(challenge.interval * 1000), () => this.countDown());
  }

  applyCountdownProgress(progress: ChallengeProgress): void {
    const taken = this.progressHolder.peek().left - progress.left;
    this.progressHolder.value = progress;
    this.hitHolder.update(({ number }) => ({ taken, number: number + 1 }));
  }

  release(): void {
    this.scope.release();
  }

  private countDown(): void {
    const { interval, startedAt, total } = this.challenge;
    const step = Math.floor((Math.floor(this.now()) - startedAt) / 1000 / interval);
    this.remainingHolder.value = Math.max(0, Math.round(((STEPS - step) * total) / STEPS));
  }
}
