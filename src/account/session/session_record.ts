import { untracked } from '@preact/signals-core';
import type { Events } from '#core/emitter.ts';
import { type Edit, LastLoad } from '#core/last_load.ts';
import { LatestOnly, type Turn } from '#core/latest_only.ts';
import { retryLoad } from '#core/retry_load.ts';
import { sameValue } from '#core/same_value.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { waitForValue } from '#core/wait_for_value.ts';
import { ask, type Gateway, type GatewayCall } from '#net/gateway.ts';
import { followSession, type Session, type SessionFollower, type SignedIn } from './follow_session.ts';

const TRIES = 5;
const PAUSE_MS = 3000;
const MAX_PAUSE_MS = 60_000;

interface SessionRecordOptions<T> extends Pick<GatewayCall, 'path' | 'params'> {
  readonly read: (data: unknown) => T;
  /** Keeps the value after a sign-out, for data that is the same for everyone. */
  readonly keep?: boolean;
  /** Retries until the value is loaded, with growing pauses. */
  readonly needed?: boolean;
  /** Emits when the network is back: a failed load is then retried. */
  readonly restored?: Events;
  /** After this time the value is outdated; by default after an hour. */
  readonly freshMs?: number;
}

/** A value that the gateway keeps for the signed-in person. Loaded at each sign-in and cleared at sign-out. */
export class SessionRecord<T> {
  protected readonly scope = new Scope();
  private readonly valueHolder = new ValueHolder<T | null>(null);
  private readonly loads = new LatestOnly();
  private readonly follower: SessionFollower;
  private readonly failureHolder = this.scope.own(new ValueHolder<unknown>(null));
  private readonly last: LastLoad<T>;
  private trying: Turn | undefined;
  private requests = 0;
  private timesAsked = 0;
  private lastError: unknown;
  private latest: Promise<void> | undefined;
  private round: Promise<void> | undefined;

  readonly value: ReadonlySignal<T | null> = this.valueHolder;
  /** Why the value could not be loaded, after several tries. Null while it loads. */
  readonly failure: ReadonlySignal<unknown> = this.failureHolder;

  constructor(
    session: Session,
    protected readonly gateway: Gateway,
    private readonly options: SessionRecordOptions<T>,
  ) {
    this.last = new LastLoad(options.freshMs);
    this.scope.own(this.valueHolder);
    this.scope.own(this.loads);
    this.follower = this.scope.own(
      followSession(session, {
        onIn: () => this.load(),
        onOut: () => {
          this.loads.cancel();
          this.last.markStale();
          if (!options.keep) this.valueHolder.value = null;
        },
      }),
    );
    if (options.restored) this.scope.own(options.restored.listen(() => this.loadIfMissing()));
  }

  get signedIn(): SignedIn | null {
    return this.follower.signedIn;
  }

  /** How often the service was asked for the value. */
  get asked(): number {
    return this.timesAsked;
  }

  /** Resolves with the value once it is loaded. Fails when the person signs out or the signal aborts first. */
  ready(signal?: AbortSignal): Promise<T> {
    this.loadIfMissing();
    const here = this.signedIn?.signal ?? AbortSignal.abort();
    return waitForValue(this.valueHolder, signal ? AbortSignal.any([here, signal]) : here);
  }

  /**
   * Loads the value if it is missing or outdated, for views that show it. It tries several times. Resolves when that has
   * ended, or another load that was running.
   */
  async refreshIfStale(): Promise<void> {
    const { isStale } = this.last;
    if (!isStale || !this.signedIn) return;
    if (this.requests === 0 && !this.trying?.current) untracked(() => this.load());
    await Promise.allSettled([this.round, this.latest]);
  }

  /** The next view that shows the value reloads it. One that shows it now does so at once. */
  markStale(): void {
    this.last.markStale();
  }

  /** Reloads the value. On failure the last one stays. When another refresh replaces this one, it ends with that. */
  async refresh(): Promise<void> {
    if (!this.signedIn) return;
    let mine: Promise<void> | undefined;
    this.latest = this.reload();
    while (mine !== this.latest) {
      mine = this.latest;
      await mine;
    }
  }

  /** Changes the value locally, ahead of the next answer. */
  update(change: Edit<T>): void {
    this.last.edited(change);
    this.valueHolder.update((value) => value && change(value));
  }

  release(): void {
    this.scope.release();
  }

  /** Called after every loaded value, for stores that do more with it. */
  protected arrived(_: T): void {}

  private async reload(): Promise<void> {
    const wasTrying = this.trying?.current;
    const turn = this.loads.begin();
    try {
      this.take(turn, await this.request(turn.signal));
    } catch (error) {
      if (!turn.current) return;
      this.last.failed();
      const goesOn = this.options.needed || this.failureHolder.peek() === null;
      // This refresh, or one before it, has interrupted the retries.
      if (wasTrying || (goesOn && this.valueHolder.peek() === null)) this.load();
      throw error;
    }
  }

  private readonly request = async (signal: AbortSignal): Promise<T> => {
    const { path, params, read } = this.options;
    this.last.begin();
    this.requests++;
    this.timesAsked++;
    try {
      return await ask(this.gateway, { path, params, signal }, read);
    } catch (error) {
      this.lastError = error;
      throw error;
    } finally {
      this.requests--;
    }
  };

  private loadIfMissing(): void {
    if (this.signedIn && this.valueHolder.peek() === null && !this.trying?.current) this.load();
  }

  private load(): void {
    const turn = this.loads.begin();
    this.trying = turn;
    this.failureHolder.value = null;
    const pauseMs = (failed: number) => {
      if (failed < TRIES) return PAUSE_MS;
      this.trying = undefined; // `ready` now retries at once
      this.failureHolder.value = this.lastError;
      return Math.min(PAUSE_MS * 2 ** (failed - TRIES + 1), MAX_PAUSE_MS);
    };
    const tries = this.options.needed ? Number.POSITIVE_INFINITY : TRIES;
    this.round = retryLoad(this.request, { tries, pauseMs, signal: turn.signal }).then(
      (value) => this.take(turn, value),
      (error) => {
        if (!turn.current) return;
        // The next try comes with `ready`, a view that shows the value, the network's return or another sign-in.
        this.trying = undefined;
        this.last.failed();
        this.failureHolder.value = error;
      },
    );
  }

  private take(turn: Turn, answer: T): void {
    if (!turn.current) return;
    const value = this.last.answered(answer);
    this.trying = undefined;
    this.failureHolder.value = null;
    if (!sameValue(value, this.valueHolder.peek())) this.valueHolder.value = value;
    this.arrived(value);
    this.last.succeeded();
  }
}
