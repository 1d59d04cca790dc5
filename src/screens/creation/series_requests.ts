import { coerceToBool, decodeJsonMap } from '#core/json.ts';
import type { JsonValue } from '#core/json_value.ts';
import type { Page } from '#core/paged_list.ts';
import type { Clip } from '#data/clip.ts';
import { type EditableItem, readEditableItem } from '#data/editable_item.ts';
import { requestClipPage } from '#media/transfers/clip_page.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { seriesWire as wire } from './wire.ts';

/** What the person says about a series; `EditableItem` has the rest. */
export type SeriesValues = Pick<
  EditableItem,
  'coverUrl' | 'title' | 'description' | 'wholePrice' | 'clipPrice' | 'freeClips'
>;

/** What the service does with the series that the signed-in person makes. */
export class SeriesRequests {
  constructor(private readonly gateway: Pick<Gateway, 'request'>) {}

  fetchEditableItemPage(position: number, signal?: AbortSignal): Promise<Page<EditableItem>> {
    const page = { path: wire.ownPath, position, size: 10, readItem: readEditableItem };
    return requestPageWithSize(this.gateway, { ...page, signal });
  }

  fetchCreateAllowed(signal: AbortSignal): Promise<boolean> {
    const call = { kind: 'signed', path: wire.createAllowedPath, signal, repeatable: true } as const;
    return this.gateway.request(call, (data) => coerceToBool(decodeJsonMap(data)[wire.allowed]) ?? false);
  }

  /** Each series has a cover of its own: one that has this already was made by an earlier try. */
  async create(values: SeriesValues): Promise<EditableItem> {
    const { items } = await this.fetchEditableItemPage(0);
    const made = items.find(({ coverUrl }) => coverUrl === values.coverUrl);
    if (made) {
      await this.update(made.id, values);
      return { ...made, ...values };
    }
    const call = { kind: 'signed', path: wire.createPath, params: paramsOf(values) } as const;
    return this.gateway.request(call, readEditableItem);
  }

  update(seriesId: string, values: SeriesValues): Promise<void> {
    return this.change(wire.updatePath, { [wire.seriesId]: seriesId, ...paramsOf(values) });
  }

  clipPage(
    seriesId: string,
    page: { position: number; size: number },
    signal: AbortSignal,
  ): Promise<Page<Clip>> {
    return requestClipPage(this.gateway, seriesId, page, signal);
  }

  /** `places` tells the place of each clip that moved, by its media key, 0 for the first. */
  saveClipOrder(seriesId: string, places: Readonly<Record<string, number>>): Promise<void> {
    const params = { [wire.seriesId]: seriesId, [wire.places]: JSON.stringify(places) };
    return this.change(wire.orderPath, params);
  }

  deleteClip(seriesId: string, clipId: number): Promise<void> {
    return this.change(wire.deleteClipPath, { [wire.seriesId]: seriesId, [wire.clipId]: clipId });
  }

  renameClip(seriesId: string, clipId: number, title: string): Promise<void> {
    const params = { [wire.seriesId]: seriesId, [wire.clipId]: clipId, [wire.title]: title };
    return this.change(wire.renameClipPath, params);
  }

  /** Changes that are the same when they come twice. */
  private change(path: string, params: Readonly<Record<string, JsonValue>>): Promise<void> {
    return this.gateway.request({ kind: 'signed', path, params, repeatable: true }, () => {});
  }
}

const paramsOf = (values: SeriesValues) => ({
  [wire.coverUrl]: values.coverUrl,
  [wire.title]: values.title,
  [wire.description]: values.description,
  [wire.wholePrice]: values.wholePrice,
  [wire.clipPrice]: values.clipPrice,
  [wire.freeClips]: values.freeClips,
});
