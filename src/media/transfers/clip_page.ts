import { allItems, type Page } from '#core/paged_list.ts';
import { type Clip, readClip } from '#data/posts/clip.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { transferRequests as wire } from './wire.ts';

const CLIPS_A_PAGE = 50;

/** Requests a page of a series' published clips, in their order. */
export function requestClipPage(
  gateway: Gateway,
  seriesId: string,
  { position, size }: { position: number; size: number },
  signal: AbortSignal,
): Promise<Page<Clip>> {
  const params = { [wire.seriesId]: seriesId };
  return requestPageWithSize(gateway, {
    path: wire.clipsPath,
    position,
    size,
    params,
    readItem: readClip,
    signal,
  });
}

/** Requests all published clips of a series, in their order. */
export const requestAllClips = (gateway: Gateway, seriesId: string, signal: AbortSignal) =>
  allItems((position) => requestClipPage(gateway, seriesId, { position, size: CLIPS_A_PAGE }, signal));
