import { readByteStream } from '#platform/byte_stream.ts';
import { FlvDataReader, type StreamData } from './flv_data.ts';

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

/** Opens a live stream in an element. */
export const openLiveStream: OpenSource = async (element, url, events) => {
  const { default: mpegts } = await import('mpegts.js');
  mpegts.LoggingControl.applyConfig({ enableAll: false });

  /** The library does not expose the data messages of a stream, so they are read here while it loads. */
  class StreamLoader extends mpegts.BaseLoader {
    private readonly aborter = new AbortController();
    private readonly data = new FlvDataReader();
    private received = 0;

    constructor() {
      super('stream');
      this._needStash = true;
    }

    override open(): void {
      this._status = mpegts.LoaderStatus.kConnecting;
      readByteStream(url, this.aborter.signal, (bytes) => this.take(bytes)).then(
        () => {
          this._status = mpegts.LoaderStatus.kComplete;
          this.onComplete(0, this.received - 1);
        },
        ({ message }: Error) => {
          if (this.aborter.signal.aborted) return;
          this._status = mpegts.LoaderStatus.kError;
          this.onError(mpegts.LoaderErrors.EXCEPTION as never, { code: -1, msg: message });
        },
      );
    }

    override abort(): void {
      this._status = mpegts.LoaderStatus.kComplete;
      this.aborter.abort();
    }

    private take(bytes: Uint8Array<ArrayBuffer>): void {
      if (this.aborter.signal.aborted) return;
      this._status = mpegts.LoaderStatus.kBuffering;
      for (const data of this.data.read(bytes)) events.data(data);
      const start = this.received;
      this.received += bytes.length;
      this.onDataArrival(bytes.buffer, start, this.received);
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
