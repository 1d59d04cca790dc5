import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

const SECONDS = 8;

/** Opens a room that somebody has watched in the feed for a while. */
export class AutoOpen {
  private readonly scope = new Scope();
  private readonly seconds = this.scope.own(new ValueHolder(SECONDS));
  private stopTicking = () => {};

  readonly secondsLeft: ReadonlySignal<number> = this.seconds;

  constructor(
    /** Only the time counts in which there is something to see. */
    private readonly playing: () => boolean,
    private readonly open: () => void,
  ) {}

  /** Begins anew, or waits from the start on until the room is alone in sight again. */
  run(alone: boolean): void {
    this.scope.drop(this.stopTicking);
    this.seconds.value = SECONDS;
    if (alone) this.stopTicking = this.scope.every(1000, () => this.tick());
  }

  release(): void {
    this.scope.release();
  }

  private tick(): void {
    if (!this.playing()) return;
    const left = this.seconds.peek() - 1;
    if (left > 0) {
      this.seconds.value = left;
      return;
    }
    this.run(false);
    this.open();
  }
}
