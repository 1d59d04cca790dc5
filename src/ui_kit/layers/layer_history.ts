import { decodeJsonMap, optionalInt } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import type { LayerStack } from './layer_stack.ts';

/**
 * Connects the system's Back with the layers: the browser's history has one entry for each open layer. Addresses
 * are neither written nor read. After a reload, application and history start at the first page. Forward does
 * nothing.
 */
export class LayerHistory {
  private readonly scope = new Scope();
  /** The current history entry, and the last one. */
  private at: number;
  private last: number;
  /** Whether a requested move is still pending. Moves take a while, so only one runs at a time. */
  private moving = false;

  constructor(
    private readonly layers: Pick<LayerStack, 'depth' | 'back'>,
    private readonly page: Pick<Window, 'history' | 'navigation' | 'addEventListener'> = window,
  ) {
    this.at = this.last = depthOf(page.history.state);
    const { signal } = this.scope;
    page.addEventListener('popstate', (event) => this.arrive(depthOf(event.state)), { signal });
    // One update for all layers that open and close in one step.
    this.scope.own(layers.depth.subscribe(() => queueMicrotask(() => this.follow())));
  }

  release(): void {
    this.scope.release();
  }

  private arrive(at: number): void {
    const goesBack = !this.moving && at < this.at;
    this.moving = false;
    this.at = at;
    this.last = Math.max(this.last, at);
    const asking = goesBack && this.layers.back();
    if (asking instanceof Promise) void asking.finally(() => this.follow(true));
    else this.follow(true);
  }

  /**
   * Moves the history to the number of open layers. When Back closed no layer, it returns to the entry that was
   * left instead of adding one: browsers skip entries that a page adds without a touch.
   */
  private follow(entriesAhead = false): void {
    if (this.scope.released || this.moving) return;
    const wanted = this.layers.depth.peek();
    const reachable = entriesAhead ? Math.min(wanted, this.last) : this.at;
    const steps = (wanted < this.at ? wanted : reachable) - this.at;
    if (steps !== 0) {
      this.moving = true;
      this.go(steps);
      return;
    }
    while (this.at < wanted) {
      this.last = ++this.at;
      this.page.history.pushState({ depth: this.at }, '');
    }
  }

  /**
   * Moves by the keys of the application's own entries. An embedded web page adds entries between them, which
   * `history.go` would count, even after that page has closed.
   */
  private go(steps: number): void {
    const { navigation, history } = this.page;
    const index = navigation.currentEntry?.index ?? 0;
    const entry = navigation.entries()[Math.max(0, index + steps)];
    if (!entry || (index === 0 && steps < 0)) {
      // The browser has dropped its oldest entries. The first one left becomes the wanted one.
      this.moving = false;
      this.at = this.last = this.at + steps;
      history.replaceState({ depth: this.at }, '');
      return;
    }
    const { committed, finished } = navigation.traverseTo(entry.key);
    for (const end of [committed, finished]) end?.catch(() => {}); // replaced by a newer move
  }
}

function depthOf(state: unknown): number {
  return optionalInt(decodeJsonMap(state), 'depth') ?? 0;
}
