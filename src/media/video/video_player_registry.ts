import type { Events } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { VideoPlayer } from './video_player.ts';

/** The part of a player that the registry uses. */
type RegisteredPlayer = Pick<
  VideoPlayer,
  'key' | 'isLiveSource' | 'cutRetryWait' | 'resume' | 'pause' | 'setVideoEnabled' | 'setMuted' | 'dispose'
>;

/** A view that shows a shared player. */
export interface PlayerHost {
  readonly wantsVideo: boolean;
  readonly wantsMuted: boolean;
  /** The view is out of sight, so that the player may pause. */
  readonly away?: boolean;
}

interface SoundClaim {
  /** The player that a page wants to hear; null for silence. */
  readonly key: string | null;
}

/**
 * Shares one player per key between the views that show it, and disposes of it with the last view.
 * Only the player of the active scope (the screen in front) has sound.
 */
export class VideoPlayerRegistry<P extends RegisteredPlayer = VideoPlayer> {
  private readonly scope = new Scope();
  private readonly hosts = new Map<P, PlayerHost[]>();
  /** One per page; the last page is in front. */
  private claims: readonly SoundClaim[] = [];

  readonly activeScope = this.scope.own(new ValueHolder<string | null>(null));

  constructor(
    private readonly create: (key: string, source: string) => P,
    /** Emits when the network is back. */
    readonly networkRestored: Events,
  ) {
    this.scope.own(networkRestored.listen(() => this.resumeNetworkPlayers()));
    this.scope.own(
      this.activeScope.subscribe(() => {
        for (const player of this.hosts.keys()) player.setMuted(this.shouldMute(player));
      }),
    );
  }

  /** Returns the player of this key, whatever its source, and creates it when there is none. */
  acquire(host: PlayerHost, key: string, source: string): P {
    const running = [...this.hosts.keys()].find((player) => player.key === key);
    const player = running ?? this.create(key, source);
    const hosts = this.hosts.get(player) ?? [];
    if (!hosts.includes(host)) this.hosts.set(player, [...hosts, host]);
    if (running) player.setVideoEnabled(this.hostsOf(player).some(({ wantsVideo }) => wantsVideo));
    else if (key === this.activeScope.peek()) void player.resume();
    return player;
  }

  releasePlayer(host: PlayerHost, player: P): void {
    if (!this.hosts.has(player)) return;
    const rest = this.hostsOf(player).filter((one) => one !== host);
    if (rest.length === 0) {
      this.hosts.delete(player);
      void player.dispose();
      return;
    }
    this.hosts.set(player, rest);
    player.setVideoEnabled(rest.some(({ wantsVideo }) => wantsVideo));
    player.setMuted(this.shouldMute(player));
    this.pauseUnseen(player);
  }

  /** Pauses the player if all its views are out of sight. */
  pauseUnseen(player: P): void {
    if (this.hostsOf(player).every(({ away }) => away)) void player.pause();
  }

  shouldMute(player: P): boolean {
    return (
      player.key !== this.activeScope.peek() || this.hostsOf(player).every(({ wantsMuted }) => wantsMuted)
    );
  }

  /** Gives this player the sound until the returned function is called. */
  bringToFront(key: string): () => void {
    return this.claimSound({ key });
  }

  /** Mutes all players, also those of pages in front, until the returned function is called. */
  silence(): () => void {
    return this.claimSound({ key: null });
  }

  release(): void {
    this.scope.release();
    const players = [...this.hosts.keys()];
    this.hosts.clear();
    for (const player of players) void player.dispose();
  }

  private claimSound(claim: SoundClaim): () => void {
    const claimed = (claims: readonly SoundClaim[]) => {
      this.claims = claims;
      const silent = claims.some(({ key }) => key === null);
      this.activeScope.value = silent ? null : (claims.at(-1)?.key ?? null);
    };
    claimed([...this.claims, claim]);
    return () => claimed(this.claims.filter((one) => one !== claim));
  }

  private hostsOf(player: P): readonly PlayerHost[] {
    return this.hosts.get(player) ?? [];
  }

  private resumeNetworkPlayers(): void {
    for (const player of this.hosts.keys()) if (player.isLiveSource) player.cutRetryWait();
  }
}
