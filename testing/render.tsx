import { type ComponentChildren, render as place } from 'preact';
import { act } from 'preact/test-utils';
import { page } from 'vitest/browser';
import { openScreen } from '#ui_kit/frame/screen_metrics.ts';

let root: HTMLElement | undefined;
let closeScreen: (() => void) | undefined;

/** Renders a view on the test's page and returns a locator for it. A second call replaces the view. */
export function render(view: ComponentChildren) {
  if (!root) {
    root = document.createElement('div');
    root.dataset.testid = 'view'; // otherwise the locator searches for the text that the view first contained
    document.body.append(root);
    closeScreen = openScreen(root);
  }
  place(view, root);
  return page.elementLocator(root);
}

export function clear(): void {
  if (!root) return;
  act(() => place(null, root as HTMLElement)); // views release their resources only after the next frame
  closeScreen?.();
  root.remove();
  root = undefined;
}
