/*
 * Tests `Pressable` in a real page: its touch area, how presses, long presses and context menus
 * exclude each other, and how tabs are marked. Several tests keep state in a `ValueHolder` outside
 * the component, so that an action can change what is rendered in the middle of a press.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ValueHolder } from '#core/value_holder.ts';
import { render } from '#testing/render.tsx';
import { Text } from '../text/text.tsx';
import { Pressable } from './pressable.tsx';

test('a small button has a touch area of 44 by 44', async () => {
  const onPress = vi.fn();
  render(
    <div style={{ padding: 60 }}>
      <Pressable label="关闭" onPress={onPress} style={{ width: 16, height: 16 }} />
    </div>,
  );
  // The button spans 60 to 76 across. An area of 44 adds 14 on each side, so a point 12 to the
  // left still hits it.
  document.elementFromPoint(60 - 12, 60 + 8)?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(onPress).toHaveBeenCalledOnce();
});

test('a long press is not also a press, even when it changes the button', async () => {
  const chosen = new ValueHolder(false);
  const onPress = vi.fn();
  const Tile = () => (
    <Pressable onPress={onPress} onLongPress={() => (chosen.value = true)}>
      {chosen.value ? '已选' : '作品'}
    </Pressable>
  );
  const view = render(<Tile />);
  // 700 ms outlasts the 500 of a long press, so the action runs before the release, and the click
  // of that release has to be swallowed.
  await view.getByRole('button').click({ delay: 700 });
  await expect.element(view).toMatchTextContent('已选');
  expect(onPress).not.toHaveBeenCalled();
  await view.getByRole('button').click();
  expect(onPress).toHaveBeenCalledOnce();
});

test('a right click and the key for context menus do the same as a long press', async () => {
  const [onPress, onLongPress] = [vi.fn(), vi.fn()];
  const view = render(
    <Pressable onPress={onPress} onLongPress={onLongPress}>
      作品
    </Pressable>,
  );
  // A right button starts no long-press timer, so each of the two ways adds exactly one call,
  // through `onContextMenu`.
  await view.getByRole('button').click({ button: 'right' });
  await userEvent.keyboard('{ContextMenu}');
  await expect.poll(() => onLongPress.mock.calls.length).toBe(2);
  expect(onPress).not.toHaveBeenCalled();
});

test('releasing a long press does not press a button that has opened under the finger', async () => {
  const opened = new ValueHolder(false);
  const onPress = vi.fn();
  const Page = () => (
    <>
      <Pressable onLongPress={() => (opened.value = true)}>作品</Pressable>
      {opened.value && <Pressable onPress={onPress}>关闭</Pressable>}
    </>
  );
  const view = render(<Page />);
  // The defaults matter too: `button` 0 lets the timer start, and `pointerId` 0 is not negative,
  // so the click counts as one from a pointer and not from the keyboard.
  const press = { bubbles: true, isPrimary: true };
  view.getByText('作品').element().dispatchEvent(new PointerEvent('pointerdown', press));
  const above = view.getByText('关闭');
  await expect.element(above).toBeVisible();
  // Stands for the finger lifting over the new button. No `pointerup` is sent before, as it would
  // stop the timer.
  above.element().dispatchEvent(new PointerEvent('click', press));
  expect(onPress).not.toHaveBeenCalled();
  await above.click();
  expect(onPress).toHaveBeenCalledOnce();
});

test('a view renders again when a signal it reads changes', async () => {
  const name = new ValueHolder('小雨');
  const Name = () => <Text>{name.value}</Text>;
  const view = render(<Name />);
  await expect.element(view).toMatchTextContent('小雨');
  name.value = '阿明';
  await expect.element(view).toMatchTextContent('阿明');
});

test('a pressed tab is marked before its page is made', () => {
  const marks: (string | null)[] = [];
  const tabs = () => [...view.element().querySelectorAll<HTMLElement>('[role=tab]')];
  // Reads the attributes at the moment the action runs. The `selected` props never change here, so
  // the new marks can only come from `markTab`.
  const open = () => marks.push(...tabs().map(({ ariaSelected }) => ariaSelected));
  const view = render(
    <div role="tablist">
      <Pressable role="tab" selected onPress={open} />
      <Pressable role="tab" selected={false} onPress={open} />
    </div>,
  );
  tabs()[1]!.click();
  expect(marks).toEqual(['false', 'true']);
});
