import type { Events } from '#core/emitter.ts';
import { latestOnly, type Turn } from '#core/latest_only.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { whenPresent } from '#core/when_present.ts';
import { ask, type Gateway, type GatewayCall } from '#net/gateway.ts';
import { followSession, type Session, type SessionFollower, type SignedIn } from './follow_session.ts';

const TRIES = 5;
const PAUSE_MS = 3000;
const LONGEST_PAUSE_MS = 60_000;

interface SessionRecordOptions<T> extends Pick<GatewayCall, 'path' | 'params'> {
  readonly read: (data: unknown) => T;
  /** Stays after sign-out: it is the same for everyone. */
  readonly keep?: boolean;
  /** Much depends on it: after the first tries it goes on, with growing pauses, until it is here. */
  readonly needed?: boolean;
  /** Each time the network returns: what could not be loaded is tried again. */
  readonly restored?: Events;
  /** Told of every answer, once it is shown. */
  readonly onLoaded?: (value: T) => void;
}

/**
 * What the gateway knows for the signed-in person. It is loaded at each sign-in and forgotten when they
 * leave.
 */
export class SessionRecord<T> {
  private readonly scope = new Scope();
  private readonly holder = new ValueHolder<T | null>(null);
  private readonly loads = latestOnly();
  private readonly follower: SessionFollower;
  private readonly givenUp = this.scope.own(new ValueHolder(false));
  private trying: Turn | undefined;

  readonly value: ReadonlySignal<T | null> = this.holder;
  /** It could not be loaded, and nothing tries again by itself. */
  readonly failed: ReadonlySignal<boolean> = this.givenUp;

  constructor(
    session: Session,
    private readonly gateway: Pick<Gateway, 'request'>,
    private readonly options: SessionRecordOptions<T>,
  ) {
    this.scope.own(this.holder);
    this.scope.own(this.loads);
    this.follower = this.scope.own(
      followSession(session, {
        onIn: () => this.load(),
        onOut: () => {
          this.loads.cancel();
          if (!options.keep) this.holder.value = null;
        },
      }),
    );
    if (options.restored) this.scope.own(options.restored.listen(() => this.loadIfMissing()));
  }

  get signedIn(): SignedIn | null {
    return this.follower.signedIn;
  }

  /** The value, as soon as it is here. Fails when the person leaves or the signal is aborted before. */
  ready(signal?: AbortSignal): Promise<T> {
    this.loadIfMissing();
    const here = this.signedIn?.signal ?? AbortSignal.abort();
    return whenPresent(this.holder, signal ? AbortSignal.any([here, signal]) : here);
  }

  /** Asks once more; a failure leaves what is here. */
  async refresh(): Promise<void> {
    if (!this.signedIn) return;
    const wasTrying = this.trying?.current;
    const turn = this.loads.begin();
    try {
      this.take(turn, await this.request(turn.signal));
    } catch (error) {
      if (!turn.current) return;
      if (wasTrying || (this.options.needed && this.holder.peek() === null)) this.load();
      throw error;
    }
  }

  /** Changes what is here, ahead of the next answer. */
  update(change: (value: T) => T): void {
    this.holder.update((value) => value && change(value));
  }

  release(): void {
    this.scope.release();
  }

  private readonly request = (signal: AbortSignal): Promise<T> => {
    const { path, params, read } = this.options;
    return ask(this.gateway, { path, params, signal }, read);
  };

  private loadIfMissing(): void {
    if (this.signedIn && this.holder.peek() === null && !this.trying?.current) this.load();
  }

  private load(): void {
    const turn = this.loads.begin();
    this.trying = turn;
    this.givenUp.value = false;
    const pauseMs = (failed: number) => {
      if (failed < TRIES) return PAUSE_MS;
      this.trying = undefined; // whoever needs it now asks at once
      return Math.min(PAUSE_MS * 2 ** (failed - TRIES + 1), LONGEST_PAUSE_MS);
    };
    const tries = this.options.needed ? Number.POSITIVE_INFINITY : TRIES;
    retryLoad(this.request, { tries, pauseMs, signal: turn.signal })
      .then(
        (value) => this.take(turn, value),
        () => {
          // Until someone asks for it, the network returns or another sign-in.
          if (turn.current) this.givenUp.value = true;
        },
      )
      .finally(() => {
        if (this.trying === turn) this.trying = undefined;
      });
  }

  private take(turn: Turn, value: T): void {
    if (!turn.current) return;
    this.givenUp.value = false;
    this.holder.value = value;
    this.options.onLoaded?.(value);
  }
}
