import { delay } from '#core/delay.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { waitForValue } from '#core/wait_for_value.ts';
import { sideBySideLayout } from '#ui_kit/animation/alpha_video_layout.ts';
import type { Surface } from '#ui_kit/animation/animation_worker.ts';
import { texts } from '#ui_kit/animation/texts.ts';
import { prefersReducedMotion } from '#ui_kit/frame/reduced_motion.ts';
import type { AnimationVideo } from './material_store.ts';

/** The view that shows the player's frames. */
interface VapScreen {
  /** Creates a surface for frames of this size. */
  open(width: number, height: number): Surface;
}

/** Plays videos with transparency in its view, one after the other. */
export class VapPlayer {
  private readonly scope = new Scope();
  private readonly screen = new ValueHolder<VapScreen | null>(null);
  private last: Promise<unknown> = Promise.resolve();
  private looping: Scope | undefined;

  /** Plays a video once, when it has loaded. Fails when there is none. */
  async playVapFile(result: Promise<AnimationVideo | null>): Promise<void> {
    const video = await result;
    if (!video) throw new Error(texts.playFailed);
    await this.playVapPath(video);
  }

  /**
   * Resolves when the video has ended. A looping video ends when the next one is requested or the player is
   * released, and then its promise rejects. Videos requested before the view exists wait for it.
   */
  playVapPath(video: AnimationVideo, { loop = false } = {}): Promise<void> {
    if (this.looping) this.scope.drop(this.looping);
    const play = this.last.then(() => this.play(video, loop));
    this.last = play.catch(() => {});
    return play;
  }

  /** Called by the view when it appears, and with null when it leaves. */
  show(screen: VapScreen | null): void {
    this.screen.value = screen;
  }

  release(): void {
    this.scope.release();
  }

  private async play({ url, layout }: AnimationVideo, loop: boolean): Promise<void> {
    if (this.scope.released) return;
    const screen = await waitForValue(this.screen, this.scope.signal);
    const playing = new Scope();
    this.scope.own(playing);
    this.looping = loop ? playing : undefined;
    const video = document.createElement('video');
    playing.own(() => {
      video.removeAttribute('src');
      video.load(); // otherwise the download continues
    });
    try {
      Object.assign(video, { muted: true, playsInline: true, preload: 'auto', loop, src: url });
      await happened(video, 'loadeddata', playing.signal);
      const place = layout ?? sideBySideLayout(video.videoWidth, video.videoHeight);
      const surface = playing.own(screen.open(place.width, place.height));
      const draw = () => {
        if (!playing.released) surface.drawVideo(new VideoFrame(video), place);
      };
      if (prefersReducedMotion()) {
        video.currentTime = video.duration / 2;
        await happened(video, 'seeked', playing.signal);
        draw();
        await delay(video.duration * 1000, playing.signal);
        return;
      }
      const follow = () => {
        draw();
        if (!playing.released) video.requestVideoFrameCallback(follow);
      };
      video.requestVideoFrameCallback(follow);
      await Promise.all([video.play(), happened(video, 'ended', playing.signal)]);
    } finally {
      this.scope.drop(playing);
    }
  }
}

function happened(video: HTMLVideoElement, event: string, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const fail = () => reject(new Error(texts.playFailed));
    video.addEventListener(event, () => resolve(), { once: true, signal });
    video.addEventListener('error', fail, { once: true, signal });
    signal.addEventListener('abort', fail, { once: true });
  });
}
