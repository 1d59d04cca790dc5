import { decodeJsonMap, readJsonList, requiredText } from '#core/json.ts';
import type { Page } from '#core/paged_list.ts';
import type { RoomId } from '#data/ids.ts';
import { type CollectionSummary, readCollectionSummary } from '#data/posts/collection_summary.ts';
import { type ClipPost, readClipPost, readSeriesDetail, type SeriesDetail } from '#data/posts/series.ts';
import { ask, askOnce, type Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { seriesViewWire as wire } from './wire.ts';

const PAGE_SIZE = 40;

export function requestSeriesPage(
  gateway: Gateway,
  position: number,
  signal: AbortSignal,
): Promise<Page<CollectionSummary>> {
  const page = { path: wire.listPath, size: PAGE_SIZE, position, readItem: readCollectionSummary };
  return requestPageWithSize(gateway, { ...page, signal });
}

/** Requests of the page that plays a series. */
export class SeriesViewerRequests {
  constructor(
    private readonly gateway: Gateway,
    private readonly seriesId: string,
  ) {}

  detail(): Promise<SeriesDetail> {
    const params = { [wire.seriesId]: this.seriesId };
    return ask(this.gateway, { path: wire.detailPath, params }, readSeriesDetail);
  }

  clip(clipId: number): Promise<ClipPost> {
    const params = { [wire.seriesId]: this.seriesId, [wire.clipId]: clipId };
    return ask(this.gateway, { path: wire.clipPath, params }, readClipPost);
  }

  /** Buys one clip, or the `WHOLE_SERIES`. */
  buy(clipId: number): Promise<void> {
    const params = { [wire.seriesId]: this.seriesId, [wire.clipId]: clipId };
    return askOnce(this.gateway, { path: wire.buyPath, params });
  }

  sendItemLike(clipId: number, liked: boolean): Promise<void> {
    const params = { [wire.seriesId]: this.seriesId, [wire.clipId]: clipId, [wire.liked]: liked };
    return ask(this.gateway, {
      kind: 'plain',
      path: wire.likePath,
      params,
      changes: [`like ${this.seriesId} ${clipId}`],
      replaces: true,
    });
  }
}

/** Returns the id of an open live room to suggest; null when there is none. */
export function requestRoomToVisit(gateway: Gateway): Promise<RoomId | null> {
  return ask(gateway, { path: wire.roomPath }, (data) => {
    const rooms = readJsonList(decodeJsonMap(data)[wire.rooms], (room) =>
      requiredText(decodeJsonMap(room), wire.roomId),
    );
    return rooms[0] ?? null;
  });
}
