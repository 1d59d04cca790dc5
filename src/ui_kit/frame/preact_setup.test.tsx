import { expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { render } from '#testing/render.tsx';
import { Text } from '../text/text.tsx';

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

test('a signal in the markup updates its text without rendering the view again', async () => {
  const view = render(<Balance />);
  await expect.element(view).toMatchTextContent('余额 5');
  balance.value = 7;
  await expect.element(view).toMatchTextContent('余额 7');
  expect(rendered).toHaveBeenCalledOnce();
});

test('numbers in styles are pixels, except in properties without a unit', async () => {
  const view = render(
    <Text size={20} lineHeight={1.5} lines={2} style={{ width: 100 }}>
      {'长'.repeat(50)}
    </Text>,
  );
  await expect.poll(() => view.element().querySelector('div')?.offsetHeight).toBe(60);
});
