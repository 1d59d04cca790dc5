import { Scope } from '#core/scope.ts';
import type { MaterialStore } from '#shared/catalogue/material_store.ts';
import type { RemoteAssetStore } from '#shared/remote_assets/remote_asset_store.ts';
import { MovieController } from '#ui_kit/animation/movie_controller.ts';
import { prefersReducedMotion } from '#ui_kit/frame/reduced_motion.ts';

const CHIME = 'challenge_hit.mp4';
const FLASH = 'challenge_hit.svga';

type Movies = Pick<MaterialStore, 'startDownloadWithDefaultMode' | 'releaseMaterialSubscriptions'>;

/** Vibrates at each hit, and plays its sound and its movie once they are loaded. */
export class HitEffect {
  private readonly scope = new Scope();
  private sound: HTMLAudioElement | undefined;
  readonly flash = this.scope.own(new MovieController());

  constructor(
    private readonly assets: Pick<RemoteAssetStore, 'baseUrl' | 'downloadFileByAddress'>,
    private readonly movies: Movies,
  ) {
    this.scope.own(() => movies.releaseMaterialSubscriptions(this));
    this.scope.own(() => this.sound?.pause());
  }

  start(): void {
    this.loadSound().catch(() => {}); // hits stay silent
    this.loadFlash().catch(() => {}); // the number shows the hit
  }

  play(): void {
    navigator.vibrate?.(10);
    if (!prefersReducedMotion()) this.flash.resetControllerToZero();
    if (!this.sound) return;
    this.sound.currentTime = 0;
    this.sound.play().catch(() => {});
  }

  release(): void {
    this.scope.release();
  }

  private async loadSound(): Promise<void> {
    this.sound = new Audio(await this.assets.downloadFileByAddress(CHIME));
  }

  private async loadFlash(): Promise<void> {
    const base = await this.assets.baseUrl();
    if (this.scope.released) return;
    this.flash.updateAnimationSource(await this.movies.startDownloadWithDefaultMode(this, base + FLASH));
  }
}
