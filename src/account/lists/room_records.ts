import { AsyncCache } from '#core/async_cache.ts';
import type { RoomId } from '#data/ids.ts';
import { type PlaybackRecord, readProfileEntryFromJson } from '#data/posts/playback_record.ts';
import { ask, askOnce, type Gateway } from '#net/gateway.ts';
import { followSession, type Session, type SessionFollower } from '../session/follow_session.ts';
import { accountRequests as wire } from '../wire.ts';

/** The playback records of live rooms, cached until the person signs out. They also name the price of the entry. */
export class RoomRecords {
  private readonly records = new AsyncCache((roomId: RoomId) => this.request(roomId));
  private readonly follower: SessionFollower;

  constructor(
    session: Session,
    private readonly gateway: Pick<Gateway, 'request'>,
  ) {
    this.follower = followSession(session, { onOut: () => this.records.clear() });
  }

  get(roomId: RoomId): Promise<PlaybackRecord> {
    return this.records.get(roomId);
  }

  /** The next `get` loads the record again. */
  forget(roomId: RoomId): void {
    this.records.forget(roomId);
  }

  /** Pays the entry price of a room. */
  async payEntry(roomId: RoomId): Promise<void> {
    const params = { [wire.roomId]: roomId };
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
