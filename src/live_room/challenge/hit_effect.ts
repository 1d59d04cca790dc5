import type { RemoteAssetStore } from '#shared/remote_assets/remote_asset_store.ts';

const CHIME = 'challenge_hit.mp4';

/** Vibrates at each hit and plays its sound, once that is loaded. */
export class HitSound {
  private player: HTMLAudioElement | undefined;

  constructor(private readonly assets: Pick<RemoteAssetStore, 'downloadFileByAddress'>) {}

  start(): void {
    this.assets.downloadFileByAddress(CHIME).then(
      (url) => {
        this.player = new Audio(url);
      },
      () => {}, // hits stay silent
    );
  }

  play(): void {
    navigator.vibrate?.(10);
    if (!this.player) return;
    this.player.currentTime = 0;
    this.player.play().catch(() => {});
  }

  release(): void {
    this.player?.pause();
  }
}
