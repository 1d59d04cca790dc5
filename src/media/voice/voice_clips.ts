import { LruMap } from '#core/lru_map.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { VoiceClip } from '#data/voice_clip.ts';

/** Number of loaded players that are kept for the next time. */
const MAX_KEPT_PLAYERS = 20;

/** The part of the browser's audio player that is used. */
export type AudioPlayer = Pick<HTMLAudioElement, 'play' | 'pause' | 'currentTime' | 'onended' | 'error'>;

/** Plays the short recordings in which people introduce themselves, one at a time in the whole application. */
export class VoiceClips {
  private readonly playingHolder = new ValueHolder<VoiceClip | null>(null);
  private readonly players = new LruMap<string, AudioPlayer>(MAX_KEPT_PLAYERS, (url, player) => {
    player.pause();
    this.ended(url);
  });

  /** The clip that plays now. It is compared by identity: two clips may have the same address. */
  readonly playing: ReadonlySignal<VoiceClip | null> = this.playingHolder;

  constructor(private readonly open: (url: string) => AudioPlayer = (url) => new Audio(url)) {}

  /** Plays a clip from its start. Fails when it cannot be played. */
  async startVoiceClip(clip: VoiceClip): Promise<void> {
    this.stop();
    const player = this.findOrCreateAudioPlayer(clip.url);
    player.currentTime = 0;
    this.playingHolder.value = clip;
    try {
      await player.play();
    } catch (error) {
      if (this.playingHolder.peek() !== clip) return; // another clip was started meanwhile
      this.playingHolder.value = null;
      throw error;
    }
  }

  stop(): void {
    const clip = this.playingHolder.peek();
    if (clip === null) return;
    this.players.peek(clip.url)?.pause();
    this.playingHolder.value = null;
  }

  release(): void {
    this.stop();
    this.players.clear();
    this.playingHolder.release();
  }

  private findOrCreateAudioPlayer(url: string): AudioPlayer {
    const known = this.players.get(url);
    if (known && !known.error) return known; // a player that has failed never recovers
    const player = this.open(url);
    player.onended = () => this.ended(url);
    this.players.set(url, player);
    return player;
  }

  private ended(url: string): void {
    if (this.playingHolder.peek()?.url === url) this.playingHolder.value = null;
  }
}
