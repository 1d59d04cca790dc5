/*
 * Runs a `LayerHistory` between a real `LayerStack` and a fake browser, and compares the number of
 * layers above the first page with the browser's position. Layers change through the stack, Back
 * and Forward through `Browser.move`, and both sides must end on the same number. Requested moves
 * arrive by a timer and changes of the stack are followed in a microtask, so the tests wait for
 * `settled` before they compare.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LayerHistory } from './layer_history.ts';
import { LayerStack } from './layer_stack.ts';

/** A fake browser history: moves arrive later, and a new entry removes those ahead. Keeps 10 entries. */
class Browser extends EventTarget {
  private entries: unknown[] = [null];
  at = 0;
  readonly history = this as unknown as History;

  get state() {
    return this.entries[this.at];
  }

  pushState(state: unknown): void {
    // At index 9 a push makes eleven entries, the oldest is dropped and the index stays 9, while
    // the depth in the state goes on to 10.
    this.entries = [...this.entries.slice(0, this.at + 1), state].slice(-10);
    this.stand(this.entries.length - 1);
  }

  replaceState(state: unknown): void {
    this.entries[this.at] = state;
  }

  readonly navigation = {
    entries: () => this.entries.map((_, at) => ({ key: String(at) })),
    traverseTo: (key: string) => {
      const steps = Number(key) - this.at;
      setTimeout(() => this.move(steps));
      return {};
    },
    currentEntry: { index: 0 },
  };

  move(steps: number): void {
    this.stand(this.at + steps);
    this.dispatchEvent(Object.assign(new Event('popstate'), { state: this.state }));
  }

  private stand(at: number): void {
    this.at = this.navigation.currentEntry.index = at;
  }
}

let following: LayerHistory | undefined;
beforeEach(() => void vi.useFakeTimers());
afterEach(() => following?.release());
const settled = () => vi.advanceTimersByTimeAsync(10);

function started(browser = new Browser()) {
  const layers = new LayerStack();
  following = new LayerHistory(layers, browser as unknown as Window);
  const open = () => layers.open('page', () => null);
  const state = () => ({ layers: layers.layers.value.length - 1, entry: browser.at });
  return { browser, layers, open, state };
}

test('the history has one entry for each open layer, however layers close', async () => {
  const { browser, layers, open, state } = started();
  open();
  open();
  const dialog = layers.open('dialog', () => null);
  await settled();
  expect(state()).toEqual({ layers: 3, entry: 3 });
  browser.move(-1);
  expect(dialog.open).toBe(false);
  layers.popRouteWithResult();
  open().close(); // opened and closed in one step: nothing for the browser to do
  await settled();
  expect(state()).toEqual({ layers: 1, entry: 1 });
  browser.move(-1);
  await settled();
  expect(state()).toEqual({ layers: 0, entry: 0 });
});

test('a refused Back leaves the entry for the next one', async () => {
  const { browser, open, layers, state } = started();
  const page = open();
  // `void` makes the handler return undefined, so `takeBack` reports true at once. With a returned
  // promise the history would wait for the dialog's answer before it goes forward again.
  const stop = page.onBack(() => void layers.dialog(() => null, { label: '提示' }));
  await settled();
  browser.move(-1);
  await settled();
  expect(state()).toEqual({ layers: 2, entry: 2 });
  browser.move(-2); // the browser skipped an entry: this is still one Back
  await settled();
  expect(state()).toEqual({ layers: 1, entry: 1 });
  stop();
  browser.move(-1);
  await settled();
  expect(state()).toEqual({ layers: 0, entry: 0 });
});

test('Forward does nothing, and a reload starts at the first page', async () => {
  const { browser, open, state } = started();
  open();
  open();
  await settled();
  browser.move(-1);
  browser.move(+1);
  await settled();
  expect(state()).toEqual({ layers: 1, entry: 1 });
  // Otherwise the old instance would go on answering the same browser's popstate events.
  following?.release();
  const again = started(browser);
  await settled();
  expect(again.state()).toEqual({ layers: 0, entry: 0 });
  again.open();
  await settled();
  expect(again.state()).toEqual({ layers: 1, entry: 1 });
});

test('Back still works after more pages than the browser keeps entries for', async () => {
  const { browser, layers, open, state } = started();
  // Of the 16 entries the last ten stay, with the depths 6 to 15. Going back 15 steps from index 9
  // ends at index 0, which says 6. Six more steps are impossible there, so `go` rewrites that
  // entry to depth 0.
  for (let page = 0; page < 15; page++) open();
  await settled();
  layers.reset();
  await settled();
  open();
  await settled();
  expect(state()).toEqual({ layers: 1, entry: 1 });
  browser.move(-1);
  await settled();
  expect(state()).toEqual({ layers: 0, entry: 0 });
});
