import type { RemovableListState } from '#account/lists/removable_list_state.ts';
import { LatestOnly } from '#core/latest_only.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { RoomId } from '#data/ids.ts';
import { isLasting } from '#net/gateway.ts';
import type { VideoPlayer } from './video_player.ts';
import type { PlayerHost, VideoPlayerRegistry } from './video_player_registry.ts';

/** The address of a video, and the key under which its player is shared. */
export interface SharedVideo {
  readonly key: string;
  readonly address: string;
}

/** Null for a room that the person has not paid for yet. */
export async function findRoomVideo(
  rooms: Pick<RemovableListState, 'fetchCachedRecord'>,
  roomId: RoomId,
): Promise<SharedVideo | null> {
  const { id, streamUrl, entryPrice } = await rooms.fetchCachedRecord(roomId);
  return streamUrl && entryPrice === null ? { key: id, address: streamUrl } : null;
}

/** Connects one view to the player that all views of the same video share. */
export class ShownPlayer implements PlayerHost {
  private readonly scope = new Scope();
  private readonly turns = this.scope.own(new LatestOnly());
  private readonly playerHolder = this.scope.own(new ValueHolder<VideoPlayer | null>(null));

  readonly wantsVideo = true;
  away = false;
  /** Null until the video is found, or when there is none. */
  readonly player: ReadonlySignal<VideoPlayer | null> = this.playerHolder;

  constructor(
    private readonly registry: VideoPlayerRegistry,
    /** Called again until the service answers. Null, a refusal or an unreadable answer leaves the view without a video. */
    private readonly find: () => Promise<SharedVideo | null>,
    readonly wantsMuted: boolean,
  ) {
    this.scope.own(() => this.attach(null));
  }

  /** Can be called again after a change. */
  async resolveMediaSource(): Promise<void> {
    const { networkRestored: restored } = this.registry;
    const turn = this.turns.begin();
    const place = await retryLoad(this.find, { signal: turn.signal, restored, unless: isLasting }).catch(
      () => null,
    );
    if (!turn.current) return;
    this.attach(place && this.registry.acquire(this, place.key, place.address));
  }

  /** Releases the player. The view has no video until it is resolved again. */
  letGo(): void {
    this.turns.cancel();
    this.attach(null);
  }

  resume(): void {
    this.away = false;
    const player = this.playerHolder.peek();
    if (player) void player.resume({ muted: this.registry.shouldMute(player) });
  }

  /** Pauses the player. If another view still plays it, the player pauses when that view leaves. */
  pause(): void {
    this.away = true;
    const player = this.playerHolder.peek();
    if (player) this.registry.pauseUnseen(player);
  }

  release(): void {
    this.scope.release();
  }

  private attach(player: VideoPlayer | null): void {
    const before = this.playerHolder.peek();
    if (before === player) return;
    this.playerHolder.value = player;
    if (before) this.registry.releasePlayer(this, before);
    this.resume();
  }
}
