/*
 * Checks the hook through a rendered view: the first value is not announced, while each later one
 * is.
 */
import { expect, test } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { render } from '#testing/render.tsx';
import { useHasChanged } from './use_has_changed.ts';

test('a value has changed once it differs from the first render, even when the first value returns', async () => {
  const phase = new ValueHolder('first');
  const View = () => <p>{useHasChanged(phase.value) && `${phase.value} begins`}</p>;
  const view = render(<View />);
  const said = () => view.getByRole('paragraph').element().textContent;
  expect(said()).toBe('');
  phase.value = 'none';
  await expect.poll(said).toBe('none begins');
  // Going back to the first value still counts, because the hook has by then forgotten what it
  // started with.
  phase.value = 'first';
  await expect.poll(said).toBe('first begins');
});
