/*
 * Drives a guide against a fake settings store and fake views, reading `current` after each
 * change. Steps are registered before `show`, because a tour keeps only steps whose element is
 * connected when it starts; awaiting `show` also waits for the stored bits.
 */
import { expect, test, vi } from 'vitest';
import { FeatureGuide, GuideStep } from './feature_guide.ts';

const placed = { element: () => ({ isConnected: true }) as Element, hint: '点这里' };
/**
 * A number is the stored bits, null means nothing was stored, and an Error makes the read fail.
 */
const settings = (bits: number | Error | null) => ({
  readInt: vi.fn(async () => {
    if (bits instanceof Error) throw bits;
    return bits;
  }),
  write: vi.fn(async () => {}),
});

test('shows one tour after the other, each step once', async () => {
  const stored = settings(GuideStep.listFirst.bit);
  const guide = new FeatureGuide(stored);
  for (const step of GuideStep.members) guide.register(step, placed);
  // Both calls wait for the same load, so the second tour queues behind the first and starts when
  // that one is completed.
  await Promise.all([guide.show([GuideStep.listFirst, GuideStep.listSecond]), guide.show([GuideStep.home])]);
  expect(guide.current.value).toEqual([GuideStep.listSecond]);
  guide.completeStep();
  expect(guide.current.value).toEqual([GuideStep.home]);
  guide.completeStep();
  await guide.show(GuideStep.members.slice(0, 2));
  expect(guide.current.value).toEqual([]);
  expect(stored.write).toHaveBeenLastCalledWith(expect.anything(), 1 + 2 + 8);
  guide.release();
});

test('leaves out steps without a view, and ends one whose view goes', async () => {
  const guide = new FeatureGuide(settings(null));
  const remove = guide.register(GuideStep.listSecond, placed);
  await guide.show([GuideStep.listFirst, GuideStep.listSecond]);
  expect(guide.current.value).toEqual([GuideStep.listSecond]);
  remove();
  expect(guide.current.value).toEqual([]);
  guide.release();
});

test('shows nothing when it cannot know what was shown, and does not write that down', async () => {
  const stored = settings(new Error('no disk'));
  const guide = new FeatureGuide(stored);
  guide.register(GuideStep.home, placed);
  await guide.show([GuideStep.home]);
  // A failed read sets every bit, so the step counts as shown and `markShown` returns before it
  // writes.
  guide.markShown(GuideStep.home);
  expect(guide.current.value).toEqual([]);
  expect(stored.write).not.toHaveBeenCalled();
  guide.release();
});
