import { InOrder } from '#core/in_order.ts';
import { coerceToBool, decodeJsonMap } from '#core/json.ts';
import { allItems, type Page } from '#core/paged_list.ts';
import { holdWindowLock } from '#core/window_lock.ts';
import type { Clip } from '#data/posts/clip.ts';
import { type EditableItem, readEditableItem } from '#data/posts/editable_item.ts';
import { requestAllClips, requestClipPage } from '#media/transfers/clip_page.ts';
import { ask, askOnce, type Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { seriesWire as wire } from '../wire.ts';

/** The values of a series that the person can edit. */
export type SeriesValues = Pick<
  EditableItem,
  'coverUrl' | 'title' | 'description' | 'wholePrice' | 'clipPrice' | 'freeClips'
>;

/** Requests to list, create, edit and delete the signed-in person's series. */
export class SeriesRequests {
  /** The covers of a series that may have been created, although no answer came. */
  private readonly triedCovers = new Set<string>();

  constructor(
    private readonly gateway: Gateway,
    private readonly turns = new InOrder(holdWindowLock),
  ) {}

  fetchEditableItemPage(position: number, signal?: AbortSignal): Promise<Page<EditableItem>> {
    const page = { path: wire.ownPath, position, size: 10, readItem: readEditableItem };
    return requestPageWithSize(this.gateway, { ...page, signal });
  }

  fetchCreateAllowed(signal: AbortSignal): Promise<boolean> {
    const read = (data: unknown) => coerceToBool(decodeJsonMap(data)[wire.allowed]) ?? false;
    return ask(this.gateway, { path: wire.createAllowedPath, signal }, read);
  }

  /**
   * Creates a series. Covers are unique: a series that already has this one, or that of an earlier try, was created by
   * an earlier try.
   */
  async create(values: SeriesValues, signal: AbortSignal): Promise<EditableItem> {
    this.triedCovers.add(values.coverUrl);
    const { items } = await this.fetchEditableItemPage(0, signal);
    const made = items.find(({ coverUrl }) => this.triedCovers.has(coverUrl));
    const call = { path: wire.createPath, params: paramsOf(values), signal };
    const saved = made
      ? await this.save({ ...made, ...values }, signal)
      : await askOnce(this.gateway, call, readEditableItem);
    this.triedCovers.clear(); // the next one is another series
    return saved;
  }

  /**
   * Makes changes to a series as it is now: it may have been changed elsewhere since it was loaded. Returns the series
   * with the changes.
   */
  update(series: EditableItem, changes: Partial<SeriesValues>, signal: AbortSignal): Promise<EditableItem> {
    const update = async () => {
      const present = await this.find(series.id, signal);
      return this.save({ ...series, ...present, ...changes }, signal);
    };
    return this.inTurn(series.id, update, signal);
  }

  /** For work that loads a series and then saves it with a change: no other window saves it in between. */
  inTurn<T>(seriesId: string, work: () => Promise<T>, signal: AbortSignal): Promise<T> {
    return this.turns.run([`present series ${seriesId}`], work, signal);
  }

  /** The series as it is now; undefined when it is gone. */
  async find(seriesId: string, signal: AbortSignal): Promise<EditableItem | undefined> {
    for await (const series of allItems((position) => this.fetchEditableItemPage(position, signal))) {
      if (series.id === seriesId) return series;
    }
    return undefined;
  }

  clipPage(
    seriesId: string,
    page: { position: number; size: number },
    signal: AbortSignal,
  ): Promise<Page<Clip>> {
    return requestClipPage(this.gateway, seriesId, page, signal);
  }

  async allClips(seriesId: string, signal: AbortSignal): Promise<Clip[]> {
    const clips: Clip[] = [];
    for await (const clip of requestAllClips(this.gateway, seriesId, signal)) clips.push(clip);
    return clips;
  }

  /** `places` has the new place of each moved clip by media key; the first place is 0. */
  saveClipOrder(
    seriesId: string,
    places: Readonly<Record<string, number>>,
    signal: AbortSignal,
  ): Promise<void> {
    const params = { [wire.seriesId]: seriesId, [wire.places]: JSON.stringify(places) };
    return ask(this.gateway, { path: wire.orderPath, params, signal, changes: [`clip order ${seriesId}`] });
  }

  deleteClip(seriesId: string, clipId: number): Promise<void> {
    const params = { [wire.seriesId]: seriesId, [wire.clipId]: clipId };
    return ask(this.gateway, { path: wire.deleteClipPath, params, changes: [`clip ${clipId}`] });
  }

  renameClip(seriesId: string, clipId: number, title: string): Promise<void> {
    const params = { [wire.seriesId]: seriesId, [wire.clipId]: clipId, [wire.title]: title };
    return ask(this.gateway, { path: wire.renameClipPath, params, changes: [`clip title ${clipId}`] });
  }

  private async save(series: EditableItem, signal: AbortSignal): Promise<EditableItem> {
    const params = { [wire.seriesId]: series.id, ...paramsOf(series) };
    await ask(this.gateway, { path: wire.updatePath, params, signal, changes: [`series ${series.id}`] });
    return series;
  }
}

const paramsOf = (values: SeriesValues) => ({
  [wire.coverUrl]: values.coverUrl,
  [wire.title]: values.title,
  [wire.description]: values.description ?? '',
  [wire.wholePrice]: values.wholePrice,
  [wire.clipPrice]: values.clipPrice,
  [wire.freeClips]: values.freeClips,
});
