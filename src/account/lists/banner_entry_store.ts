import { computed } from '@preact/signals-core';
import type { Events } from '#core/emitter.ts';
import { readJsonList } from '#core/json.ts';
import { type BannerEntry, BannerPlace, readBannerEntry } from '#data/banner_entry.ts';
import type { Gateway } from '#net/gateway.ts';
import { followSession, type Session } from '../session/follow_session.ts';
import { SessionRecord } from '../session/session_record.ts';
import { accountRequests as wire } from '../wire.ts';

/** The service's banners for the signed-in person. */
export class BannerEntryStore extends SessionRecord<readonly BannerEntry[]> {
  /** The last shown banner, with which the next banner strip starts. */
  lastShown: BannerEntry | null = null;
  readonly entries = this.value;
  /** The banner with an offer for coin purchases, if there is one. */
  readonly coins = computed(() => this.entries.value?.find(({ kind }) => kind === BannerPlace.coins) ?? null);

  constructor(session: Session, gateway: Gateway, restored?: Events) {
    const read = (data: unknown) => readJsonList(data, readBannerEntry);
    super(session, gateway, { path: wire.bannersPath, read, restored });
    const forget = () => {
      this.lastShown = null;
    };
    this.scope.own(followSession(session, { onOut: forget }));
  }
}
