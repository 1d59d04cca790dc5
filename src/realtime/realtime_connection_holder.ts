import { LatestOnly } from '#core/latest_only.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { RealtimeConnection, RealtimeServices } from './realtime_connection.ts';

const PAUSE_MS = 5000;

/** Keeps the application connected to the realtime server while someone is signed in. */
export class RealtimeConnectionHolder {
  private readonly scope = new Scope();
  private readonly turns = this.scope.own(new LatestOnly());
  private readonly connectionHolder = new ValueHolder<RealtimeConnection | null>(null);

  /** The signed-in person's connection. */
  readonly connection: ReadonlySignal<RealtimeConnection | null> = this.connectionHolder;

  constructor(
    /** Changes with every sign-in; null when nobody is signed in. */
    session: ReadonlySignal<object | null>,
    private readonly services: RealtimeServices,
    /** Connects only after this has resolved. */
    private readonly settled: Promise<void> = Promise.resolve(),
  ) {
    this.scope.own(() => this.disconnect());
    this.scope.own(
      session.subscribe((signedIn) => {
        this.disconnect();
        if (signedIn) this.connectRealtime().catch(() => {}); // fails only when they have signed out
      }),
    );
  }

  release(): void {
    this.scope.release();
    this.connectionHolder.release();
  }

  /** Loads the client library, which is large and not needed before the sign-in, and connects. */
  private async connectRealtime(): Promise<void> {
    const { signal } = this.turns.begin();
    await this.settled;
    const { RealtimeConnection } = await retryLoad(() => import('./realtime_connection.ts'), {
      pauseMs: PAUSE_MS,
      signal,
    });
    if (!signal.aborted) this.connectionHolder.value = new RealtimeConnection(this.services);
  }

  private disconnect(): void {
    this.turns.cancel();
    const before = this.connectionHolder.peek();
    this.connectionHolder.value = null;
    before?.release();
  }
}
