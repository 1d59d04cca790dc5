/*
 * Lets a gift be refused while its sheet is open, closed, or gone together with the page below.
 * The error has to reach the caller in all three cases, but a toast is expected only when just the
 * sheet was closed.
 */
import { expect, test } from 'vitest';
import { refusal } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import type { Layer } from '#ui_kit/layers/layer_stack.ts';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { toastIfClosed } from './toast_if_closed.ts';

test.each<[string, (layers: LayerStack, sheet: Layer) => void, string | undefined]>([
  ['the sheet is open and shows the error itself', () => {}, undefined],
  ['the sheet was closed', (_, sheet) => sheet.close(), '余额不足'],
  ['the page below it is closed, too', (layers) => layers.release(), undefined],
])('a refused gift: %s', async (_, meanwhile, told) => {
  const layers = releaseAfterTest(new LayerStack());
  const sheet = layers.open('sheet', () => null);
  const giving = toastIfClosed(sheet, Promise.reject(refusal(16002, '余额不足')));
  // Runs before the rejection is handled, as that takes a later microtask, so toastIfClosed finds
  // the sheet in the state set here.
  meanwhile(layers, sheet);
  await expect(giving).rejects.toThrow('余额不足');
  expect(layers.toasts.current.value?.text).toBe(told);
});
