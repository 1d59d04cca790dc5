/*
 * Clicks a large button on an open page to check that the overlay holds touches off while shown
 * and lets them through once hidden, then closes the page with the overlay still up.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '#testing/render.tsx';
import { LayerHost } from './layers/layer_host.tsx';
import { LayerStack } from './layers/layer_stack.ts';
import { type LoadingOverlay, useLoadingOverlay } from './loading_overlay.ts';

let overlay: LoadingOverlay | undefined;

function Form({ onTap }: { onTap: () => void }) {
  overlay = useLoadingOverlay();
  return <button type="button" style={{ width: 428, height: 926 }} onClick={onTap} />;
}

test('what is shown twice and hidden once is gone, and goes with its page', async () => {
  const layers = new LayerStack();
  const tapped = vi.fn();
  const screen = render(<LayerHost layers={layers} />);
  const form = layers.open('page', () => <Form onTap={tapped} />);
  await vi.waitFor(() => expect(form.entered.value).toBe(true));
  const box = page.getByRole('progressbar');

  // Hiding before any show does nothing. The second show keeps the first block, so the single hide
  // below is enough.
  overlay?.hide();
  overlay?.show();
  overlay?.show();
  await expect.element(box).toBeVisible();
  await screen.click({ position: { x: 30, y: 30 } });
  expect(tapped).not.toHaveBeenCalled();

  overlay?.hide();
  await expect.element(box).not.toBeInTheDocument();
  await screen.click({ position: { x: 30, y: 30 } });
  expect(tapped).toHaveBeenCalledOnce();

  overlay?.show();
  // Nothing hides the overlay here, and the count is read without waiting, so the block must be
  // gone when `close` returns.
  form.close();
  expect(layers.toasts.blocking.value.size).toBe(0);
});
