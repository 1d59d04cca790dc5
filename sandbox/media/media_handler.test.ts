/*
 * Checks the media of one sandbox, which all tests here share, both as names and over HTTP. The
 * first test compares the addresses that the world hands out with the files on disk. The others
 * fetch a real video, whole and in pieces, and compare the answers with the bytes read directly
 * from its file.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Sandbox } from '../sandbox.ts';
import { startSandbox } from '../start_sandbox.ts';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.release());

const file = (name: string) => new URL(`files/${name}`, import.meta.url);

test('every picture and video of the world exists', () => {
  const { media, notices, people, posts, rooms } = sandbox.world;
  const urls = [
    ...media.photoNames.map((name) => media.photo(name).url),
    ...media.videoNames.map((name) => media.video(name)).flatMap(({ url, cover }) => [url, cover.url]),
    ...people.all.flatMap(({ avatarUrl, filmUrl }) => [avatarUrl, filmUrl]),
    ...rooms.all.map(({ cover }) => cover.url),
    ...rooms.gifts.flatMap(({ iconUrl, effect }) => [iconUrl, effect ? effect.url : iconUrl]),
    media.newcomerUrl,
    media.noticeUrl('lantern_fair'),
    ...media.banners.map(({ url }) => url),
    media.coinBannerUrl,
    ...notices.senders.map(({ iconUrl }) => iconUrl),
  ];
  const there = [
    'avatars',
    'banners',
    'gifts',
    'hosts',
    'live',
    'notices',
    'photos',
    'senders',
    'videos',
  ].flatMap((folder) => readdirSync(file(folder)).map((name) => `${folder}/${name}`));
  const named = urls.filter((url) => url); // a room may have no cover
  // Compares both ways: an address without a file fails, and so does a file that nothing uses. The
  // sets absorb repeated addresses, such as the icon listed twice for a gift without an effect.
  expect(new Set(named.map((url) => url.split('/media/')[1]))).toEqual(new Set(there));
  expect(posts.all.every(({ pictures, video }) => pictures.length > 0 || video)).toBe(true);
});

const video = 'videos/koi.mp4';
const bytes = readFileSync(file(video));
const last = bytes.length - 1;

test.each([
  ['all of it', undefined, 200, [0, last]],
  ['a piece', 'bytes=100-199', 206, [100, 199]],
  ['from a place to the end', 'bytes=500-', 206, [500, last]],
  ['the last bytes', 'bytes=-10', 206, [last - 9, last]],
  ['more than there is', `bytes=10-${last + 500}`, 206, [10, last]],
])('sends %s', async (_, range, status, [start, end]) => {
  const url = `${sandbox.world.media.video('koi').url}`;
  const response = await fetch(url, { headers: range ? { range } : {} });
  expect(response.status).toBe(status);
  expect(response.headers.get('content-type')).toBe('video/mp4');
  expect(response.headers.get('access-control-allow-origin')).toBe('*');
  if (range) expect(response.headers.get('content-range')).toBe(`bytes ${start}-${end}/${last + 1}`);
  // Range ends are inclusive but `subarray` excludes its end, hence the 1: `bytes=100-199` must
  // bring 100 bytes.
  expect(Buffer.from(await response.arrayBuffer()).equals(bytes.subarray(start, end! + 1))).toBe(true);
});

test('refuses ranges beyond the end and files outside its folder', async () => {
  const url = sandbox.world.media.video('koi').url;
  expect((await fetch(url, { headers: { range: `bytes=${last + 1}-` } })).status).toBe(416);
  // The slash is encoded because `fetch` would resolve a plain `../` before sending it. The last
  // path names a folder, which must not be served either.
  for (const path of ['..%2fmanifest.json', 'videos/none.mp4', 'videos']) {
    expect((await fetch(url.replace(video, path))).status, path).toBe(404);
  }
});
