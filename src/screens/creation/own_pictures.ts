import type { AccountStateStore } from '#account/account_state_store.ts';
import { decodeJsonMap, optionalInt, readJsonList, requiredInt, requiredText } from '#core/json.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import { pictureWire as wire } from './wire.ts';

export interface GalleryPhoto {
  readonly id: number;
  readonly url: string;
  /** Of an own one, while others may not see it. */
  readonly hindrance: 'waits' | 'refused' | null;
}

export const MOST_OWN_PICTURES = 10;

const LONGEST_PAUSE_MS = 5000;

/** The pictures of which the person chooses the one that shows them to others. */
export class OwnPictures {
  private readonly scope = new Scope();
  private readonly chosen = this.scope.own(new ValueHolder<GalleryPhoto | null>(null));
  private readonly offered = this.scope.own(new ValueHolder<readonly GalleryPhoto[] | null>(null));
  private readonly kept = this.scope.own(new ValueHolder<readonly GalleryPhoto[] | null>(null));
  private readonly arriving = this.scope.own(new ValueHolder<readonly File[]>([]));
  private lastStep: Promise<unknown> = Promise.resolve();

  readonly selected: ReadonlySignal<GalleryPhoto | null> = this.chosen;
  /** Null until they are here. */
  readonly presetPhotos: ReadonlySignal<readonly GalleryPhoto[] | null> = this.offered;
  readonly myPhotos: ReadonlySignal<readonly GalleryPhoto[] | null> = this.kept;
  /** On their way to the person's own, in the order of adding. */
  readonly pendingFiles: ReadonlySignal<readonly File[]> = this.arriving;

  constructor(
    private readonly gateway: Pick<Gateway, 'request'>,
    private readonly account: Pick<AccountStateStore, 'change'>,
  ) {}

  start(): void {
    const options = {
      pauseMs: (failed: number) => Math.min(failed * 1000, LONGEST_PAUSE_MS),
      signal: this.scope.signal, // for as long as the person looks at the empty places
    };
    for (const load of [() => this.refreshPresetPhotos(), () => this.fetchMyPhotos()]) {
      retryLoad(load, options).catch(() => {}); // the page has gone
    }
  }

  selectPhoto(photo: GalleryPhoto | null): void {
    this.chosen.value = photo;
  }

  /** Other ones are offered each time. */
  async refreshPresetPhotos(): Promise<void> {
    this.offered.value = await ask(this.gateway, { path: wire.presetsPath }, readPhotos);
  }

  addFile(file: File): void {
    this.arriving.update((files) => [...files, file]);
  }

  discardFile(file: File): void {
    this.arriving.update((files) => files.filter((one) => one !== file));
  }

  async savePictureAddress(url: string): Promise<void> {
    await ask(this.gateway, { path: wire.addPath, params: { [wire.url]: url } });
  }

  /** Its picture takes the place of the file. */
  async onPendingUploaded(file: File): Promise<void> {
    await this.fetchMyPhotos();
    this.discardFile(file);
  }

  deleteMyPhoto({ id }: GalleryPhoto): Promise<void> {
    return this.inTurn(async () => {
      await ask(this.gateway, { path: wire.deletePath, params: { [wire.id]: id } });
      if (this.chosen.peek()?.id === id) this.chosen.value = null;
      this.kept.update((photos) => photos?.filter((photo) => photo.id !== id) ?? null);
    });
  }

  async applySelectedPhoto(): Promise<void> {
    const photo = this.chosen.peek();
    if (!photo) return;
    await ask(this.gateway, { path: wire.usePath, params: { [wire.id]: photo.id } });
    this.account.change({ avatarUrl: photo.url });
    this.chosen.value = null;
  }

  release(): void {
    this.scope.release();
  }

  private fetchMyPhotos(): Promise<void> {
    return this.inTurn(async () => {
      this.kept.value = await ask(this.gateway, { path: wire.ownPath }, readPhotos);
    });
  }

  /** Of two answers about the person's own pictures, the later one is to stay. */
  private inTurn(step: () => Promise<void>): Promise<void> {
    const taken = this.lastStep.then(step);
    this.lastStep = taken.catch(() => {});
    return taken;
  }
}

const hindrances = new Map<number | null, GalleryPhoto['hindrance']>([
  [0, 'waits'],
  [4, 'refused'],
]);

function readPhotos(data: unknown): GalleryPhoto[] {
  return readJsonList(data, (item) => {
    const map = decodeJsonMap(item);
    return {
      id: requiredInt(map, wire.id),
      url: requiredText(map, wire.url),
      hindrance: hindrances.get(optionalInt(map, wire.status)) ?? null,
    };
  });
}
