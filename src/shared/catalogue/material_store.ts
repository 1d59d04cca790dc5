import { joinPending } from '#core/async_cache.ts';
import type { MediaRef } from '#data/media_ref.ts';
import type { FileStorage, HttpClient } from '#platform/platform.ts';
import { type AlphaVideoLayout, readAlphaVideoLayout } from '#ui_kit/animation/alpha_video_layout.ts';
import type { AnimationWorker, LoadedMovie } from '#ui_kit/animation/animation_worker.ts';
import { cacheKeyForUrl } from '#ui_kit/animation/cache_key.ts';
import { downloadFile } from './file_download.ts';

const FOLDER = 'Materials';
const MOVIE = '.svga';
const VIDEO = '.mp4';

/** Identifies who uses a movie, usually a view's controller. */
type MovieOwner = object;

/** A video with transparency that the page can play. */
export interface AnimationVideo {
  readonly url: string;
  /** Null when the file does not contain one. */
  readonly layout: AlphaVideoLayout | null;
}

/**
 * Downloads animations and keeps their files on the device. Views that show the same movie share it; it is
 * released with the last of them.
 */
export class MaterialStore {
  private readonly movieLoads = new Map<
    string,
    { result: Promise<LoadedMovie | null>; movie?: LoadedMovie }
  >();
  private readonly ownersByKey = new Map<string, Set<MovieOwner>>();
  private readonly videos = new Map<string, Promise<AnimationVideo | null>>();

  constructor(
    private readonly files: FileStorage,
    private readonly http: HttpClient,
    private readonly decoder: Pick<AnimationWorker, 'decodeMovie'>,
  ) {}

  /**
   * Returns the movie if it is loaded, otherwise a promise of it. Resolves to null for a file without a
   * movie.
   */
  acquireMovie(owner: MovieOwner, material: MediaRef): LoadedMovie | Promise<LoadedMovie | null> {
    const key = cacheKeyForUrl(material.address);
    const owners = this.ownersByKey.get(key) ?? new Set();
    this.ownersByKey.set(key, owners.add(owner));
    const known = this.movieLoads.get(key);
    if (known) return known.movie ?? known.result;
    const result = this.loadMovieFromMaterial(material);
    const load: { result: typeof result; movie?: LoadedMovie } = { result };
    this.movieLoads.set(key, load);
    const arrive = (movie: LoadedMovie | null) => {
      if (this.movieLoads.get(key) !== load) movie?.release();
      else if (movie) load.movie = movie;
      else this.movieLoads.delete(key); // the next call tries again
    };
    result.then(arrive, () => arrive(null));
    return result;
  }

  /** Like `acquireMovie`, for a movie of which only the address is known. */
  startDownloadWithDefaultMode(
    owner: MovieOwner,
    address: string,
  ): LoadedMovie | Promise<LoadedMovie | null> {
    return this.acquireMovie(owner, { address, fileKind: 'movie' });
  }

  /** Releases all movies of the owner that nobody else uses. */
  releaseMaterialSubscriptions(owner: MovieOwner): void {
    for (const [key, owners] of this.ownersByKey) {
      if (!owners.delete(owner) || owners.size > 0) continue;
      this.ownersByKey.delete(key);
      this.movieLoads.get(key)?.movie?.release();
      this.movieLoads.delete(key);
    }
  }

  /** Returns the video of a material; null if it has none. */
  resolveAnimationFile(material: MediaRef): Promise<AnimationVideo | null> {
    return joinPending(this.videos, cacheKeyForUrl(material.address), () =>
      this.openMaterial(material, 'vap', VIDEO, (path) => this.openVideo(path)),
    );
  }

  /** Whether the movie's file is on this device. */
  async isMovieStored({ address, fileKind }: MediaRef): Promise<boolean> {
    const key = cacheKeyForUrl(address);
    const path = fileKind === 'archive' ? await this.findInArchive(key, MOVIE) : storedFile(key, MOVIE);
    return path !== null && ((await this.files.size('cache', path)) ?? 0) > 0;
  }

  /** Returns the movie of a material; null if it has none. */
  loadMovieFromMaterial(material: MediaRef): Promise<LoadedMovie | null> {
    return this.openMaterial(material, 'movie', MOVIE, (path) => this.openMovie(path));
  }

  /** Opens the material's file with `open`. Downloads it if it is missing or cannot be opened. */
  private async openMaterial<T>(
    { address, fileKind }: MediaRef,
    ownKind: MediaRef['fileKind'],
    ending: string,
    open: (path: string) => Promise<T | null>,
  ): Promise<T | null> {
    const key = cacheKeyForUrl(address);
    if (fileKind === ownKind) {
      const path = storedFile(key, ending);
      const stored = await open(path);
      if (stored) return stored;
      await this.files.write('cache', path, await downloadFile(this.http, address));
      return open(path);
    }
    if (fileKind !== 'archive') return null;
    const known = await this.findInArchive(key, ending);
    const stored = known === null ? null : await open(known);
    if (stored) return stored;
    const fetched = await this.fetchArchive(key, address, ending);
    return fetched === null ? null : open(fetched);
  }

  /** Opens a stored video. Removes the file if it is not one. */
  private async openVideo(path: string): Promise<AnimationVideo | null> {
    const file = await this.files.read('cache', path);
    if (!file) return null;
    if (isMp4(file)) return { url: this.files.url('cache', path), layout: readAlphaVideoLayout(file) };
    await this.files.remove('cache', path);
    return null;
  }

  /** Opens a stored movie. Removes the file if it cannot be decoded. */
  private async openMovie(path: string): Promise<LoadedMovie | null> {
    const file = await this.files.read('cache', path);
    if (!file) return null;
    try {
      return await this.decoder.decodeMovie(file);
    } catch (error) {
      console.warn('a movie could not be read', error);
      await this.files.remove('cache', path);
      return null;
    }
  }

  private async findInArchive(key: string, ending: string): Promise<string | null> {
    const name = (await this.files.list('cache', archiveFolder(key))).find((one) => one.endsWith(ending));
    return name === undefined ? null : `${archiveFolder(key)}/${name}`;
  }

  private async fetchArchive(key: string, address: string, ending: string): Promise<string | null> {
    const { unpackArchive } = await import('./unpack_archive.ts'); // few materials are archives
    const entries = await unpackArchive(await downloadFile(this.http, address), [MOVIE, VIDEO]);
    for (const [at, { ending: kind, content }] of entries.entries()) {
      await this.files.write('cache', `${archiveFolder(key)}/${at}${kind}`, content);
    }
    return this.findInArchive(key, ending);
  }
}

const storedFile = (key: string, ending: string) => `${FOLDER}/${key}${ending}`;
const archiveFolder = (key: string) => `${FOLDER}-${key}`;

/** An MP4 file begins with a box named `ftyp`, after four bytes for its size. */
const isMp4 = (file: Uint8Array) => String.fromCharCode(...file.subarray(4, 8)) === 'ftyp';
