import { type ComponentChildren, render as place } from 'preact';
import { act } from 'preact/test-utils';
import { page } from 'vitest/browser';
import { openStage } from '#ui_kit/frame/screen_metrics.ts';

let root: HTMLElement | undefined;
let closeStage: (() => void) | undefined;

/** Renders a view on the test's page and returns a locator for it. A second call replaces the view. */
export function render(view: ComponentChildren) {
  if (!root) {
    root = document.createElement('div');
    root.dataset.testid = 'view'; // otherwise the locator searches for the text that the view first contained
    document.body.append(root);
    closeStage = openStage(root);
  }
  place(view, root);
  return page.elementLocator(root);
}

export function clear(): void {
  if (!root) return;
  act(() => place(null, root as HTMLElement)); // views release their resources only after the next frame
  closeStage?.();
  root.remove();
  root = undefined;
}
