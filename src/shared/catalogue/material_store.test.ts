/*
 * Exercises `MaterialStore` on real files in a temporary folder, with a fake network and a fake
 * decoder. `openStore` serves bodies from a table that a test may change between calls, and
 * records the URLs asked for and the ids of released movies. From these records the tests tell
 * whether a load was shared, repeated or answered from the files.
 */
import { readFile } from 'node:fs/promises';
import { zipSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { readMediaRef } from '#data/media_ref.ts';
import { FolderFiles } from '#host/files.ts';
import type { HttpRequest } from '#platform/platform.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { cacheKeyForUrl } from '#ui_kit/animation/cache_key.ts';
import { MaterialStore } from './material_store.ts';

const movie = new TextEncoder().encode('a movie');
/**
 * An MP4 file begins with a box of this form: its length in four bytes, here 8, then the type
 * `ftyp`. This is enough for the store to accept the file as a video.
 */
const video = new TextEncoder().encode('\0\0\0\x08ftyp');
const broken = new TextEncoder().encode('broken');

function openStore(served: Record<string, Uint8Array>) {
  const asked: string[] = [];
  const released: number[] = [];
  const files = new FolderFiles(temporaryFolder());
  const send = async ({ url }: HttpRequest) => {
    asked.push(url);
    // Looked up without the query, so `a.svga?for=1` finds `a.svga`, while `asked` keeps the full
    // URL. An address that is not in the table gets 404.
    const body = served[url.split('?')[0]!];
    return { status: body ? 200 : 404, headers: {}, body: body ?? broken, text: () => '' };
  };
  let last = 0;
  const decodeMovie = async (bytes: Uint8Array) => {
    // Accepts exactly the bytes of `movie` and refuses everything else, such as `broken`.
    if (new TextDecoder().decode(bytes) !== 'a movie') throw new Error('no movie');
    // Ids count successful decodes from 1, so `id: 1` below means that no earlier decode
    // succeeded.
    const id = ++last;
    return { id, width: 1, height: 1, frameCount: 1, frameRate: 1, release: () => void released.push(id) };
  };
  return { store: new MaterialStore(files, { send }, { decodeMovie }), files, asked, released };
}

const ref = (address: string) => readMediaRef(address)!;

test('views share one load of a movie, and the last one releases it', async () => {
  const { store, asked, released } = openStore({ 'a.svga': movie });
  // Owners are told apart by identity, so two empty objects are two views.
  const [one, other] = [{}, {}];
  const load = store.acquireMovie(one, ref('a.svga?for=1'));
  // The very same promise, although only the first address has a query.
  expect(store.acquireMovie(other, ref('a.svga'))).toBe(load);
  const shown = await load;
  // Once loaded, the movie itself is returned instead of a promise. Asking twice as the same owner
  // does not need a second release, as the end of the test shows.
  expect(store.acquireMovie(one, ref('a.svga'))).toBe(shown);
  store.releaseMaterialSubscriptions(one);
  expect(released).toEqual([]);
  store.releaseMaterialSubscriptions(other);
  expect([asked, released]).toEqual([['a.svga?for=1'], [1]]);
});

test('a movie that arrives after its last view has left is released', async () => {
  const { store, released } = openStore({ 'a.svga': movie });
  const owner = {};
  const load = store.acquireMovie(owner, ref('a.svga'));
  // The load is still running and has no owner left, so the store itself has to release the movie
  // when it arrives.
  store.releaseMaterialSubscriptions(owner);
  await load;
  // Polled, because the release may come a little after the promise has settled.
  await expect.poll(() => released).toEqual([1]);
});

test('a movie that could not be loaded is requested again by the next view', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const served: Record<string, Uint8Array> = { 'a.svga': broken };
  const { store, files } = openStore(served);
  // The two failures differ: bytes that cannot be decoded give null, while a missing file rejects
  // with the status.
  expect(await store.acquireMovie({}, ref('a.svga'))).toBeNull();
  await expect(store.acquireMovie({}, ref('gone.svga'))).rejects.toThrow('404');
  // Neither failure may leave a file behind, or the next view would meet the same bad bytes
  // instead of a new download.
  expect(await files.list('cache', 'Materials')).toEqual([]);
  served['a.svga'] = movie;
  expect(await store.acquireMovie({}, ref('a.svga'))).toMatchObject({ id: 1 });
});

test.each([
  ['an empty file', new Uint8Array()],
  ['a damaged file', broken],
])('%s of an earlier run is replaced', async (_, content) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { store, files, asked } = openStore({ 'a.svga': movie });
  await files.write('cache', `Materials/${cacheKeyForUrl('a.svga')}.svga`, content);
  // An empty file counts as not stored. A damaged one does count, because its content is only
  // found to be bad when it is decoded.
  expect(await store.isMovieStored(ref('a.svga'))).toBe(content.length > 0);
  expect(await store.loadMovieFromMaterial(ref('a.svga'))).toMatchObject({ id: 1 });
  // The second load must use the replaced file, so both loads together make one request.
  await store.loadMovieFromMaterial(ref('a.svga'));
  expect(asked).toEqual(['a.svga']);
});

test('a file that is not a video is removed and downloaded again the next time', async () => {
  const archive = zipSync({ 'b.mp4': video });
  // A plain video and an archive, both with the right extension but the wrong content.
  const served: Record<string, Uint8Array> = { 'a.mp4': broken, 'b.zip': zipSync({ 'b.mp4': broken }) };
  const { store, files } = openStore(served);
  for (const address of Object.keys(served)) {
    expect(await store.resolveAnimationFile(ref(address))).toBeNull();
  }
  // Changes the table that the fake network reads, so the next download of each address brings a
  // real video.
  Object.assign(served, { 'a.mp4': video, 'b.zip': archive });
  // An empty file where the unpacked video belongs must not be taken for the video.
  await files.write('cache', `Materials-${cacheKeyForUrl('b.zip')}/0.mp4`, new Uint8Array());
  for (const address of Object.keys(served)) {
    const found = await store.resolveAnimationFile(ref(address));
    expect(await readFile(new URL(found!.url))).toEqual(Buffer.from(video));
  }
});

test('finds the movie or video of an archive in any folder, and skips the metadata of macOS', async () => {
  // The metadata entry comes first and also ends in `.svga`, but the decoder refuses its bytes, so
  // simply taking the first match would fail.
  const archive = zipSync({
    '__MACOSX/b/._b.svga': broken,
    '../../b/b.svga': movie,
    'b/b.mp4': video,
    'b/read.me': broken,
  });
  const { store, files, asked } = openStore({ 'b.zip': archive, 'c.mp4': video });
  expect(await store.loadMovieFromMaterial(ref('b.zip'))).toMatchObject({ id: 1 });
  expect(await store.isMovieStored(ref('b.zip'))).toBe(true);
  // The archive was already fetched for its movie, so its video needs no request. `c.mp4` is
  // downloaded the first time and found in the files the second time.
  for (const address of ['b.zip', 'c.mp4', 'c.mp4']) {
    const found = await store.resolveAnimationFile(ref(address));
    expect(await readFile(new URL(found!.url))).toEqual(Buffer.from(video));
  }
  expect(asked).toEqual(['b.zip', 'c.mp4']);
  // One entry for the unpacked archive and one for the folder of single files.
  expect(await files.list('cache')).toHaveLength(2);
});

test('other kinds of files have no animation and are not downloaded', async () => {
  // Nothing is served, but the empty `asked` at the end is what proves that no request was made,
  // not even a failed one.
  const { store, asked } = openStore({});
  expect(await store.resolveAnimationFile(ref('a.webp'))).toBeNull();
  expect(await store.loadMovieFromMaterial(ref('a.webp'))).toBeNull();
  expect(asked).toEqual([]);
});
