import { retryLoad } from '#core/retry_load.ts';

/** Preloads a picture. Resolves once it can be shown without a delay. */
export function loadPicture(url: string): Promise<void> {
  const load = () => {
    const picture = new Image();
    picture.src = url;
    return picture.decode();
  };
  return retryLoad(load, { signal: new AbortController().signal, tries: 4, pauseMs: 100 });
}
