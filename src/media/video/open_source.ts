import { delay } from '#core/delay.ts';
import { Scope } from '#core/scope.ts';
import { readByteStream } from '#platform/byte_stream.ts';
import { FlvReader, type StreamData } from './flv_reader.ts';

interface SourceEvents {
  failed(error: Error): void;
  ended(): void;
  data(data: StreamData): void;
}

/** Opens a video in an element; returns the function that closes it. */
export type OpenSource = (
  element: HTMLVideoElement,
  address: string,
  events: SourceEvents,
) => Promise<() => void>;

/** Opens a film. Formats that the browser cannot play use a library, loaded on first use. */
export const openFilm: OpenSource = async (element, address, events) => {
  if (/^https?:[^?#]*\.m3u8($|[?#])/i.test(address)) return openPlaylist(element, address, events);
  element.src = address;
  return () => emptyElement(element);
};

const openPlaylist: OpenSource = async (element, address, events) => {
  const { default: Hls } = await import('hls.js/light');
  const player = new Hls({ enableWorker: false });
  player.on(Hls.Events.ERROR, (_, { fatal, error }) => fatal && events.failed(error));
  player.loadSource(address);
  player.attachMedia(element);
  return () => player.destroy();
};

/** Seconds of a live stream that may be buffered ahead; beyond that the player skips forward. */
const MAX_AHEAD_SECONDS = 4;
const MIN_AHEAD_SECONDS = 1;
/** Seconds of played video that stay in memory. */
const MAX_BEHIND_SECONDS = 20;
const MIN_BEHIND_SECONDS = 5;

/** How often a running stream is read. Each piece costs time, also a small one. */
const READ_EVERY_MS = 100;
/** A paused stream is loaded for this much longer, because most pauses are short. */
const REST_AFTER_MS = 3000;

/**
 * Opens a live stream in an element. While the video is paused, nothing is loaded. It then goes on at once with the
 * seconds that it has, until the new ones arrive.
 */
export const openLiveStream: OpenSource = async (element, url, events) => {
  const { default: mpegts } = await import('mpegts.js');
  mpegts.LoggingControl.applyConfig({ enableAll: false });

  /** The library does not expose the data messages of a stream, so they are read here while it loads. */
  class StreamLoader extends mpegts.BaseLoader {
    private readonly scope = new Scope();
    private readonly reader = new FlvReader();
    private connection: AbortController | undefined;
    private received = 0;
    /** There has been a picture. The element's `readyState` falls again whenever the player skips forward. */
    private shown = false;
    private stopWaiting = () => {};

    constructor() {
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

    private connect(): void {
      const connection = new AbortController();
      const { signal } = connection;
      this.connection = connection;
      readByteStream(url, signal, (bytes) => this.take(bytes, signal)).then(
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
      for (const message of data) events.data(message);
      const start = this.received;
      this.received += part.length;
      if (part.length > 0) this.onDataArrival(part.buffer, start, this.received);
      if (this.shown) await delay(READ_EVERY_MS, signal);
    }

    /** Stops loading soon after the video has stopped, and goes on with it. */
    private follow(): void {
      this.scope.drop(this.stopWaiting);
      if (element.paused) {
        if (this.shown) this.stopWaiting = this.scope.after(REST_AFTER_MS, () => this.connection?.abort());
      } else if (this.connection?.signal.aborted) {
        this.reader.reconnect();
        this.connect();
      }
    }
  }

  const player = mpegts.createPlayer(
    { type: 'flv', isLive: true, url },
    {
      customLoader: StreamLoader,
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

/** Unloads the element's video; removing the source alone does not stop the download. */
function emptyElement(element: HTMLVideoElement): void {
  element.removeAttribute('src');
  element.load();
}
