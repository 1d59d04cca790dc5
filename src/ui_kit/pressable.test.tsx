/*
 * Checks the touch area of `Pressable` with a click beside the drawn button, and that a component
 * which reads a holder's `value` renders again when it changes.
 */
import { expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { render } from '#testing/render.tsx';
import { Pressable } from './pressable.tsx';
import { Text } from './text.tsx';

test('a small button has a touch area of 44 by 44', async () => {
  const onPress = vi.fn();
  render(
    <div style={{ padding: 60 }}>
      <Pressable label="关闭" onPress={onPress} style={{ width: 16, height: 16 }} />
    </div>,
  );
  // The button is drawn from 60 to 76. A touch area of 44 reaches (44 - 16) / 2 = 14 further on
  // each side, so 12 to the left still hits it.
  document.elementFromPoint(60 - 12, 60 + 8)?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(onPress).toHaveBeenCalledOnce();
});

test('a view follows the value that it reads', async () => {
  const name = new ValueHolder('小雨');
  const Name = () => <Text>{name.value}</Text>;
  const view = render(<Name />);
  await expect.element(view).toHaveTextContent('小雨');
  name.value = '阿明';
  await expect.element(view).toHaveTextContent('阿明');
});
