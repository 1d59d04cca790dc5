import { type ComponentChildren, render as place } from 'preact';
import { page } from 'vitest/browser';

let root: HTMLElement | undefined;

/** Places a view on the test's page and gives a locator of it; a second call replaces the view. */
export function render(view: ComponentChildren) {
  if (!root) {
    root = document.createElement('div');
    root.style.cssText = 'position: fixed; inset: 0; background: #141218; color: #fefefa;';
    document.body.append(root);
  }
  place(view, root);
  return page.elementLocator(root);
}

export function clear(): void {
  if (!root) return;
  place(null, root);
  root.remove();
  root = undefined;
}
