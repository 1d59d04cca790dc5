import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { Layer, LayerStack } from './layer_stack.ts';

/** How a layer is currently drawn. */
export interface DrawnLayer {
  readonly layer: Layer;
  /** Closed, and animating out. */
  readonly leaving: boolean;
  /** Fully covered by a page that has arrived. */
  readonly hidden: boolean;
  /** Below another layer, or leaving: the person cannot use it. */
  readonly covered: boolean;
  /**
   * Whether to set `inert`. It restyles every element of the layer, so it waits until the sheet or dialog above has
   * arrived. Right below a page it is not needed.
   */
  readonly inert: boolean;
}

/** The layers of a stack to draw: the open ones, and closed ones that are still visible. */
export class LayerScene {
  private readonly scope = new Scope();
  private readonly drawnHolder = new ValueHolder<readonly DrawnLayer[]>([]);
  /** The open pages that have arrived, which hide everything below. */
  private readonly resting: Set<Layer>;

  readonly drawn = this.drawnHolder;

  constructor(private readonly stack: LayerStack) {
    // Layers opened before the first drawing appear without an animation.
    for (const layer of stack.layers.peek()) layer.entered.value = true;
    this.resting = new Set(stack.layers.peek().filter(isPage));
    this.scope.own(stack.layers.subscribe(() => this.update()));
  }

  /** Called when a layer has arrived. */
  rest(layer: Layer): void {
    layer.entered.value = true;
    if (!layer.open) return;
    if (isPage(layer)) this.resting.add(layer);
    this.update();
  }

  /** Called when a finger starts to move a page: the layers below become visible again. */
  dragBegins(layer: Layer): void {
    this.resting.delete(layer);
    this.update();
  }

  /** Called when a closed layer has left. */
  drop(layer: Layer): void {
    this.drawnHolder.update((drawn) => drawn.filter((one) => one.layer !== layer));
    this.update();
  }

  release(): void {
    this.scope.release();
    this.drawnHolder.release();
  }

  private update(): void {
    if (this.stack.layers.peek().length === 0) return; // a released stack leaves as it is, with the layer around it
    for (const page of this.resting) if (!page.open) this.resting.delete(page);
    const layers = withClosed(
      this.drawnHolder.peek().map(({ layer }) => layer),
      this.stack.layers.peek(),
    );
    const seen = layers.filter((layer, at) => layer.open || this.staysSeen(layers.slice(at + 1)));
    this.drawnHolder.value = seen.map((layer, at) => {
      const above = seen.slice(at + 1);
      const over = above.find((one) => one.open);
      return {
        layer,
        leaving: !layer.open && !above.some(isPage),
        hidden: above.some((one) => one.open && this.resting.has(one)),
        covered: !layer.open || over !== undefined,
        inert: !(over && isPage(over)) && (!layer.open || over?.entered.peek() === true),
      };
    });
  }

  /** Whether a closed layer is still visible: until it has left, or until the page over it has arrived. */
  private staysSeen(above: readonly Layer[]): boolean {
    const pages = above.filter(isPage);
    return pages.length === 0 || pages.some((page) => page.open && !this.resting.has(page));
  }
}

const isPage = ({ kind }: Layer) => kind === 'page';

/** The open layers, with the closed ones still drawn over the layers they lay on. */
function withClosed(before: readonly Layer[], layers: readonly Layer[]): readonly Layer[] {
  const merged = [...layers];
  let at = 0;
  for (const layer of before) {
    const place = merged.indexOf(layer);
    if (place < 0) merged.splice(at++, 0, layer);
    else at = place + 1;
  }
  return merged;
}
