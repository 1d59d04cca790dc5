import { Emitter, type Events } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { StreamData } from './flv_reader.ts';
import { type OpenSource, openFilm } from './open_source.ts';

/** `stalled`: playing, but no data has arrived for a while. */
export type MediaPhase = 'opening' | 'ready' | 'stalled' | 'ended' | 'failed';

export interface VideoSize {
  readonly width: number;
  readonly height: number;
}

const STALLED_AFTER_MS = 3000;

/** Plays one address in its own `<video>` element. */
export class MediaPlayer {
  private readonly scope = new Scope();
  private readonly phaseHolder = this.scope.own(new ValueHolder<MediaPhase>('opening'));
  private readonly playingHolder = this.scope.own(new ValueHolder(false));
  private readonly sizeHolder = this.scope.own(new ValueHolder<VideoSize | null>(null));
  private readonly positionHolder = this.scope.own(new ValueHolder(0));
  private readonly durationHolder = this.scope.own(new ValueHolder(0));
  private readonly received = this.scope.own(new Emitter<StreamData>());
  private opening: PromiseWithResolvers<void> | undefined;
  private close = () => {};
  private muted = false;

  readonly element = document.createElement('video');
  readonly phase: ReadonlySignal<MediaPhase> = this.phaseHolder;
  readonly playing: ReadonlySignal<boolean> = this.playingHolder;
  /** In pixels; null until it is known. */
  readonly size: ReadonlySignal<VideoSize | null> = this.sizeHolder;
  /** In seconds. */
  readonly position: ReadonlySignal<number> = this.positionHolder;
  /** In seconds; 0 while unknown and for live streams. */
  readonly duration: ReadonlySignal<number> = this.durationHolder;
  readonly data: Events<StreamData> = this.received;

  constructor(
    readonly address: string,
    private readonly open: OpenSource = openFilm,
  ) {
    const { element } = this;
    element.playsInline = true;
    element.preload = 'auto';
    const { signal } = this.scope;
    const listen = (type: string, listener: () => void) =>
      element.addEventListener(type, listener, { signal });
    listen('loadedmetadata', () => this.measure());
    listen('durationchange', () => this.measure());
    listen('resize', () => this.measure());
    listen('loadeddata', () => {
      // Of a film in an unknown format, browsers play the sound alone. A live stream may begin with its sound.
      if (element.videoWidth === 0 && Number.isFinite(element.duration)) {
        return this.fail(new Error('the browser can show no picture of this video'));
      }
      this.phaseHolder.value = 'ready';
      this.opening?.resolve();
    });
    listen('playing', () => this.goOn(true));
    listen('pause', () => this.goOn(false));
    listen('waiting', () => this.wait());
    listen('timeupdate', () => this.follow());
    listen('seeked', () => this.follow());
    listen('ended', () => {
      this.phaseHolder.value = 'ended';
    });
    listen('error', () => this.fail(new Error(element.error?.message || 'the video cannot be played')));
  }

  /** Opens the address; can be called again. Fails when there is no picture. */
  async prepare(): Promise<void> {
    this.shut();
    const opening = Promise.withResolvers<void>();
    this.opening = opening;
    this.phaseHolder.value = 'opening';
    this.open(this.element, this.address, {
      failed: (error) => this.fail(error),
      ended: () => {
        // A server may accept the connection and send nothing.
        if (this.phaseHolder.peek() === 'opening')
          this.fail(new Error('the stream ended before its first picture'));
        else this.phaseHolder.value = 'ended';
      },
      data: (data) => this.received.emit(data),
    }).then(
      (close) => {
        if (this.opening === opening) this.close = close;
        else close();
      },
      (error) => this.opening === opening && this.fail(error),
    );
    return opening.promise;
  }

  play(): void {
    const { element } = this;
    element.play().catch(({ name }: Error) => {
      if (name !== 'NotAllowedError' || element.muted || this.scope.released) return;
      // Browsers refuse to play sound before the person has touched the page or pressed a key.
      element.muted = true;
      element.play().catch(() => {});
      const { signal } = this.scope;
      for (const type of ['pointerup', 'keyup']) {
        addEventListener(type, () => this.setMuted(this.muted), { once: true, signal });
      }
    });
  }

  pause(): void {
    this.element.pause();
  }

  /** Resolves once the picture at that position is shown. */
  async seek(seconds: number): Promise<void> {
    const { element } = this;
    element.currentTime = seconds;
    const { signal } = this.scope;
    await new Promise<void>((resolve) => {
      element.addEventListener('seeked', () => resolve(), { once: true, signal });
      signal.addEventListener('abort', () => resolve(), { once: true });
    });
  }

  setMuted(muted: boolean): void {
    const { element } = this;
    const running = !element.paused;
    this.muted = muted;
    element.muted = muted;
    if (running && element.paused) this.play(); // before the first touch, browsers pause a video that gets sound
  }

  /** Hiding the picture keeps the sound. */
  setPictureShown(shown: boolean): void {
    this.element.hidden = !shown;
  }

  /** A still of the current picture; null before the first one, or when the server forbids reading it. */
  async takePicture(): Promise<Blob | null> {
    const size = this.sizeHolder.peek();
    if (!size || this.element.readyState < this.element.HAVE_CURRENT_DATA) return null;
    const canvas = new OffscreenCanvas(size.width, size.height);
    canvas.getContext('2d')?.drawImage(this.element, 0, 0);
    return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 }).catch(() => null);
  }

  release(): void {
    this.scope.release();
    this.shut();
    this.element.remove();
  }

  private shut(): void {
    const { opening, close } = this;
    this.opening = undefined;
    this.close = () => {};
    opening?.promise.catch(() => {});
    opening?.reject(new DOMException('closed before it was open', 'AbortError'));
    close();
  }

  private fail(error: Error): void {
    this.phaseHolder.value = 'failed';
    this.opening?.reject(error);
  }

  private measure(): void {
    const { videoWidth: width, videoHeight: height, duration } = this.element;
    const known = this.sizeHolder.peek();
    if (width > 0 && height > 0 && (known?.width !== width || known.height !== height)) {
      this.sizeHolder.value = { width, height };
    }
    this.durationHolder.value = Number.isFinite(duration) ? duration : 0;
  }

  private wait(): void {
    this.scope.drop(this.stopWaiting);
    this.stopWaiting = this.scope.after(STALLED_AFTER_MS, () => {
      this.phaseHolder.value = 'stalled';
    });
  }

  private stopWaiting = () => {};

  private follow(): void {
    const { element } = this;
    this.positionHolder.value = element.currentTime;
    if (!element.paused && element.readyState > element.HAVE_CURRENT_DATA) this.goOn(true);
  }

  private goOn(playing: boolean): void {
    this.scope.drop(this.stopWaiting);
    this.playingHolder.value = playing;
    const phase = this.phaseHolder.peek();
    if (phase === 'stalled' || (phase === 'ended' && playing)) this.phaseHolder.value = 'ready';
  }
}
