import type { Emitter } from '#core/emitter.ts';
import type { JsonValue } from '#core/json_value.ts';
import { type Refusal, refuse } from './gateway/refusal.ts';
import { seededRandom } from './world/random.ts';

/** A message that the realtime server sends to one person's open connections. */
export interface Push {
  readonly personId: string;
  readonly message: JsonValue;
}

/** Stands for every path, including the health check. */
export const ANY_PATH = '*';

/** Lets tests disturb the gateway and count its calls. Paths are those of the features' `wire.ts`. */
export class Switches {
  private readonly counts = new Map<string, number>();
  private readonly drops = new Map<string, number>();
  private readonly delays = new Map<string, number>();
  private readonly late = new Map<string, number>();
  private readonly refusals = new Map<string, { refusal: Refusal; times: number }>();
  private lostShare = 0;
  private priceFactor = 1;
  private random = seededRandom(1);

  constructor(private readonly pushes: Emitter<Push>) {}

  /** Carries out the next calls but loses the replies: the connection is cut. */
  drop(path: string, times = 1): void {
    this.drops.set(path, times);
  }

  /** Loses a random share of all replies, the same ones in every run. 0.05 is one in twenty. */
  loseReplies(share: number): void {
    this.lostShare = share;
  }

  /** Carries out calls at once but delays the replies. */
  delay(path: string, ms: number): void {
    this.delays.set(path, ms);
  }

  /** Lets calls arrive late, as from a slow line. */
  arriveLate(path: string, ms: number): void {
    this.late.set(path, ms);
  }

  /** Refuses calls without carrying them out. */
  refuse(path: string, code: number, message: string, times = Number.POSITIVE_INFINITY): void {
    this.refusals.set(path, { refusal: refuse(code, message), times });
  }

  /** Multiplies the prices of gifts, coins, paid rooms, posts, clips and calls, as if somebody had raised them. */
  raisePrices(factor: number): void {
    this.priceFactor = factor;
  }

  /** The present price of something that usually costs `price`. */
  presentPrice(price: number): number {
    return price * this.priceFactor;
  }

  push(personId: string, message: JsonValue): void {
    this.pushes.emit({ personId, message });
  }

  /** The number of calls received, including dropped and refused ones. */
  count(path: string): number {
    if (path !== ANY_PATH) return this.counts.get(path) ?? 0;
    return [...this.counts.values()].reduce((sum, count) => sum + count, 0);
  }

  /** Resets all switches and counts. */
  reset(): void {
    for (const table of [this.counts, this.drops, this.delays, this.late, this.refusals]) table.clear();
    this.lostShare = 0;
    this.priceFactor = 1;
    this.random = seededRandom(1);
  }

  /** For the gateway: waits until a call has arrived. */
  async arrival(path: string): Promise<void> {
    const ms = this.late.get(path) ?? this.late.get(ANY_PATH) ?? 0;
    if (ms > 0) await new Promise((resolve) => setTimeout(resolve, ms));
  }

  /** For the gateway: counts a call, and throws if it must be refused. */
  enter(path: string): void {
    this.counts.set(path, this.count(path) + 1);
    const key = this.refusals.has(path) ? path : ANY_PATH;
    const entry = this.refusals.get(key);
    if (!entry || entry.times <= 0) return;
    entry.times--;
    throw entry.refusal;
  }

  /** For the gateway: waits for the delay, then returns whether the reply may be sent. */
  async mayReply(path: string): Promise<boolean> {
    const ms = this.delays.get(path) ?? this.delays.get(ANY_PATH) ?? 0;
    if (ms > 0) await new Promise((resolve) => setTimeout(resolve, ms));
    const key = this.drops.has(path) ? path : ANY_PATH;
    const left = this.drops.get(key) ?? 0;
    if (left > 0) this.drops.set(key, left - 1);
    return left <= 0 && this.random() >= this.lostShare;
  }
}
