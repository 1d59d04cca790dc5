/*
 * Checks in a rendered view that a value counts as news only after its first change.
 */
import { expect, test } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { render } from '#testing/render.tsx';
import { useIsNews } from './use_is_news.ts';

// The value of the first rendering gives an empty paragraph, because false renders as nothing.
test('what began before the view was there is no news, what begins then is, also when it is the same again', async () => {
  const phase = new ValueHolder('first');
  const View = () => <p>{useIsNews(phase.value) && `${phase.value} begins`}</p>;
  const view = render(<View />);
  const said = () => view.getByRole('paragraph').element().textContent;
  expect(said()).toBe('');
  phase.value = 'none';
  await expect.poll(said).toBe('none begins');
  // This equals the value found at the start, so comparing with that alone would call it old; the
  // hook forgets it at the first change.
  phase.value = 'first';
  await expect.poll(said).toBe('first begins');
});
