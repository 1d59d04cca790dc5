/*
 * Checks the order and memory of the guide without a page: fake anchors count as placed, and fake
 * settings supply the stored bits. The tests await `show`, because it queues a tour only after
 * those bits have been read.
 */
import { expect, test, vi } from 'vitest';
import { FeatureGuide, GuideStep } from './feature_guide.ts';

const placed = { element: () => ({ isConnected: true }) as Element, hint: '点这里' };
/**
 * A number is the stored bits, null means that nothing is stored, and an error makes the read
 * fail.
 */
const settings = (bits: number | Error | null) => ({
  readInt: vi.fn(async () => {
    if (bits instanceof Error) throw bits;
    return bits;
  }),
  write: vi.fn(async () => {}),
});

test('runs one tour after another, and shows each step once', async () => {
  const stored = settings(GuideStep.firstTab.bit);
  const guide = new FeatureGuide(stored);
  for (const step of GuideStep.members) guide.register(step, placed);
  // Both calls wait for the same read, so the second tour is queued behind the first. `firstTab`
  // is already stored and drops out.
  await Promise.all([
    guide.show([GuideStep.firstTab, GuideStep.secondTab]),
    guide.show([GuideStep.swipeRooms]),
  ]);
  expect(guide.current.value).toEqual([GuideStep.secondTab]);
  guide.completeStep();
  expect(guide.current.value).toEqual([GuideStep.swipeRooms]);
  guide.completeStep();
  await guide.show(GuideStep.members.slice(0, 2));
  expect(guide.current.value).toEqual([]);
  // The write follows another read, hence the wait. The stored 1 is kept, and 2 and 8 are added.
  await vi.waitFor(() => expect(stored.write).toHaveBeenLastCalledWith(expect.anything(), 1 + 2 + 8));
  guide.release();
});

test('skips steps without a view; a step whose view leaves comes again', async () => {
  const guide = new FeatureGuide(settings(null));
  const remove = guide.register(GuideStep.secondTab, placed);
  await guide.show([GuideStep.firstTab, GuideStep.secondTab]);
  expect(guide.current.value).toEqual([GuideStep.secondTab]);
  // Removing the anchor moves the tour on without marking the step, so it can be requested again.
  remove();
  expect(guide.current.value).toEqual([]);
  guide.register(GuideStep.secondTab, placed);
  await guide.show([GuideStep.secondTab]);
  expect(guide.current.value).toEqual([GuideStep.secondTab]);
  guide.release();
});

test('a withdrawn step comes when it is requested again', async () => {
  const guide = new FeatureGuide(settings(null));
  for (const step of GuideStep.members) guide.register(step, placed);
  await Promise.all([guide.show([GuideStep.feedPreview]), guide.show([GuideStep.swipeRooms])]);
  guide.putOff(GuideStep.feedPreview);
  expect(guide.current.value).toEqual([GuideStep.swipeRooms]);
  guide.completeStep();
  await guide.show([GuideStep.feedPreview]);
  expect(guide.current.value).toEqual([GuideStep.feedPreview]);
  guide.release();
});

test('shows and stores nothing when the stored steps cannot be read', async () => {
  const stored = settings(new Error('no disk'));
  const guide = new FeatureGuide(stored);
  guide.register(GuideStep.swipeRooms, placed);
  await guide.show([GuideStep.swipeRooms]);
  guide.markShown(GuideStep.swipeRooms);
  expect(guide.current.value).toEqual([]);
  // After a failed read every bit counts as set, so `markShown` returns before it writes.
  expect(stored.write).not.toHaveBeenCalled();
  guide.release();
});
