import mpegts from 'mpegts.js';
import { delay } from '#core/delay.ts';
import { Scope } from '#core/scope.ts';
import { readByteStream } from '#platform/byte_stream.ts';
import { FlvReader, type StreamData } from './flv_reader.ts';
import type { OpenSource } from './open_source.ts';

/** Seconds of a live stream that may be buffered ahead; beyond that the player skips forward. */
const MAX_AHEAD_SECONDS = 4;
const MIN_AHEAD_SECONDS = 1;
/** Seconds of played video that stay in memory. */
const MAX_BEHIND_SECONDS = 20;
const MIN_BEHIND_SECONDS = 5;

/** Pause between two reads of a running stream. Few large pieces cost less time than many small ones. */
const READ_EVERY_MS = 100;
/** A paused stream keeps loading for this long, because most pauses are short. */
const REST_AFTER_MS = 3000;

mpegts.LoggingControl.applyConfig({ enableAll: false });

/**
 * Opens a live stream in an element. While the video is paused, nothing is loaded. When it plays again, it starts at
 * once with the buffered seconds, until new ones arrive.
 */
export const openLiveStream: OpenSource = async (element, url, events) => {
  const player = mpegts.createPlayer(
    { type: 'flv', isLive: true, url },
    {
      customLoader: class extends StreamLoader {
        constructor() {
          super(element, url, (data) => events.data(data));
        }
      },
      lazyLoad: false,
      autoCleanupSourceBuffer: true,
      autoCleanupMaxBackwardDuration: MAX_BEHIND_SECONDS,
      autoCleanupMinBackwardDuration: MIN_BEHIND_SECONDS,
      liveBufferLatencyChasing: true,
      liveBufferLatencyChasingOnPaused: true,
      liveBufferLatencyMaxLatency: MAX_AHEAD_SECONDS,
      liveBufferLatencyMinRemain: MIN_AHEAD_SECONDS,
    },
  );
  player.on(mpegts.Events.ERROR, (kind, detail) => events.failed(new Error(`${kind}: ${detail}`)));
  player.on(mpegts.Events.LOADING_COMPLETE, () => events.ended());
  player.attachMediaElement(element);
  player.load();
  return () => player.destroy();
};

/**
 * Loads a live stream for the library's player while the video plays. It also reads the data messages of the
 * stream, because the library does not expose them.
 */
class StreamLoader extends mpegts.BaseLoader {
  private readonly scope = new Scope();
  private readonly reader = new FlvReader();
  private connection: AbortController | undefined;
  private received = 0;
  /** Whether there has been a picture. `readyState` cannot tell: it falls again when the player skips forward. */
  private shown = false;
  private stopWaiting = () => {};

  constructor(
    private readonly element: HTMLVideoElement,
    private readonly url: string,
    private readonly emitData: (data: StreamData) => void,
  ) {
    super('stream');
    this._needStash = true;
    const { signal } = this.scope;
    const begin = () => {
      this.shown = true;
      this.follow();
    };
    element.addEventListener('loadeddata', begin, { signal });
    element.addEventListener('play', () => this.follow(), { signal });
    element.addEventListener('pause', () => this.follow(), { signal });
  }

  override open(): void {
    this._status = mpegts.LoaderStatus.kConnecting;
    this.connect();
  }

  override abort(): void {
    this._status = mpegts.LoaderStatus.kComplete;
    this.scope.release();
    this.connection?.abort();
  }

  /** The library calls `abort` only while the stream loads, but this always. */
  override destroy(): void {
    this.abort();
    super.destroy();
  }

  private connect(): void {
    const connection = new AbortController();
    const { signal } = connection;
    this.connection = connection;
    readByteStream(this.url, signal, (bytes) => this.take(bytes, signal)).then(
      () => {
        if (signal.aborted) return;
        this._status = mpegts.LoaderStatus.kComplete;
        this.onComplete(0, this.received - 1);
      },
      ({ message }: Error) => {
        if (signal.aborted) return;
        this._status = mpegts.LoaderStatus.kError;
        this.onError(mpegts.LoaderErrors.EXCEPTION as never, { code: -1, msg: message });
      },
    );
  }

  /** Resolves when the next piece is wanted. */
  private async take(bytes: Uint8Array, signal: AbortSignal): Promise<void> {
    if (signal.aborted) return;
    this._status = mpegts.LoaderStatus.kBuffering;
    const { part, data } = this.reader.read(bytes);
    for (const message of data) this.emitData(message);
    const start = this.received;
    this.received += part.length;
    if (part.length > 0) this.onDataArrival(part.buffer, start, this.received);
    if (this.shown) await delay(READ_EVERY_MS, signal);
  }

  /** Stops loading soon after the video is paused, and connects again when it plays. */
  private follow(): void {
    this.scope.drop(this.stopWaiting);
    if (this.element.paused) {
      if (this.shown) this.stopWaiting = this.scope.after(REST_AFTER_MS, () => this.connection?.abort());
    } else if (this.connection?.signal.aborted) {
      this.reader.reconnect();
      this.connect();
    }
  }
}
