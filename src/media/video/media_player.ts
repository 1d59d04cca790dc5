import { Completion } from '#core/completion.ts';
import { Emitter, type Events } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { StreamData } from './flv_data.ts';
import { type OpenSource, openFilm } from './open_source.ts';

/** `stalled`: nothing has come for a while, though it should play. */
export type MediaPhase = 'opening' | 'ready' | 'stalled' | 'ended' | 'failed';

export interface VideoSize {
  readonly width: number;
  readonly height: number;
}

const STALLED_AFTER_MS = 3000;

/** Plays one address in an element of its own. */
export class MediaPlayer {
  private readonly scope = new Scope();
  private readonly current = this.scope.own(new ValueHolder<MediaPhase>('opening'));
  private readonly isPlaying = this.scope.own(new ValueHolder(false));
  private readonly pictureSize = this.scope.own(new ValueHolder<VideoSize | null>(null));
  private readonly seconds = this.scope.own(new ValueHolder(0));
  private readonly length = this.scope.own(new ValueHolder(0));
  private readonly received = this.scope.own(new Emitter<StreamData>());
  private opening: Completion | undefined;
  private close = () => {};
  private muted = false;

  readonly element = document.createElement('video');
  readonly phase: ReadonlySignal<MediaPhase> = this.current;
  readonly playing: ReadonlySignal<boolean> = this.isPlaying;
  /** None until it is known. */
  readonly size: ReadonlySignal<VideoSize | null> = this.pictureSize;
  /** In seconds. */
  readonly position: ReadonlySignal<number> = this.seconds;
  /** In seconds; 0 while it is unknown, and for what has no end. */
  readonly duration: ReadonlySignal<number> = this.length;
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
      this.current.value = 'ready';
      this.opening?.resolve();
    });
    listen('playing', () => this.goOn(true));
    listen('pause', () => this.goOn(false));
    listen('waiting', () => this.wait());
    listen('timeupdate', () => this.follow());
    listen('seeked', () => this.follow());
    listen('ended', () => {
      this.current.value = 'ended';
    });
    listen('error', () => this.fail(new Error(element.error?.message || 'the video cannot be played')));
  }

  /** Opens the address, also again. Fails when no picture can be had. */
  async prepare(): Promise<void> {
    this.shut();
    const opening = new Completion();
    this.opening = opening;
    this.current.value = 'opening';
    this.open(this.element, this.address, {
      failed: (error) => this.fail(error),
      ended: () => {
        // A server may take the call and send nothing.
        if (this.current.peek() === 'opening')
          this.fail(new Error('the stream ended before its first picture'));
        else this.current.value = 'ended';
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
      // Nothing may be heard before the person has touched the page.
      element.muted = true;
      element.play().catch(() => {});
      const { signal } = this.scope;
      addEventListener('pointerup', () => this.setMuted(this.muted), { once: true, signal });
    });
  }

  pause(): void {
    this.element.pause();
  }

  /** Ends once the picture there is shown. */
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
    this.muted = muted;
    this.element.muted = muted;
  }

  /** Without its picture it can still be heard. */
  setPictureShown(shown: boolean): void {
    this.element.hidden = !shown;
  }

  /** The picture that is shown now; none before the first, or when the server keeps its pictures to itself. */
  async takePicture(): Promise<Blob | null> {
    const size = this.pictureSize.peek();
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
    this.current.value = 'failed';
    this.opening?.reject(error);
  }

  private measure(): void {
    const { videoWidth: width, videoHeight: height, duration } = this.element;
    const known = this.pictureSize.peek();
    if (width > 0 && height > 0 && (known?.width !== width || known.height !== height)) {
      this.pictureSize.value = { width, height };
    }
    this.length.value = Number.isFinite(duration) ? duration : 0;
  }

  private wait(): void {
    this.scope.drop(this.stopWaiting);
    this.stopWaiting = this.scope.after(STALLED_AFTER_MS, () => {
      this.current.value = 'stalled';
    });
  }

  private stopWaiting = () => {};

  private follow(): void {
    const { element } = this;
    this.seconds.value = element.currentTime;
    if (!element.paused && element.readyState > element.HAVE_CURRENT_DATA) this.goOn(true);
  }

  private goOn(playing: boolean): void {
    this.scope.drop(this.stopWaiting);
    this.isPlaying.value = playing;
    const phase = this.current.peek();
    if (phase === 'stalled' || (phase === 'ended' && playing)) this.current.value = 'ready';
  }
}
