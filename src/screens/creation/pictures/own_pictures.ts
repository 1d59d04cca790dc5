import type { AccountStateStore } from '#account/account_state_store.ts';
import { decodeJsonMap, optionalInt, readJsonList, requiredInt, requiredText } from '#core/json.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { ask, type Gateway, isLasting } from '#net/gateway.ts';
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

const MAX_RETRY_PAUSE_MS = 5000;

/** The profile pictures that a person can choose from: the service's presets and their own. */
export class OwnPictures {
  private readonly scope = new Scope();
  private readonly selectedHolder = this.scope.own(new ValueHolder<GalleryPhoto | null>(null));
  private readonly presetPhotosHolder = this.scope.own(new ValueHolder<readonly GalleryPhoto[] | null>(null));
  private readonly myPhotosHolder = this.scope.own(new ValueHolder<readonly GalleryPhoto[] | null>(null));
  private readonly pendingFilesHolder = this.scope.own(new ValueHolder<readonly File[]>([]));
  private lastStep: Promise<unknown> = Promise.resolve();

  readonly selected: ReadonlySignal<GalleryPhoto | null> = this.selectedHolder;
  /** Null until they are loaded. */
  readonly presetPhotos: ReadonlySignal<readonly GalleryPhoto[] | null> = this.presetPhotosHolder;
  readonly myPhotos: ReadonlySignal<readonly GalleryPhoto[] | null> = this.myPhotosHolder;
  /** Files that are being uploaded, in the order of adding. */
  readonly pendingFiles: ReadonlySignal<readonly File[]> = this.pendingFilesHolder;

  constructor(
    private readonly gateway: Pick<Gateway, 'request'>,
    private readonly account: Pick<AccountStateStore, 'change'>,
  ) {}

  start(): void {
    const options = {
      pauseMs: (failed: number) => Math.min(failed * 1000, MAX_RETRY_PAUSE_MS),
      signal: this.scope.signal, // retries as long as the page is open
      unless: isLasting,
    };
    for (const load of [() => this.refreshPresetPhotos(), () => this.fetchMyPhotos()]) {
      retryLoad(load, options).catch(() => {}); // the page was closed, or the service refused
    }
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
    this.presetPhotosHolder.value = await ask(this.gateway, { path: wire.presetsPath }, readPhotos(false));
  }

  addFile(file: File): void {
    this.pendingFilesHolder.update((files) => [...files, file]);
  }

  discardFile(file: File): void {
    this.pendingFilesHolder.update((files) => files.filter((one) => one !== file));
  }

  async savePictureAddress(url: string): Promise<void> {
    await ask(this.gateway, { path: wire.addPath, params: { [wire.url]: url } });
  }

  /** Replaces the file with its uploaded picture. */
  async onPendingUploaded(file: File): Promise<void> {
    await this.fetchMyPhotos();
    this.discardFile(file);
  }

  deleteMyPhoto(photo: GalleryPhoto): Promise<void> {
    const { id } = photo;
    return this.inTurn(async () => {
      await ask(this.gateway, { path: wire.deletePath, params: { [wire.id]: id } });
      if (this.isSelected(photo)) this.selectedHolder.value = null;
      this.myPhotosHolder.update((photos) => photos?.filter((photo) => photo.id !== id) ?? null);
    });
  }

  async applySelectedPhoto(): Promise<void> {
    const photo = this.selectedHolder.peek();
    if (!photo) return;
    const list = photo.own ? wire.ownList : wire.presetList;
    await ask(this.gateway, { path: wire.usePath, params: { [wire.id]: photo.id, [wire.list]: list } });
    this.account.change({ avatarUrl: photo.url });
    this.selectedHolder.value = null;
  }

  release(): void {
    this.scope.release();
  }

  private fetchMyPhotos(): Promise<void> {
    return this.inTurn(async () => {
      this.myPhotosHolder.value = await ask(this.gateway, { path: wire.ownPath }, readPhotos(true));
    });
  }

  /** Runs one step after another, so that the latest answer about the own pictures is the one that stays. */
  private inTurn(step: () => Promise<void>): Promise<void> {
    const taken = this.lastStep.then(step);
    this.lastStep = taken.catch(() => {});
    return taken;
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
