import { joinPending } from '#core/async_cache.ts';
import type { MediaRef } from '#data/media_ref.ts';
import type { FileStorage, HttpClient } from '#platform/platform.ts';
import type { AnimationWorker, LoadedMovie } from './animation_worker.ts';
import { cacheKeyForUrl } from './cache_key.ts';
import { downloadFile } from './file_download.ts';
import { readVideoLayout, type VideoLayout } from './video_layout.ts';

const FOLDER = 'Materials';
const MOVIE = '.svga';
const VIDEO = '.mp4';

/** What a movie is loaded for: usually a view's controller. Only its identity counts. */
export type MovieOwner = object;

/** A video with transparency that the page can play. */
export interface AnimationVideo {
  readonly url: string;
  /** Null when the file does not tell. */
  readonly layout: VideoLayout | null;
}

/**
 * The files of animations, kept from run to run, and the movies among them that views show. A movie is loaded
 * once for all who ask for it, and lives until the last of them lets go.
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

  /** The movie if it is here already, or else the load that brings it: null when there is none. */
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
      else this.movieLoads.delete(key); // the next one to ask tries again
    };
    result.then(arrive, () => arrive(null));
    return result;
  }

  /** The same for a movie of which only the address is known. */
  startDownloadWithDefaultMode(
    owner: MovieOwner,
    address: string,
  ): LoadedMovie | Promise<LoadedMovie | null> {
    return this.acquireMovie(owner, { address, fileKind: 'movie' });
  }

  /** Lets go of everything that was loaded for the owner. */
  releaseMaterialSubscriptions(owner: MovieOwner): void {
    for (const [key, owners] of this.ownersByKey) {
      if (!owners.delete(owner) || owners.size > 0) continue;
      this.ownersByKey.delete(key);
      this.movieLoads.get(key)?.movie?.release();
      this.movieLoads.delete(key);
    }
  }

  /** Null for what is no video and holds none. */
  resolveAnimationFile(material: MediaRef): Promise<AnimationVideo | null> {
    const { address, fileKind } = material;
    if (fileKind !== 'vap' && fileKind !== 'archive') return Promise.resolve(null);
    const key = cacheKeyForUrl(address);
    return joinPending(this.videos, key, async () => {
      if (fileKind === 'vap') return this.openVideo(`${FOLDER}/${key}${VIDEO}`, address);
      const path = (await this.findInArchive(key, VIDEO)) ?? (await this.fetchArchive(key, address, VIDEO));
      return path === null ? null : this.openVideo(path, address);
    });
  }

  /** The movie is on this device. */
  async isMovieStored({ address, fileKind }: MediaRef): Promise<boolean> {
    const key = cacheKeyForUrl(address);
    const path = fileKind === 'archive' ? await this.findInArchive(key, MOVIE) : movieFile(key);
    return path !== null && ((await this.files.size('cache', path)) ?? 0) > 0;
  }

  /** A stored file that turns out to be no movie is fetched anew, once. Null when that is none either. */
  async loadMovieFromMaterial(material: MediaRef): Promise<LoadedMovie | null> {
    const key = cacheKeyForUrl(material.address);
    if (material.fileKind === 'movie') {
      const stored = await this.openMovie(movieFile(key));
      if (stored) return stored;
      await this.files.write('cache', movieFile(key), await downloadFile(this.http, material.address));
      return this.openMovie(movieFile(key));
    }
    if (material.fileKind !== 'archive') return null;
    const known = await this.findInArchive(key, MOVIE);
    const stored = known === null ? null : await this.openMovie(known);
    if (stored) return stored;
    const fetched = await this.fetchArchive(key, material.address, MOVIE);
    return fetched === null ? null : this.openMovie(fetched);
  }

  private async openVideo(path: string, address: string): Promise<AnimationVideo> {
    let file = await this.files.read('cache', path);
    if (!file?.length) {
      file = await downloadFile(this.http, address);
      await this.files.write('cache', path, file);
    }
    return { url: this.files.url('cache', path), layout: readVideoLayout(file) };
  }

  /** What cannot be shown does not stay. */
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

const movieFile = (key: string) => `${FOLDER}/${key}${MOVIE}`;
const archiveFolder = (key: string) => `${FOLDER}-${key}`;
