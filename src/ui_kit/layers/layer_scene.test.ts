/*
 * Checks which layers a scene draws, and with which flags, after each change to a stack. No view
 * runs here, so the tests themselves call `rest` when a layer has arrived and `drop` when it has
 * left. Lists run from bottom to top, starting with the stack's unlabelled first page, shown as
 * "ground".
 */
import { afterEach, expect, test } from 'vitest';
import type { LayerKind } from './layer_options.ts';
import { LayerScene } from './layer_scene.ts';
import { LayerStack } from './layer_stack.ts';

let scene: LayerScene | undefined;
afterEach(() => scene?.release());

function drawnStack() {
  const stack = new LayerStack();
  const drawing = new LayerScene(stack);
  scene = drawing;
  const open = (kind: LayerKind, label: string) => stack.open(kind, () => null, { label });
  /** Each layer with its flags: leaving, hidden, covered, inert. */
  const drawn = () =>
    drawing.drawn.value.map(({ layer, ...flags }) =>
      [
        layer.options.label ?? 'ground',
        ...Object.entries(flags).flatMap(([flag, on]) => (on ? flag : [])),
      ].join(' '),
    );
  return { stack, scene: drawing, open, drawn };
}

test('a page hides the layers below once it has arrived, until it leaves', () => {
  const { scene, open, drawn } = drawnStack();
  const dialog = open('dialog', 'dialog');
  expect(drawn()).toEqual(['ground covered', 'dialog']);
  scene.rest(dialog);
  const page = open('page', 'page');
  // The dialog goes without inert because the next open layer over it is a page; the ground has
  // the arrived dialog next.
  expect(drawn()).toEqual(['ground covered inert', 'dialog covered', 'page']);
  scene.rest(page);
  expect(drawn()).toEqual(['ground hidden covered inert', 'dialog hidden covered', 'page']);
  page.close();
  // Closing takes the page out of the resting set, so the layers below show while it animates out.
  expect(drawn()).toEqual(['ground covered inert', 'dialog', 'page leaving covered inert']);
  scene.drop(page);
  expect(drawn()).toEqual(['ground covered inert', 'dialog']);
});

test('a replaced page stays visible until the new one has arrived over it', () => {
  const { stack, scene, open, drawn } = drawnStack();
  scene.rest(open('page', 'old'));
  void stack.replace(() => null, { label: 'new' });
  // The old page is closed but not leaving: it stands still under the new one.
  expect(drawn()).toEqual(['ground covered', 'old covered', 'new']);
  const next = stack.top;
  if (next) scene.rest(next);
  expect(drawn()).toEqual(['ground hidden covered', 'new']);
});

test('of several pages closed at once only the top one is animated', () => {
  const { stack, scene, open, drawn } = drawnStack();
  for (const label of ['first', 'second']) scene.rest(open('page', label));
  open('sheet', 'sheet');
  stack.reset();
  // "first" goes at once, since the page over it is closed too.
  expect(drawn()).toEqual(['ground', 'second leaving covered inert', 'sheet leaving covered inert']);
});

test('a released stack stays drawn, and leaves with the layer around it', () => {
  const { stack, open, drawn } = drawnStack();
  open('sheet', 'sheet');
  stack.release();
  expect(drawn()).toEqual(['ground covered', 'sheet']);
});
