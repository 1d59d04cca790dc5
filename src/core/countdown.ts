import { ageFromNow } from './age.ts';
import { Scope } from './scope.ts';
import { type ReadonlySignal, ValueHolder } from './value_holder.ts';

/**
 * Counts down a length of time in whole seconds. It reads the clock instead of counting ticks, so it is right after the
 * page has slept.
 */
export class Countdown {
  private readonly scope = new Scope();
  private readonly age = ageFromNow();
  private readonly seconds: ValueHolder<number>;

  readonly secondsLeft: ReadonlySignal<number>;

  constructor(
    private readonly lengthMs: number,
    private readonly onEnd = () => {},
  ) {
    this.seconds = new ValueHolder(this.left());
    this.secondsLeft = this.seconds;
    this.scheduleNext();
  }

  release(): void {
    this.scope.release();
    this.seconds.release();
  }

  private msLeft(): number {
    return Math.max(0, this.lengthMs - this.age());
  }

  private left(): number {
    return Math.ceil(this.msLeft() / 1000);
  }

  private scheduleNext(): void {
    const ms = this.msLeft();
    this.scope.after(ms % 1000 || Math.min(ms, 1000), () => {
      this.seconds.value = this.left();
      if (this.msLeft() > 0) this.scheduleNext();
      else this.onEnd();
    });
  }
}
