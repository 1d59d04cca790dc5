import type { Events } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { VideoPlayer } from './video_player.ts';

/** What the registry needs of a player. Several views may show one. */
export interface SharedPlayer {
  readonly key: string;
  readonly isLiveSource: boolean;
  /** Tries to open again at once instead of waiting for the next try. */
  cutRetryWait(): void;
  resume(options?: { muted?: boolean }): Promise<void>;
  setVideoEnabled(enabled: boolean): void;
  setMuted(muted: boolean): void;
  dispose(): Promise<void>;
}

/** A view that shows a shared player. */
export interface PlayerHost {
  readonly wantsVideo: boolean;
  readonly wantsMuted: boolean;
}

/**
 * One player for each key, shared by the views that show it. The last view to let go ends it.
 * Only the player of the active scope (the screen in front) may be heard.
 */
export class VideoPlayerRegistry<P extends SharedPlayer = VideoPlayer> {
  private readonly scope = new Scope();
  private readonly hosts = new Map<P, PlayerHost[]>();
  /** The pages that want to be heard, the one in front last. */
  private claims: readonly { key: string }[] = [];

  readonly activeScope = this.scope.own(new ValueHolder<string | null>(null));

  constructor(
    private readonly create: (key: string, source: string) => P,
    networkRestored: Events,
  ) {
    this.scope.own(networkRestored.listen(() => this.resumeNetworkPlayers()));
    this.scope.own(
      this.activeScope.subscribe(() => {
        for (const player of this.hosts.keys()) player.setMuted(this.shouldMute(player));
      }),
    );
  }

  /** The player of this key, whatever source it was made for; made when there is none. */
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
  }

  /** More than one view shows it. */
  isShared(player: P): boolean {
    return this.hostsOf(player).length > 1;
  }

  shouldMute(player: P): boolean {
    return (
      player.key !== this.activeScope.peek() || this.hostsOf(player).every(({ wantsMuted }) => wantsMuted)
    );
  }

  /** Lets this player alone be heard, until the returned function is called. */
  bringToFront(key: string): () => void {
    const claim = { key };
    const claimed = (claims: readonly { key: string }[]) => {
      this.claims = claims;
      this.activeScope.value = claims.at(-1)?.key ?? null;
    };
    claimed([...this.claims, claim]);
    return () => claimed(this.claims.filter((one) => one !== claim));
  }

  release(): void {
    this.scope.release();
    const players = [...this.hosts.keys()];
    this.hosts.clear();
    for (const player of players) void player.dispose();
  }

  private hostsOf(player: P): readonly PlayerHost[] {
    return this.hosts.get(player) ?? [];
  }

  private resumeNetworkPlayers(): void {
    for (const player of this.hosts.keys()) if (player.isLiveSource) player.cutRetryWait();
  }
}
