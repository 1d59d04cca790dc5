/*
 * Drives a group of four radio buttons with real key presses and checks that selection and focus
 * move together. The options are rendered inside a `LayerHost`, since neither they nor `Pressable`
 * handle arrow keys.
 */
import { useState } from 'preact/hooks';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from '#testing/render.tsx';
import { LayerHost } from '../layers/layer_host.tsx';
import { LayerStack } from '../layers/layer_stack.ts';
import { Pressable } from './pressable.tsx';

function Amounts() {
  const [chosen, choose] = useState(10);
  return (
    <div role="radiogroup" aria-label="数量">
      {[10, 20, 30, 40].map((amount) => (
        <Pressable
          key={amount}
          role="radio"
          selected={amount === chosen}
          disabled={amount === 30}
          onPress={() => choose(amount)}
          style={{ height: 44 }}
        >
          {amount}
        </Pressable>
      ))}
    </div>
  );
}

test('an arrow key chooses the next enabled option, and wraps around', async () => {
  const view = render(
    <LayerHost layers={new LayerStack()}>
      <Amounts />
    </LayerHost>,
  );
  const radio = (name: string) => view.getByRole('radio', { name });
  await radio('10').click();
  // The enabled options are 10, 20 and 40, at 0 to 2. Down from 20 skips 30, right from 40 gives 3
  // % 3 = 0, and left from 10 gives -1, which `at` counts from the end.
  for (const [key, next] of [
    ['ArrowRight', '20'],
    ['ArrowDown', '40'],
    ['ArrowRight', '10'],
    ['ArrowLeft', '40'],
  ] as const) {
    await userEvent.keyboard(`{${key}}`);
    await expect.element(radio(next)).toBeChecked();
    // The next key starts from the focused option, so focus must have moved too.
    await expect.element(radio(next)).toHaveFocus();
  }
});
