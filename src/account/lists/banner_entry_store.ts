import { computed } from '@preact/signals-core';
import type { Events } from '#core/emitter.ts';
import { readJsonList } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { type BannerEntry, BannerPlace, readBannerEntry } from '#data/banner_entry.ts';
import type { Gateway } from '#net/gateway.ts';
import { followSession, type Session } from '../session/follow_session.ts';
import { SessionRecord } from '../session/session_record.ts';
import { accountRequests as wire } from '../wire.ts';

/** The service's banners for the signed-in person. */
export class BannerEntryStore {
  private readonly scope = new Scope();
  private readonly record: SessionRecord<readonly BannerEntry[]>;

  /** The last shown banner, with which the next banner strip starts. */
  lastShown: BannerEntry | null = null;
  /** Null until loaded. */
  readonly entries: ReadonlySignal<readonly BannerEntry[] | null>;
  /** Why loading has failed, else null. */
  readonly failure: ReadonlySignal<unknown>;
  /** The banner with an offer for coin purchases, if there is one. */
  readonly coins: ReadonlySignal<BannerEntry | null>;

  constructor(session: Session, gateway: Pick<Gateway, 'request'>, restored?: Events) {
    this.record = this.scope.own(
      new SessionRecord<readonly BannerEntry[]>(session, gateway, {
        path: wire.bannersPath,
        read: (data) => readJsonList(data, readBannerEntry),
        restored,
      }),
    );
    this.entries = this.record.value;
    this.failure = this.record.failure;
    this.coins = computed(() => this.entries.value?.find(({ kind }) => kind === BannerPlace.coins) ?? null);
    const forget = () => {
      this.lastShown = null;
    };
    this.scope.own(followSession(session, { onOut: forget }));
  }

  /** Reloads the entries. On failure the last ones stay. */
  refresh(): Promise<void> {
    return this.record.refresh();
  }

  /** Loads the entries if they are missing, for views that show them. */
  refreshIfStale(): Promise<void> {
    return this.record.refreshIfStale();
  }

  release(): void {
    this.scope.release();
  }
}
