import { AsyncCache } from '#core/async_cache.ts';
import type { RoomId } from '#data/ids.ts';
import { type PlaybackRecord, readProfileEntryFromJson } from '#data/posts/playback_record.ts';
import { ask, askOnce, type Gateway } from '#net/gateway.ts';
import { followSession, type Session, type SessionFollower } from '../session/follow_session.ts';
import { accountRequests as wire } from '../wire.ts';

/** The playback records of live rooms, cached until the person signs out, unless they name a price for the entry. */
export class RoomRecords {
  private readonly records = new AsyncCache((roomId: RoomId) => this.request(roomId));
  private readonly follower: SessionFollower;

  constructor(
    session: Session,
    private readonly gateway: Gateway,
  ) {
    this.follower = followSession(session, { onOut: () => this.records.clear() });
  }

  async get(roomId: RoomId): Promise<PlaybackRecord> {
    const record = await this.records.get(roomId);
    if (record.entryPrice !== null) this.forget(roomId); // the price may change at any time
    return record;
  }

  /** The next `get` loads the record again. */
  forget(roomId: RoomId): void {
    this.records.forget(roomId);
  }

  /** Pays the entry price of a room. */
  async payEntry(roomId: RoomId): Promise<void> {
    const params = { [wire.roomId]: roomId, [wire.unlocks]: true };
    const signal = this.follower.signedIn?.signal;
    try {
      await askOnce(this.gateway, { path: wire.payEntryPath, params, signal });
    } finally {
      this.forget(roomId); // the payment may have succeeded although its answer was lost
    }
  }

  release(): void {
    this.follower.release();
    this.records.clear();
  }

  private request(roomId: RoomId): Promise<PlaybackRecord> {
    const params = { [wire.roomId]: roomId };
    const signal = this.follower.signedIn?.signal;
    return ask(this.gateway, { path: wire.playbackPath, params, signal }, readProfileEntryFromJson);
  }
}
