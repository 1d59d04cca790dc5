/*
 * Tests which catalogue entries can be shown, and how the state of a `SlotMaterial` moves from
 * waiting to missing or shown. The catalogue is a fixed bundle with one movie of id 7, and the
 * store is a fake that either loads slowly or answers at once.
 */
import { expect, test, vi } from 'vitest';
import { readConfigListBundle } from '#data/config_list_bundle.ts';
import { catalogueWire as wire } from '#data/wire.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { isMaterialEntryShowable, SlotMaterial } from './material_slot.tsx';

// The file name is judged without its query and in any letter case: `b.PNG?size=2` is a picture,
// and `?v=.png` does not turn a movie into one.
test.each([
  ['a picture', 7, 'https://a/b.PNG?size=2', 1, true],
  ['a movie', 7, 'https://a/b.svga?v=.png', 2, true],
  ['a picture listed as a movie', 7, 'b.png', 2, false],
  ['a movie listed as a picture', 7, 'b.svga', 1, false],
  ['an unknown kind', 7, 'b.svga', 3, false],
  ['no valid id', 0, 'b.svga', 2, false],
])('whether a material can be shown: %s', (_, id, url, kind, expected) => {
  expect(isMaterialEntryShowable({ id, url, kind })).toBe(expected);
});

const bundle = readConfigListBundle({
  [wire.materials]: [{ [wire.id]: 7, [wire.url]: 'a.svga', [wire.kind]: 2 }],
});
const movie = { id: 1, width: 1, height: 1, frameCount: 1, frameRate: 1, release: () => {} };

test('the replacement shows while a material takes long to load', async () => {
  vi.useFakeTimers();
  const load = async () => {
    await new Promise((resolve) => setTimeout(resolve, 400));
    return movie;
  };
  const movies = { startDownloadWithDefaultMode: load, releaseMaterialSubscriptions: () => {} };
  const material = releaseAfterTest(new SlotMaterial({ ready: async () => bundle }, movies, 7));
  void material.start();
  expect(material.state.value).toBe('waiting');
  // The replacement is due after 300 ms, while the load of 400 ms still has 100 to go. The next
  // step adds those 100.
  await vi.advanceTimersByTimeAsync(300);
  expect(material.state.value).toBe('missing');
  await vi.advanceTimersByTimeAsync(100);
  expect([material.state.value, material.player.movie.value]).toEqual(['shown', movie]);
});

test('the replacement shows at once when the catalogue lacks the material', async () => {
  // The fake has a movie ready, so only the unknown id 8 can lead to `missing`.
  const movies = { startDownloadWithDefaultMode: () => movie, releaseMaterialSubscriptions: () => {} };
  const material = releaseAfterTest(new SlotMaterial({ ready: async () => bundle }, movies, 8));
  await material.start();
  expect(material.state.value).toBe('missing');
});
