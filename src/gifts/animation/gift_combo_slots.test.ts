/*
 * Checks how gifts share the two banner places, when banners change phase, and how long each one
 * stays. Fake timers drive the steps, so every test adds gifts, moves the clock by sums of the
 * phase times and compares short strings of sender, shown count and phase.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { newUserProfile } from '#data/people/user_profile.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { displayMsOf, ENTRANCE_MS, EXIT_MS, type GiftComboItem, GiftComboSlots } from './gift_combo_slots.ts';

beforeEach(() => void vi.useFakeTimers());

/**
 * The gift id is fixed at 7, so the sender alone decides whether two gifts form one combo.
 */
const give = (sender: string, count = 1, price = 1): GiftComboItem => ({
  sender: newUserProfile({ id: sender }),
  gift: { id: 7, name: '玫瑰', pictureUrl: 'rose', price },
  count,
});

function open({ still = false } = {}) {
  const combos = releaseAfterTest(new GiftComboSlots(() => still));
  const shown = () =>
    combos.slots.map(({ value }) => value && `${value.item.sender.id} ${value.shownCount} ${value.phase}`);
  return { combos, shown };
}

test('shows two combos, the third one waits; further gifts of a shown combo join it', () => {
  const { combos, shown } = open();
  for (const item of [give('a'), give('b', 1, 20), give('c'), give('b', 2), give('d', 0)])
    combos.addGiftCombo(item);
  expect(shown()).toEqual(['a 1 entering', 'b 3 entering']);
  // Sender a is worth 1 and leaves after 200 + 1600 + 160 ms, which lets c in. Sender b has 3 × 20
  // = 60, stays 2400 ms and is still there.
  vi.advanceTimersByTime(ENTRANCE_MS + 1600 + EXIT_MS);
  expect(shown()).toEqual(['c 1 entering', 'b 3 shown']);
});

test('of a flood of gifts, the latest are shown', () => {
  const { combos, shown } = open();
  for (let number = 0; number < 1000; number++) combos.addGiftCombo(give(String(number)));
  // Senders 0 and 1 took the places at once. Of the 998 that waited, the last 50 remain, so 950 is
  // the oldest.
  vi.advanceTimersByTime(ENTRANCE_MS + 1600 + EXIT_MS);
  expect(shown()).toEqual(['950 1 entering', '951 1 entering']);
});

test('another gift of the same combo cancels the exit and restarts the time', () => {
  const { combos, shown } = open();
  combos.addGiftCombo(give('a'));
  vi.advanceTimersByTime(ENTRANCE_MS + 1600 + EXIT_MS / 2);
  expect(shown()[0]).toBe('a 1 leaving');
  combos.addGiftCombo(give('a'));
  vi.advanceTimersByTime(1599);
  expect(shown()[0]).toBe('a 2 shown');
  vi.advanceTimersByTime(1 + EXIT_MS);
  expect(shown()[0]).toBeNull();
});

test('a count above ten starts at one and jumps to its value once the banner is in place', () => {
  const { combos, shown } = open();
  combos.addGiftCombo(give('a', 9));
  combos.addGiftCombo(give('b', 20));
  combos.addGiftCombo(give('b', 5));
  // 20 + 5 is above ten, so b keeps showing 1 until its entrance ends.
  expect(shown()).toEqual(['a 9 entering', 'b 1 entering']);
  vi.advanceTimersByTime(ENTRANCE_MS);
  expect(shown()).toEqual(['a 9 shown', 'b 25 shown']);
  combos.addGiftCombo(give('a', 3));
  expect(shown()[0]).toBe('a 1 shown');
  vi.advanceTimersByTime(20);
  expect(shown()[0]).toBe('a 12 shown');
});

test('with reduced motion banners appear and disappear at once', () => {
  const { combos, shown } = open({ still: true });
  combos.addGiftCombo(give('a', 20));
  expect(shown()[0]).toBe('a 20 shown');
  // The exit takes 0 ms here but still goes through a timer, hence one millisecond more than the
  // 2400.
  vi.advanceTimersByTime(2401);
  expect(shown()[0]).toBeNull();
});

test.each([
  [19, 1600],
  [20, 2400],
  [1999, 2400],
  [2000, 3200],
  [10_000, 4000],
  [20_000, 5000],
])('a gift worth %i stays for %i ms', (price, ms) => {
  expect(displayMsOf(give('a', 1, price))).toBe(ms);
});
