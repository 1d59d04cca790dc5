/*
 * Lays content over a video that plays once. The component builds an `EffectSequence` for the
 * asset, hands its player to the video view and sets the content's class by the `shown` signal.
 * The sequence loads the video, starts it without waiting for its end, and switches `shown` on and
 * off after fixed times.
 */
import type { ComponentChildren } from 'preact';
import { delay } from '#core/delay.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { NativeVapView } from '#shared/catalogue/native_vap_view.tsx';
import { VapPlayer } from '#shared/catalogue/vap_player.ts';
import { RemoteAssetStore } from '#shared/remote_assets/remote_asset_store.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import './effect_overlay.css';

const BEFORE_MS = 750;
const SHOWN_MS = 2250;

interface EffectOverlayProps {
  /** The name of the video in the application's assets. */
  asset: string;
  /** Shown for a moment while the video plays. */
  children: ComponentChildren;
}

/** Plays a video once, with other content over it. Lets touches through. */
export function EffectOverlay({ asset, children }: EffectOverlayProps) {
  const assets = useHolder(RemoteAssetStore);
  const effect = useController(() => new EffectSequence(assets, asset), [asset]);
  return (
    <div class="effect-overlay" aria-hidden="true">
      <NativeVapView player={effect.player} />
      <div class={effect.shown.value ? 'with shown' : 'with'}>{children}</div>
    </div>
  );
}

export class EffectSequence {
  private readonly scope = new Scope();
  readonly player = this.scope.own(new VapPlayer());
  readonly shown = this.scope.own(new ValueHolder(false));

  constructor(
    private readonly assets: Pick<RemoteAssetStore, 'loadVideoByAddress'>,
    private readonly asset: string,
  ) {}

  start(): void {
    this.runEffectSequence().catch((error) => {
      // Once released, errors are dropped, as the effect is no longer wanted.
      if (!this.scope.released) console.warn('an effect could not be played', error);
    });
  }

  release(): void {
    this.scope.release();
  }

  private async runEffectSequence(): Promise<void> {
    const video = await this.assets.loadVideoByAddress(this.asset);
    // Without a video the content stays hidden too; only a failure in playing still lets it
    // appear.
    if (!video) return;
    this.player.playVapPath(video).catch(() => {}); // show the content even without the video
    // Counted from the call that starts playback: the content comes at 750 ms and goes at 3000,
    // however long the video is.
    await delay(BEFORE_MS, this.scope.signal);
    this.shown.value = true;
    await delay(SHOWN_MS, this.scope.signal);
    this.shown.value = false;
  }
}
