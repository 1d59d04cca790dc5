import { decodeJsonMap, readJsonList, requiredText } from '#core/json.ts';
import type { Page } from '#core/paged_list.ts';
import { type CollectionSummary, readCollectionSummary } from '#data/collection_summary.ts';
import { type ClipPost, readClipPost, readSeriesDetail, type SeriesDetail } from '#data/series.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { seriesViewWire as wire } from './wire.ts';

const PAGE_SIZE = 40;

export function requestSeriesPage(
  gateway: Pick<Gateway, 'request'>,
  position: number,
  signal: AbortSignal,
): Promise<Page<CollectionSummary>> {
  const page = { path: wire.listPath, size: PAGE_SIZE, position, readItem: readCollectionSummary };
  return requestPageWithSize(gateway, { ...page, signal });
}

/** What the service does for those who watch one series. */
export class SeriesRequests {
  constructor(
    private readonly gateway: Pick<Gateway, 'request'>,
    private readonly seriesId: string,
  ) {}

  detail(): Promise<SeriesDetail> {
    const params = { [wire.seriesId]: this.seriesId };
    const call = { kind: 'signed', path: wire.detailPath, params, repeatable: true } as const;
    return this.gateway.request(call, readSeriesDetail);
  }

  clip(clipId: number): Promise<ClipPost> {
    const params = { [wire.seriesId]: this.seriesId, [wire.clipId]: clipId };
    const call = { kind: 'signed', path: wire.clipPath, params, repeatable: true } as const;
    return this.gateway.request(call, readClipPost);
  }

  /** Without a clip the whole series. */
  buy(clipId?: number): Promise<void> {
    const params = { [wire.seriesId]: this.seriesId, [wire.clipId]: clipId };
    return this.gateway.request({ kind: 'signed', path: wire.buyPath, params }, () => {});
  }

  sendItemLike(clipId: number, liked: boolean): Promise<void> {
    const params = { [wire.seriesId]: this.seriesId, [wire.clipId]: clipId, [wire.liked]: liked };
    const call = { kind: 'signed', path: wire.likePath, params, repeatable: true } as const;
    return this.gateway.request(call, () => {});
  }
}

/** The id of a live room to rest in; null when none is open. */
export function requestRoomToVisit(gateway: Pick<Gateway, 'request'>): Promise<string | null> {
  return gateway.request({ kind: 'signed', path: wire.roomPath, repeatable: true }, (data) => {
    const rooms = readJsonList(decodeJsonMap(data)[wire.rooms], (room) =>
      requiredText(decodeJsonMap(room), wire.roomId),
    );
    return rooms[0] ?? null;
  });
}
