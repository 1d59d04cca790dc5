import { decodeJsonMap, optionalInt } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import type { LayerStack } from './layer_stack.ts';

/**
 * Gives the system's Back something to go back from: the browser's history has one entry for each
 * open layer. No address is written and none is read. After a reload the application stands at its
 * first page, and so does the history; Forward leads nowhere.
 */
export class LayerHistory {
  private readonly scope = new Scope();
  /** The entry that the browser stands at, and the last one that there is. */
  private at: number;
  private last: number;
  /** A move that was asked for here has not arrived. They take a while, and go one at a time. */
  private moving = false;

  constructor(
    private readonly layers: Pick<LayerStack, 'depth' | 'back'>,
    private readonly page: Pick<Window, 'history' | 'navigation' | 'addEventListener'> = window,
  ) {
    this.at = this.last = depthOf(page.history.state);
    const { signal } = this.scope;
    page.addEventListener('popstate', (event) => this.arrive(depthOf(event.state)), { signal });
    // Once for all layers that close and open in one step.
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
   * Brings the history to the number of layers. Where Back was not followed by a layer's end, the entry
   * that was left is gone to again: browsers pass over entries that a page adds without being touched.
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
   * By the application's own entries: a web page inside adds others between them, which `history.go`
   * would count, also when that page has gone.
   */
  private go(steps: number): void {
    const { navigation } = this.page;
    const entry = navigation.entries()[(navigation.currentEntry?.index ?? 0) + steps];
    if (!entry) return;
    const { committed, finished } = navigation.traverseTo(entry.key);
    for (const end of [committed, finished]) end?.catch(() => {}); // a newer move has taken its place
  }
}

function depthOf(state: unknown): number {
  return optionalInt(decodeJsonMap(state), 'depth') ?? 0;
}
