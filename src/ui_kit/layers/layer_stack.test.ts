/*
 * Checks how a stack of pages, sheets and dialogs opens, closes and reports its layers, without
 * drawing anything. The tests mostly build a stack through `stackOf`, act on it by layer handles
 * or Back, then compare the labels left, the results or the calls recorded. Changes to the stack
 * take effect at once, so only results and `whenUncovered` need an await.
 */
import { expect, test, vi } from 'vitest';
import { delay } from '#core/delay.ts';
import type { Layer } from './layer_stack.ts';
import { LayerStack } from './layer_stack.ts';
import { ToastLayer } from './toast_layer.ts';

const nothing = () => null;

/** Lists the layers of a stack by their labels; the first page is an empty text. */
function stackOf(...kinds: Layer['kind'][]) {
  const stack = new LayerStack();
  // The stack makes its own first page, so `layers[0]` is the second layer: 'page', 'sheet' gives
  // '', 'page0', 'sheet1'.
  const layers = kinds.map((kind, at) => stack.open<unknown>(kind, nothing, { label: `${kind}${at}` }));
  const labels = () => stack.layers.value.map(({ options }) => options.label ?? '');
  return { stack, layers, labels };
}

test('a layer returns its result to its opener, wherever in the stack it is', async () => {
  const { stack, layers, labels } = stackOf('dialog', 'sheet');
  layers[0]?.close(2);
  expect(labels()).toEqual(['', 'sheet1']);
  expect(await layers[0]?.result).toBe(2);
  stack.back();
  expect(await layers[1]?.result).toBeUndefined();
});

test('closing a page also closes the sheets and dialogs over it, but no other page', () => {
  const { layers, labels } = stackOf('page', 'sheet', 'dialog', 'page', 'dialog');
  // The page sits at index 1 and the next page at index 4, so indexes 1 to 3 go.
  layers[0]?.close();
  expect(labels()).toEqual(['', 'page3', 'dialog4']);
});

test('replacing a page also closes its dialogs', async () => {
  const { stack, layers, labels } = stackOf('page', 'page', 'dialog');
  void stack.replace(nothing, { label: 'next' });
  expect(labels()).toEqual(['', 'page0', 'next']);
  expect(await layers[1]?.result).toBeUndefined();
});

test('Back closes one layer at a time, the top one first, and never the first page', () => {
  const { stack, labels } = stackOf('page', 'sheet');
  // Array items are evaluated in order, so each `labels()` sees the stack right after the Back
  // before it.
  const steps = [stack.back(), labels(), stack.back(), labels(), stack.back(), labels()];
  expect(steps).toEqual([true, ['', 'page0'], true, [''], false, ['']]);
});

test('Back can close an overlay on the first page', () => {
  const { stack } = stackOf();
  const close = vi.fn();
  // `byEscape` marks the handler as an overlay, which makes the first page count as one step of
  // depth. The mock does not remove its handler, so the depth stays 1 until `closed` runs.
  const closed = stack.top!.onBack(close, { byEscape: true });
  expect([stack.depth.value, stack.back()]).toEqual([1, true]);
  expect(close).toHaveBeenCalledOnce();
  closed();
  expect([stack.depth.value, stack.back()]).toEqual([0, false]);
});

test('a layer may refuse Back or handle it', () => {
  const { stack, layers, labels } = stackOf('page');
  const done: string[] = [];
  const first = layers[0]?.onBack(() => done.push('first'));
  const second = layers[0]?.onBack(() => done.push('second'));
  stack.back();
  // A handler stays until it is removed, so without this the next Back would run 'second' again.
  second?.();
  stack.back();
  first?.();
  const firm = stack.open('dialog', nothing, { closesByBack: false, label: 'firm' });
  stack.back();
  expect([done, labels()]).toEqual([
    ['second', 'first'],
    ['', 'page0', 'firm'],
  ]);
  // `closesByBack: false` stops Back only; the handle still closes the layer.
  firm.close();
  stack.back();
  expect(labels()).toEqual(['']);
});

test('Back first closes layers of the stack inside the top layer', () => {
  const { stack, layers } = stackOf('sheet');
  const inner = new LayerStack(layers[0]);
  void inner.push(nothing);
  // The sheet and the page pushed inside it count one each.
  expect([stack.depth.value, layers[0]?.closesWithoutAsking]).toEqual([2, false]);
  // Back on an inner stack starts from the outermost one and works inwards, so either stack could
  // be asked here.
  inner.back();
  expect([inner.layers.value.length, stack.layers.value.length]).toEqual([1, 2]);
  expect(layers[0]?.closesWithoutAsking).toBe(true);
  inner.back();
  expect([stack.layers.value.length, stack.depth.value]).toEqual([1, 0]);
});

test('closing a layer closes the stack inside it, where nothing opens afterwards', async () => {
  const { layers } = stackOf('page');
  const inner = new LayerStack(layers[0]);
  const waiting = inner.dialog(nothing, { label: '提示' });
  layers[0]?.close();
  expect(await waiting).toBeUndefined();
  // The released stack has no top layer, so the new one is ended at once and its result is already
  // settled.
  const late = inner.open('dialog', nothing);
  expect([late.open, await late.result, inner.layers.value]).toEqual([false, undefined, []]);
});

test('a route listener hears only of its own page, and only of pages', () => {
  const { stack, layers } = stackOf('page');
  const heard: string[] = [];
  const tell = (what: string) => () => heard.push(what);
  const listener = {
    pushed: tell('pushed'),
    covered: tell('covered'),
    uncovered: tell('uncovered'),
    popped: tell('popped'),
  };
  layers[0]?.observe(listener);
  layers[0]?.observe(listener);
  const inner = new LayerStack(layers[0]);
  // The inner first page is covered whenever the page around it is, though nothing lies over it in
  // its own stack.
  inner.layers.value[0]?.observe({ covered: tell('inner covered'), uncovered: tell('inner uncovered') });
  stack.open('dialog', nothing).close();
  const page = stack.open('page', nothing);
  page.close();
  void stack.push(nothing);
  stack.reset(); // closing a covered page does not count as uncovering it
  expect(heard).toEqual([
    'pushed',
    'covered',
    'inner covered',
    'uncovered',
    'inner uncovered',
    'covered',
    'inner covered',
    'popped',
  ]);
});

test('a page is uncovered when the last page over it closes', async () => {
  const { stack, layers } = stackOf('page', 'page');
  const told = vi.fn();
  void stack.layers.value[0]?.whenUncovered().then(told);
  layers[0]?.close();
  // Lets pending promise callbacks run, so that a wrong early call would show up.
  await delay(0);
  expect(told).not.toHaveBeenCalled();
  layers[1]?.close();
  await delay(0);
  expect(told).toHaveBeenCalledOnce();
});

test('a tab shows its own toasts and opens its layers on the shared stack', () => {
  const stack = new LayerStack();
  const tab = stack.withToasts(new ToastLayer());
  tab.toast('已关注');
  // The tab inherits the list of layers from `stack` and replaces just the toasts.
  void tab.dialog(nothing, { label: '提示' });
  expect([tab.toasts.current.value?.text, stack.toasts.current.value]).toEqual(['已关注', undefined]);
  expect(stack.layers.value.length).toBe(2);
});
