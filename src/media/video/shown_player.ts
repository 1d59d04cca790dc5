import { latestOnly } from '#core/latest_only.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { PlaybackRecord } from '#data/playback_record.ts';
import type { VideoPlayer } from './video_player.ts';
import type { PlayerHost, VideoPlayerRegistry } from './video_player_registry.ts';

/** Players are shared by their keys. */
export interface VideoPlace {
  readonly key: string;
  readonly address: string;
}

/** Nobody sees a room for which they have yet to pay. */
export function placeOfRoom({ id, streamUrl, entryPrice }: PlaybackRecord): VideoPlace | null {
  return streamUrl && entryPrice === null ? { key: id, address: streamUrl } : null;
}

/** The video of one view: it borrows the player that the views of the same video share. */
export class ShownPlayer implements PlayerHost {
  private readonly scope = new Scope();
  private readonly turns = this.scope.own(latestOnly());
  private readonly held = this.scope.own(new ValueHolder<VideoPlayer | null>(null));

  readonly wantsVideo = true;
  /** None until it is found, and where there is none. */
  readonly player: ReadonlySignal<VideoPlayer | null> = this.held;

  constructor(
    private readonly registry: VideoPlayerRegistry,
    /** May be asked again, after a change; no place or a failure leaves the view without a video. */
    private readonly find: (signal: AbortSignal) => Promise<VideoPlace | null>,
    readonly wantsMuted: boolean,
  ) {
    this.scope.own(() => this.attach(null));
  }

  async resolveMediaSource(): Promise<void> {
    const turn = this.turns.begin();
    const place = await this.find(turn.signal).catch(() => null);
    if (!turn.current) return;
    this.attach(place && this.registry.acquire(this, place.key, place.address));
  }

  /** The view goes on without the video until it is resolved again. */
  letGo(): void {
    this.turns.cancel();
    this.attach(null);
  }

  resume(): void {
    const player = this.held.peek();
    if (player) void player.resume({ muted: this.registry.shouldMute(player) });
  }

  /** Holds the picture, unless another view shows it too. */
  pause(): void {
    const player = this.held.peek();
    if (player && !this.registry.isShared(player)) void player.pause();
  }

  release(): void {
    this.scope.release();
  }

  private attach(player: VideoPlayer | null): void {
    const before = this.held.peek();
    if (before === player) return;
    this.held.value = player;
    if (before) this.registry.releasePlayer(this, before);
    this.resume();
  }
}
