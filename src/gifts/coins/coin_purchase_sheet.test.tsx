/*
 * Checks with a mocked layer stack that a second request is dropped while the sheet is open and
 * that a closed sheet can be opened again.
 */
import { expect, test, vi } from 'vitest';
import { openCoinPurchaseSheet } from './coin_purchase_sheet.tsx';

test('several gifts that fail for lack of coins open one sheet', async () => {
  const closed = Promise.withResolvers<undefined>();
  const layers = { sheet: vi.fn(() => closed.promise) };
  const opened = openCoinPurchaseSheet(layers, 88);
  // Resolves at once, though the first sheet is still open.
  await openCoinPurchaseSheet(layers, 88);
  expect(layers.sheet).toHaveBeenCalledTimes(1);

  closed.resolve(undefined);
  await opened;
  void openCoinPurchaseSheet(layers);
  expect(layers.sheet).toHaveBeenCalledTimes(2);
});
