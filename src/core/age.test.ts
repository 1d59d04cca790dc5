/*
 * Moves two mocked clocks by different amounts and expects the larger step as the age.
 */
import { expect, test, vi } from 'vitest';
import { ageFromNow } from './age.ts';

test.each([
  ['both clocks go', 60_000, 60_000],
  ['the device slept, and the page’s own clock with it', 60_000, 0],
  ['the device’s clock was set back', -3_600_000, 60_000],
])('measures a minute as a minute: %s', (_, byDevice, byPage) => {
  const device = vi.spyOn(Date, 'now').mockReturnValue(1_000_000_000);
  const page = vi.spyOn(performance, 'now').mockReturnValue(1000);
  // Reads both starting points, so the mocks must be set before this line and moved after it. In
  // the last row, the larger of -3,600,000 and 60,000 counts.
  const age = ageFromNow();
  device.mockReturnValue(1_000_000_000 + byDevice);
  page.mockReturnValue(1000 + byPage);
  expect(age()).toBe(60_000);
  vi.restoreAllMocks();
});
