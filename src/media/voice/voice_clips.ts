import { LruMap } from '#core/lru_map.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { VoiceClip } from '#data/voice_clip.ts';

/** So many stay ready to be heard again at once. */
const KEPT = 20;

/** What is needed of the browser's own player. */
export type AudioPlayer = Pick<HTMLAudioElement, 'play' | 'pause' | 'currentTime' | 'onended' | 'error'>;

/** The short recordings in which people present themselves. One is heard at a time, wherever it is shown. */
export class VoiceClips {
  private readonly heard = new ValueHolder<VoiceClip | null>(null);
  private readonly players = new LruMap<string, AudioPlayer>(KEPT, (url, player) => {
    player.pause();
    this.ended(url);
  });

  /** The one that is heard now. Another one may have the same address. */
  readonly playing: ReadonlySignal<VoiceClip | null> = this.heard;

  constructor(private readonly open: (url: string) => AudioPlayer = (url) => new Audio(url)) {}

  /** From the start, also when it was heard in part. Fails when it cannot be played. */
  async startVoiceClip(clip: VoiceClip): Promise<void> {
    this.stop();
    const player = this.findOrCreateAudioPlayer(clip.url);
    player.currentTime = 0;
    this.heard.value = clip;
    try {
      await player.play();
    } catch (error) {
      if (this.heard.peek() !== clip) return; // another one was wanted meanwhile
      this.heard.value = null;
      throw error;
    }
  }

  stop(): void {
    const clip = this.heard.peek();
    if (clip === null) return;
    this.players.peek(clip.url)?.pause();
    this.heard.value = null;
  }

  release(): void {
    this.stop();
    this.players.clear();
    this.heard.release();
  }

  private findOrCreateAudioPlayer(url: string): AudioPlayer {
    const known = this.players.get(url);
    if (known && !known.error) return known; // one that has failed never plays again
    const player = this.open(url);
    player.onended = () => this.ended(url);
    this.players.set(url, player);
    return player;
  }

  private ended(url: string): void {
    if (this.heard.peek()?.url === url) this.heard.value = null;
  }
}
