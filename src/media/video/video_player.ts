import { Emitter, type Events } from '#core/emitter.ts';
import { decodeJsonMap, type JsonMap } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { StreamData } from './flv_reader.ts';
import { isLiveAddress } from './live_address.ts';
import type { MediaPlayer } from './media_player.ts';

type InnerPlayer = Pick<
  MediaPlayer,
  | 'data'
  | 'pause'
  | 'phase'
  | 'play'
  | 'prepare'
  | 'release'
  | 'setMuted'
  | 'setPictureShown'
  | 'size'
  | 'takePicture'
>;

const RETRIED_AFTER_MS = 5000;
/** A server may accept the connection and send nothing. A live stream has this long to show its first picture. */
const FIRST_PICTURE_MS = 15_000;
/** The same data message is emitted only once within this time. */
const REPEATED_WITHIN_MS = 5000;
const JSON_PAYLOAD = 108;

/**
 * One video, shared by all the views that show it. A live stream that ends, fails or stalls is opened again as
 * long as a view shows it; a film that fails stays closed.
 */
export class VideoPlayer<Inner extends InnerPlayer = MediaPlayer> {
  private readonly scope = new Scope();
  private readonly messages = this.scope.own(new Emitter<JsonMap>());
  private readonly lastMessageHolder = this.scope.own(new ValueHolder<JsonMap | null>(null));
  private readonly openedOnce = Promise.withResolvers<void>();
  private readonly over = Promise.withResolvers<void>();
  private paused = true;
  private muted = false;
  private everOpened = false;
  private openLoop: Promise<void> | undefined;
  private retryWanted = false;
  private skipNextWait = false;
  private endWait: (() => void) | undefined;
  private lastData: { readonly text: string; readonly at: number } | undefined;

  /** Rejects when a film cannot be opened. */
  readonly opened: Promise<void> = this.openedOnce.promise;
  /** Resolves when a film has ended or could not be opened. */
  readonly finished: Promise<void> = this.over.promise;
  /** Data messages that a live stream carries between its pictures. */
  readonly dataMessages: Events<JsonMap> = this.messages;
  /** The last of them, for views that join later. */
  readonly lastMessage: ReadonlySignal<JsonMap | null> = this.lastMessageHolder;
  readonly isLiveSource: boolean;

  constructor(
    readonly key: string,
    readonly source: string,
    readonly media: Inner,
  ) {
    this.isLiveSource = isLiveAddress(source);
    this.opened.catch(() => {}); // callers that await it get the error
    this.scope.own(media.data.listen((data) => this.takeData(data)));
    this.scope.own(media.phase.subscribe(() => this.followPhase()));
    void this.ensureOpen();
  }

  /** Whether the video has ever played. */
  get hasOpened(): boolean {
    return this.everOpened;
  }

  async pause(): Promise<void> {
    if (this.paused) return;
    this.paused = true;
    await this.settled();
    if (!this.scope.released && this.paused) this.media.pause();
  }

  /** Only the last request takes effect: a pause that comes while this waits keeps the video paused. */
  async resume({ muted = false } = {}): Promise<void> {
    this.paused = false;
    this.setMuted(muted);
    await this.settled();
    if (!this.scope.released && !this.paused) this.media.play();
  }

  setMuted(muted: boolean): void {
    this.muted = muted;
    if (!this.scope.released) this.media.setMuted(muted);
  }

  setVideoEnabled(enabled: boolean): void {
    if (!this.scope.released) this.media.setPictureShown(enabled);
  }

  /** Retries at once instead of waiting for the next attempt. */
  cutRetryWait(): void {
    if (this.scope.released || !this.isLiveSource || !this.openLoop) return;
    if (this.endWait) this.endWait();
    else this.skipNextWait = true;
  }

  capturePicture(): Promise<Blob | null> {
    return this.media.takePicture();
  }

  async dispose(): Promise<void> {
    this.scope.release();
    this.endWait?.();
    this.openedOnce.resolve();
    this.media.release();
    await this.openLoop;
  }

  private async settled(): Promise<void> {
    await this.opened.catch(() => {});
    await this.openLoop;
  }

  private ensureOpen(): Promise<void> {
    this.openLoop ??= this.open().finally(() => {
      this.openLoop = undefined;
      this.skipNextWait = false;
      if (this.retryWanted && !this.scope.released) void this.ensureOpen(); // lost again meanwhile
    });
    return this.openLoop;
  }

  private async open(): Promise<void> {
    while (!this.scope.released) {
      if (this.retryWanted) await this.waitBeforeRetry();
      if (this.scope.released) return;
      const wentOn = this.retryWanted && this.media.phase.peek() === 'ready';
      const failure = wentOn ? null : await this.tryOnce();
      if (this.scope.released) return;
      this.retryWanted = failure !== null && this.isLiveSource;
      if (failure && !this.isLiveSource) {
        this.openedOnce.reject(failure);
        this.over.resolve();
        return;
      }
      if (this.retryWanted) continue;
      this.everOpened = true;
      this.media.setMuted(this.muted);
      if (this.paused) this.media.pause();
      else this.media.play();
      this.openedOnce.resolve();
      return;
    }
  }

  private async tryOnce(): Promise<Error | null> {
    const late = Promise.withResolvers<void>();
    const stop = this.isLiveSource ? this.scope.after(FIRST_PICTURE_MS, late.resolve) : () => {};
    const silent = late.promise.then(() => new Error('no picture came in time'));
    const opening = this.media.prepare().then(
      () => null,
      (error: Error) => error,
    );
    const failure = await Promise.race([opening, silent]);
    this.scope.drop(stop);
    return failure;
  }

  private async waitBeforeRetry(): Promise<void> {
    if (!this.skipNextWait) {
      const wait = Promise.withResolvers<void>();
      const timer = setTimeout(wait.resolve, RETRIED_AFTER_MS);
      this.endWait = wait.resolve;
      await wait.promise;
      clearTimeout(timer);
      this.endWait = undefined;
    }
    this.skipNextWait = false;
  }

  private followPhase(): void {
    const phase = this.media.phase.peek();
    if (phase !== 'stalled' && phase !== 'ended' && phase !== 'failed') return;
    if (!this.isLiveSource) {
      if (phase !== 'stalled') this.over.resolve();
    } else if (this.hasOpened) {
      this.retryWanted = true;
      void this.ensureOpen();
    }
  }

  private takeData({ payloadType, bytes }: StreamData): void {
    if (payloadType !== JSON_PAYLOAD) return;
    const json = readJsonMessage(bytes);
    if (!json) return;
    const text = JSON.stringify(json);
    const now = performance.now();
    if (this.lastData?.text === text && now - this.lastData.at < REPEATED_WITHIN_MS) return;
    this.lastData = { text, at: now };
    this.lastMessageHolder.value = json;
    this.messages.emit(json);
  }
}

/** Reads the JSON object within the bytes, whatever surrounds it; null when there is none. */
function readJsonMessage(bytes: Uint8Array): JsonMap | null {
  try {
    const text = new TextDecoder('utf-8', { fatal: true }).decode(
      bytes.subarray(bytes.indexOf(0x7b), bytes.lastIndexOf(0x7d) + 1),
    );
    return decodeJsonMap(JSON.parse(text));
  } catch {
    return null;
  }
}
