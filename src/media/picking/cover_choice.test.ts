/*
 * Tests `CoverChoice` with a fake video whose frames contain their own time as text. Frames for
 * the cover wait until a test calls `arrive`, which makes the order of events certain, while those
 * for the strip come at once.
 */
import { expect, test, vi } from 'vitest';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { CoverChoice } from './cover_choice.ts';

/** Frames that carry their time and resolve when the test releases them. */
function openChoice() {
  const waiting: (() => void)[] = [];
  const asked: number[] = [];
  const at = (seconds: number, { shortSide }: { shortSide?: number }) => {
    const frame = new Blob([String(seconds)]);
    // Only the strip asks for a `shortSide`, so `asked` lists the cover's requests alone.
    if (shortSide) return Promise.resolve(frame);
    asked.push(seconds);
    return new Promise<Blob>((resolve) => waiting.push(() => resolve(frame)));
  };
  const release = vi.fn();
  const choice = releaseAfterTest(
    new CoverChoice(new File([], 'a.mp4'), 20, 30, async () => ({ at, release })),
  );
  choice.start();
  const arrive = async () => {
    await expect.poll(() => waiting.length).toBeGreaterThan(0);
    waiting.shift()!();
  };
  return { choice, asked, arrive, release };
}

test('shows only the frames on which the finger rests', async () => {
  const { choice, asked, arrive } = openChoice();
  await expect.poll(() => asked).toEqual([0]);
  for (const ms of [1000, 2000, 3000]) choice.grabCoverStill(ms);
  await arrive();
  await arrive();
  await expect.poll(() => choice.cover.value?.text()).toBe('3');
  // Seconds 1 and 2 were replaced by 3 while frame 0 was still being decoded.
  expect(asked).toEqual([0, 3]);
  await expect
    .poll(async () => Promise.all(choice.strip.value.map((frame) => frame.text())))
    .toHaveLength(10);
  // Frame 5 of 10 in a video of 20 seconds lies at 5 / 10 × 20 = 10.
  expect(await choice.strip.value[5]!.text()).toBe('10');
});

test('a picked picture stays when a late frame arrives, and gives way to a frame when it is closed', async () => {
  const { choice, arrive } = openChoice();
  const picked = new Blob(['picked']);
  choice.showPicked(picked);
  choice.closePicked();
  expect([choice.cover.value, choice.mode.value]).toEqual([null, 'frame']);
  choice.showPicked(picked);
  await arrive();
  // Gives the late frame time to reach the choice, which must remember it without showing it.
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect(choice.cover.value).toBe(picked);
  choice.closePicked();
  expect(await choice.cover.value?.text()).toBe('0');
});
