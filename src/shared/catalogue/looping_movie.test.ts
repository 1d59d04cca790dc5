/*
 * Checks when `MovieLoop` asks for its replacement, and that release gives back its subscriptions.
 * `open` builds a loop over fake movies whose stored state and load each test chooses, and records
 * the released owners.
 */
import { expect, test } from 'vitest';
import { readMediaRef } from '#data/media_ref.ts';
import { MovieLoop } from './looping_movie.tsx';

const material = readMediaRef('a.svga')!;

function open(stored: boolean | Error, load: () => Promise<null>) {
  const released: object[] = [];
  const loop = new MovieLoop(
    {
      isMovieStored: async () => {
        if (stored instanceof Error) throw stored;
        return stored;
      },
      acquireMovie: load,
      releaseMaterialSubscriptions: (owner) => released.push(owner),
    },
    material,
  );
  return { loop, released };
}

test.each([
  ['not stored yet', false, true],
  ['stored', true, false],
  ['in unreadable storage', new Error('no files'), true],
])(
  'the replacement shows while a movie loads, unless it is stored, and after a failure: %s',
  async (_, stored, meanwhile) => {
    // Filled from inside the load, because `start` sets `missing` just before it asks for the
    // movie.
    const seen: boolean[] = [];
    const { loop, released } = open(stored, async () => {
      seen.push(loop.missing.value);
      throw new Error('no network');
    });
    await loop.start();
    expect([...seen, loop.missing.value]).toEqual([meanwhile, true]);
    loop.release();
    expect(released).toEqual([loop]);
  },
);

test('a view that leaves at once loads no movie', async () => {
  const { loop } = open(true, () => expect.fail('asked'));
  const started = loop.start();
  // `start` is still waiting for the stored check here, so it must stop before `acquireMovie`,
  // whose fake fails the test.
  loop.release();
  await started;
});
