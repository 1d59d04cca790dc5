import type { Page } from '#core/paged_list.ts';
import { type Clip, readClip } from '#data/posts/clip.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { transferRequests as wire } from './wire.ts';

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
