import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '#testing/render.tsx';
import { LayerHost } from './layer_host.tsx';
import { LayerStack } from './layer_stack.ts';

test('opens', async () => {
  const layers = new LayerStack();
  render(
    <LayerHost layers={layers}>
      <button type="button">ground</button>
    </LayerHost>,
  );
  await expect.element(page.getByRole('button', { name: 'ground' })).toBeVisible();
  void layers.dialog(() => <div>hello</div>);
  await expect.element(page.getByText('hello')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('hello')).not.toBeInTheDocument();
});
