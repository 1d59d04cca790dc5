/*
 * Checks that a `ValueHolder` placed directly in the markup updates its own text, while the
 * component around it is not called again.
 */
import { expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { render } from '#testing/render.tsx';

const balance = new ValueHolder(5);
const rendered = vi.fn();

function Balance() {
  rendered();
  return (
    <p>
      <b>余额</b> {balance}
    </p>
  );
}

test('a value in the markup changes its text without rendering the view again', async () => {
  const view = render(<Balance />);
  await expect.element(view).toHaveTextContent('余额 5');
  balance.value = 7;
  await expect.element(view).toHaveTextContent('余额 7');
  // Reading `balance.value` in the component instead would render it a second time.
  expect(rendered).toHaveBeenCalledOnce();
});
