/*
 * Component tests of a full-width button and of the view for an empty or failed list that carries
 * one. They cover three stages of an action: refused while the button is disabled, blocked while
 * it still runs, and run again without a press when the network returns.
 */
import { expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { render } from '#testing/render.tsx';
import { EmptyStateView } from '../feedback/empty_state_view.tsx';
import { PrimaryButton } from './buttons.tsx';

test('a disabled button keeps its size and label, turns grey and does nothing', async () => {
  const onPress = vi.fn();
  const view = render(<PrimaryButton label="登录" enabled={false} onPress={onPress} />);
  const button = view.getByRole('button', { name: '登录' });
  button.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(onPress).not.toHaveBeenCalled();
  const { width, height } = button.element().getBoundingClientRect();
  // The button gets no width or height, so this checks the defaults: 428 * 0.9 = 385.2, met to
  // within 0.05, and 52.
  expect([width, height]).toEqual([expect.closeTo(428 * 0.9, 1), 52]);
  expect(getComputedStyle(button.element()).backgroundColor).toBe('rgb(221, 221, 221)');
});

test('the button of an empty list is disabled while its action runs', async () => {
  // The action's promise stays pending until `finished` emits, so the test decides how long the
  // button is busy.
  const finished = new Emitter();
  const action = vi.fn(() => new Promise<void>((resolve) => finished.listen(resolve)));
  const view = render(<EmptyStateView message="加载失败" buttonLabel="重试" action={action} />);
  const button = view.getByRole('button', { name: '重试' });
  await button.click();
  await expect.element(button).toBeDisabled();
  finished.emit();
  await expect.element(button).toBeEnabled();
  await button.click();
  expect(action).toHaveBeenCalledTimes(2);
});

test('a failed load is tried again when the network comes back', async () => {
  const reload = vi.fn(async () => {});
  const openElsewhere = vi.fn(async () => {});
  const view = render(
    <>
      <EmptyStateView message="加载失败" action={reload} />
      <EmptyStateView message="打不开" buttonLabel="用浏览器打开" action={openElsewhere} />
    </>,
  );
  await expect.element(view.getByText('加载失败')).toBeVisible();
  // The event is not cancelable, so `dispatchEvent` returns true and the poll sees the call count.
  // Each round sends the event again, which is why the count may exceed 1.
  await expect.poll(() => dispatchEvent(new Event('online')) && reload.mock.calls.length).toBeGreaterThan(0);
  expect(openElsewhere).not.toHaveBeenCalled();
});
