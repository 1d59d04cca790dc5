import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

const SECONDS = 8;

/** Counts down to opening a room that the person keeps watching in the feed. */
export class AutoOpen {
  private readonly scope = new Scope();
  private readonly secondsLeftHolder = this.scope.own(new ValueHolder(SECONDS));
  private stopTicking = () => {};

  readonly secondsLeft: ReadonlySignal<number> = this.secondsLeftHolder;

  constructor(
    /** The countdown runs only while the video plays. */
    private readonly playing: () => boolean,
    private readonly open: () => void,
  ) {}

  /** Restarts the countdown, or stops it until the room is alone in sight again. */
  run(alone: boolean): void {
    this.scope.drop(this.stopTicking);
    this.secondsLeftHolder.value = SECONDS;
    if (alone) this.stopTicking = this.scope.every(1000, () => this.tick());
  }

  release(): void {
    this.scope.release();
  }

  private tick(): void {
    if (!this.playing()) return;
    const left = this.secondsLeftHolder.peek() - 1;
    if (left > 0) {
      this.secondsLeftHolder.value = left;
      return;
    }
    this.run(false);
    this.open();
  }
}
