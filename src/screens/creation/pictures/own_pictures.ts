import type { AccountStateStore } from '#account/account_state_store.ts';
import { decodeJsonMap, optionalInt, readJsonList, requiredInt, requiredText } from '#core/json.ts';
import { END_OF_LIST, LoadOutcome, PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import { pictureWire as wire } from '../wire.ts';

export interface GalleryPhoto {
  /** Unique among the person's own pictures, or among the presets. */
  readonly id: number;
  /** Uploaded by the person. */
  readonly own: boolean;
  readonly url: string;
  /** The service's review of an own picture. Null when others can see it. */
  readonly review: 'pending' | 'refused' | null;
}

export const MAX_OWN_PICTURES = 10;

const ownPictures = ['own pictures'];
const profilePicture = ['profile picture'];

/** The profile pictures that a person can choose from: the service's presets and their own. */
export class OwnPictures {
  private readonly scope = new Scope();
  private readonly selectedHolder = this.scope.own(new ValueHolder<GalleryPhoto | null>(null));
  private readonly pendingFilesHolder = this.scope.own(new ValueHolder<readonly File[]>([]));

  readonly selected: ReadonlySignal<GalleryPhoto | null> = this.selectedHolder;
  readonly presets = this.scope.own(this.listOf(wire.presetsPath, false));
  readonly own = this.scope.own(this.listOf(wire.ownPath, true));
  /** Files that are being uploaded, in the order of adding. */
  readonly pendingFiles: ReadonlySignal<readonly File[]> = this.pendingFilesHolder;

  constructor(
    private readonly gateway: Gateway,
    private readonly account: Pick<AccountStateStore, 'change' | 'refreshCurrentUser'>,
  ) {}

  /** The presets stay as they are: the service would offer other ones, under the finger of somebody who is choosing. */
  refreshIfStale(): void {
    if (!this.presets.state.peek().loaded) void this.presets.refreshIfStale();
    void this.own.refreshIfStale();
  }

  selectPhoto(photo: GalleryPhoto | null): void {
    this.selectedHolder.value = photo;
  }

  isSelected({ id, own }: GalleryPhoto): boolean {
    const selected = this.selectedHolder.value;
    return selected?.id === id && selected.own === own;
  }

  /** Loads other presets; the service offers different ones each time. */
  async refreshPresetPhotos(): Promise<void> {
    if ((await this.presets.refresh()) === LoadOutcome.failure) throw this.presets.state.peek().error;
  }

  addFile(file: File): void {
    this.pendingFilesHolder.update((files) => [...files, file]);
  }

  discardFile(file: File): void {
    this.pendingFilesHolder.update((files) => files.filter((one) => one !== file));
  }

  async savePictureAddress(url: string, signal: AbortSignal): Promise<void> {
    const params = { [wire.url]: url };
    await ask(this.gateway, { path: wire.addPath, params, signal, changes: ownPictures });
  }

  /** Replaces the file with its uploaded picture. */
  async onPendingUploaded(file: File): Promise<void> {
    let outcome = await this.own.refresh();
    // After another upload a newer answer is on its way, which includes this picture.
    if (outcome === LoadOutcome.nothing) outcome = await this.own.refreshIfStale();
    if (outcome === LoadOutcome.failure) throw this.own.state.peek().error;
    this.discardFile(file);
  }

  async deleteMyPhoto(photo: GalleryPhoto): Promise<void> {
    const params = { [wire.id]: photo.id };
    await ask(this.gateway, { path: wire.deletePath, params, changes: ownPictures });
    if (this.isSelected(photo)) this.selectedHolder.value = null;
    this.own.change((photos) => photos.filter(({ id }) => id !== photo.id));
  }

  async applySelectedPhoto(): Promise<void> {
    const photo = this.selectedHolder.peek();
    if (!photo) return;
    const params = { [wire.id]: photo.id, [wire.list]: photo.own ? wire.ownList : wire.presetList };
    await ask(this.gateway, { path: wire.usePath, params, changes: profilePicture });
    // Who has left the page may have chosen another picture, or signed out.
    if (this.scope.released) return void this.account.refreshCurrentUser().catch(() => {});
    this.account.change({ avatarUrl: photo.url });
    this.selectedHolder.value = null;
  }

  release(): void {
    this.scope.release();
  }

  private listOf(path: string, own: boolean): PagedList<GalleryPhoto> {
    return new PagedList({
      load: async (_, signal) => ({
        items: await ask(this.gateway, { path, signal }, readPhotos(own)),
        next: END_OF_LIST,
      }),
    });
  }
}

const reviews = new Map<number | null, GalleryPhoto['review']>([
  [0, 'pending'],
  [4, 'refused'],
]);

const readPhotos = (own: boolean) => (data: unknown) =>
  readJsonList(data, (item): GalleryPhoto => {
    const map = decodeJsonMap(item);
    return {
      id: requiredInt(map, wire.id),
      own,
      url: requiredText(map, wire.url),
      review: reviews.get(optionalInt(map, wire.status)) ?? null,
    };
  });
