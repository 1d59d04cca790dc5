import { LatestOnly } from '#core/latest_only.ts';
import { RateGate } from '#core/rate_gate.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { texts } from './texts.ts';

export interface Liking {
  readonly liked: boolean;
  readonly count: number;
}

const BETWEEN_TAPS_MS = 600;

/** The person's like of a clip. A change shows at once and is undone when the service refuses it. */
export class ClipLike {
  private readonly scope = new Scope();
  private readonly current: ValueHolder<Liking>;
  private readonly gate = new RateGate(BETWEEN_TAPS_MS);
  private readonly turns = this.scope.own(new LatestOnly());

  readonly liking: ReadonlySignal<Liking>;

  constructor(
    /** The state that the service has. */
    private kept: Liking,
    private readonly send: (wanted: Liking) => Promise<void>,
  ) {
    this.current = this.scope.own(new ValueHolder(kept));
    this.liking = this.current;
  }

  /** Sets the like, or toggles it without an argument. */
  async toggle(wanted = !this.current.peek().liked): Promise<void> {
    const before = this.current.peek();
    if (wanted === before.liked) return;
    if (!this.gate.pass()) throw new Error(texts.tooFast);
    const next = { liked: wanted, count: Math.max(0, before.count + (wanted ? 1 : -1)) };
    this.current.value = next;
    const turn = this.turns.begin();
    try {
      await this.send(next);
      this.kept = next;
    } catch (error) {
      if (turn.current) this.current.value = this.kept;
      throw error;
    }
  }

  release(): void {
    this.scope.release();
  }
}
