import { readByteStream } from '#platform/byte_stream.ts';
import { FlvDataReader, type StreamData } from './flv_data.ts';

interface SourceEvents {
  failed(error: Error): void;
  ended(): void;
  data(data: StreamData): void;
}

/** Returns the function that closes it again. */
export type OpenSource = (
  element: HTMLVideoElement,
  address: string,
  events: SourceEvents,
) => Promise<() => void>;

/** Gives an element a film. What it cannot read by itself comes through a library, loaded when first needed. */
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

/** So much of a live stream may wait to be shown, in seconds; beyond it the player leaps forward. */
const MOST_WAITING = 4;
const LEAST_WAITING = 1;
/** So much of what was shown is kept. */
const MOST_KEPT = 20;
const LEAST_KEPT = 5;

/** Gives an element a live stream. */
export const openLiveStream: OpenSource = async (element, url, events) => {
  const { default: mpegts } = await import('mpegts.js');
  mpegts.LoggingControl.applyConfig({ enableAll: false });

  /** The library keeps the data between the pictures to itself, so the stream is read here. */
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
      autoCleanupMaxBackwardDuration: MOST_KEPT,
      autoCleanupMinBackwardDuration: LEAST_KEPT,
      liveBufferLatencyChasing: true,
      liveBufferLatencyChasingOnPaused: true,
      liveBufferLatencyMaxLatency: MOST_WAITING,
      liveBufferLatencyMinRemain: LEAST_WAITING,
    },
  );
  player.on(mpegts.Events.ERROR, (kind, detail) => events.failed(new Error(`${kind}: ${detail}`)));
  player.on(mpegts.Events.LOADING_COMPLETE, () => events.ended());
  player.attachMediaElement(element);
  player.load();
  return () => player.destroy();
};

/** Without it an element goes on loading. */
function emptyElement(element: HTMLVideoElement): void {
  element.removeAttribute('src');
  element.load();
}
