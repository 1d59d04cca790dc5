/*
 * Checks the layout of the confirm dialog from boxes measured in a real browser, then the answers
 * that `confirm` resolves to. The layout tests open the view through `shown`, which returns the
 * card's box for comparison with the boxes of its buttons. The last test goes through `confirm`
 * itself, so that the layer stack closes each dialog and delivers the answer.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '#testing/render.tsx';
import { computeDialogWidth } from '../frame/screen_metrics.ts';
import { LayerHost } from '../layers/layer_host.tsx';
import { LayerStack } from '../layers/layer_stack.ts';
import { ConfirmDialogView, confirm } from './confirm_dialog.tsx';

const button = (name: string) => page.getByRole('button', { name });
const boxOf = (name: string) => button(name).element().getBoundingClientRect();

/**
 * Waits until the top layer has entered, so that the card is not measured before then.
 */
async function shown(...[props]: Parameters<typeof ConfirmDialogView>) {
  const layers = new LayerStack();
  render(<LayerHost layers={layers} />);
  void layers.dialog(() => <ConfirmDialogView {...props} />, { label: '提示' });
  await expect.poll(() => layers.top?.entered.value).toBe(true);
  return document.querySelector('.confirm-dialog')!.getBoundingClientRect();
}

test('two answers share the row equally, the neutral one first', async () => {
  const onTap = vi.fn();
  const neutralButton = { label: '再想想', onTap };
  const card = await shown({ message: '退出登录？', neutralButton, accentButton: { label: '退出', onTap } });
  expect(card.width).toBeCloseTo(computeDialogWidth(), 0);
  const [neutral, accent] = [boxOf('再想想'), boxOf('退出')];
  expect(neutral).toMatchObject({ left: card.left + 25, height: 45 });
  // Both buttons grow by one share from a width of zero, so labels of different length still get
  // equal widths.
  expect(accent.width).toBeCloseTo(neutral.width, 1);
  expect(accent.left - neutral.right).toBeCloseTo(25, 1);
  expect(card.bottom - accent.bottom).toBeCloseTo(30, 1);
  await button('退出').click();
  expect(onTap).toHaveBeenCalledOnce();
});

test('a single answer takes the whole row, even without a message', async () => {
  const card = await shown({ neutralButton: { label: '好', onTap() {} } });
  // The row keeps 25 pixels free on each side, which makes the 50 taken off the card's width.
  expect(boxOf('好').width).toBeCloseTo(card.width - 50, 1);
  expect(card.height).toBeGreaterThanOrEqual(95);
});

test('a long message scrolls, and its answers stay on the screen', async () => {
  const card = await shown({
    message: '很长的说明。'.repeat(300),
    neutralButton: { label: '知道了', onTap() {} },
  });
  expect(card.top).toBeGreaterThan(0);
  expect(boxOf('知道了').bottom).toBeLessThan(926 - 64);
  const message = document.querySelector('.confirm-dialog-message')!;
  expect(message.scrollHeight).toBeGreaterThan(message.clientHeight);
});

test('a question is answered by its buttons, and Back cancels it', async () => {
  const layers = new LayerStack();
  render(<LayerHost layers={layers} />);
  const ask = () => confirm(layers, { message: '删除？' });
  const accepted = ask();
  await button('确定').click();
  const refused = ask();
  await button('取消').click();
  // The third question is left open for Back, which closes it without the accented button;
  // `confirm` turns any answer but true into false.
  const left = ask();
  layers.back();
  expect(await Promise.all([accepted, refused, left])).toEqual([true, false, false]);
});
