import type { StreamData } from './flv_reader.ts';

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

/** Unloads the element's video; removing the source alone does not stop the download. */
function emptyElement(element: HTMLVideoElement): void {
  element.removeAttribute('src');
  element.load();
}
