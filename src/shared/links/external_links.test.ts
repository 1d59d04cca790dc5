/*
 * Plays a phone whose launcher and lifecycle state the tests control, and checks what
 * `ExternalLinks` does when a page opens, opens too late or is refused. The clock is faked, so the
 * 1200 ms that the code waits for the application to leave pass only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import type { LifecycleState } from '#platform/platform.ts';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { ExternalLinks } from './external_links.tsx';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const page = new URL('https://a.example/pay');

function phone({ takes = true } = {}) {
  const state = new ValueHolder<LifecycleState>('resumed');
  const launcher = { open: vi.fn(async () => takes) };
  const persistHandoffFallbackFlag = vi.fn(async () => {});
  const layers = new LayerStack();
  const links = new ExternalLinks(
    { development: false, ownWebHosts: [] },
    { launcher, lifecycle: { state } },
    { persistHandoffFallbackFlag },
  );
  return { state, launcher, layers, links, persistHandoffFallbackFlag };
}

// 800 ms is within the limit of 1200, so nothing is shown. At 1500 the wait has already ended in
// `'stayed'`, which shows the dialog and sets the flag. A refusal shows the dialog too, but leaves
// the flag alone.
test.each([
  ['the application leaves in time', true, 800, false, false],
  ['it leaves too late', true, 1500, true, true],
  ['the browser refuses it', false, 800, true, false],
])('shows the link when it did not open: %s', async (_, takes, leavesAfterMs, shown, remembered) => {
  const { state, layers, links, persistHandoffFallbackFlag } = phone({ takes });
  setTimeout(() => {
    state.value = 'paused';
  }, leavesAfterMs);
  const opening = links.openLinkExternally(page, layers);
  // The block is taken before the first `await`, so it can be checked right after the call.
  expect(layers.toasts.blocking.value.size, 'a second tap opens no other page').toBe(1);
  await vi.advanceTimersByTimeAsync(2000);
  expect([layers.top?.kind, layers.toasts.blocking.value.size]).toEqual([shown ? 'dialog' : 'page', 0]);
  // Answers the dialog with false, so that no second launch follows. `opening` would stay pending
  // while the dialog is open.
  layers.popRouteWithResult(false);
  await opening;
  expect(persistHandoffFallbackFlag).toHaveBeenCalledTimes(remembered ? 1 : 0);
});

test('a link that did not open is remembered even where it cannot be shown', async () => {
  const { links, persistHandoffFallbackFlag } = phone();
  // Without layers there is no dialog to wait for, so the call ends once the 1200 ms are over.
  const opening = links.openLinkExternally(page);
  await vi.advanceTimersByTimeAsync(1200);
  await opening;
  expect(persistHandoffFallbackFlag).toHaveBeenCalledOnce();
});

test('only web pages are opened outside the application', async () => {
  const { links, layers, launcher, persistHandoffFallbackFlag } = phone();
  await links.openLinkExternally(new URL('intent://scan/#Intent;end'), layers);
  expect(layers.toasts.current.value?.text).toBe('这个链接不能打开');
  expect([launcher.open, persistHandoffFallbackFlag].flatMap(({ mock }) => mock.calls)).toEqual([]);
});
