import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { Layer } from './layer.ts';
import type { LayerStack } from './layer_stack.ts';

/** How one layer is drawn at the moment. */
export interface DrawnLayer {
  readonly layer: Layer;
  /** On its way out. */
  readonly leaving: boolean;
  /** Under a page that has come to rest: nothing of it is seen. */
  readonly hidden: boolean;
  /** Under anything at all, or leaving: the person is not at it. */
  readonly covered: boolean;
  /**
   * To be kept from touches and the focus. A page does so by itself for what is right below it: this would
   * style every element there once more, just when the page comes or goes.
   */
  readonly inert: boolean;
}

/** What is to be drawn of a stack: its layers, and those closed ones that are still seen. */
export class LayerScene {
  private readonly scope = new Scope();
  private readonly holder = new ValueHolder<readonly DrawnLayer[]>([]);
  /** Pages in their place, which hide everything below. */
  private resting: ReadonlySet<Layer>;

  readonly drawn = this.holder;

  constructor(private readonly stack: LayerStack) {
    // What was there before the stack is first drawn does not come in.
    for (const layer of stack.layers.peek()) layer.entered.value = true;
    this.resting = new Set(stack.layers.peek().filter(isPage));
    this.scope.own(stack.layers.subscribe(() => this.update()));
  }

  /** A layer has come to its place. */
  rest(layer: Layer): void {
    layer.entered.value = true;
    if (!isPage(layer) || !layer.open) return;
    this.resting = new Set(this.resting).add(layer);
    this.update();
  }

  /** A page moves aside under the finger: what is below is seen again. */
  stir(layer: Layer): void {
    this.resting = new Set([...this.resting].filter((page) => page !== layer));
    this.update();
  }

  /** A closed layer has left. */
  drop(layer: Layer): void {
    this.holder.update((drawn) => drawn.filter((one) => one.layer !== layer));
    this.update();
  }

  release(): void {
    this.scope.release();
    this.holder.release();
  }

  private update(): void {
    if (this.stack.layers.peek().length === 0) return; // ended: it leaves whole, with what it is inside of
    const layers = withClosed(
      this.holder.peek().map(({ layer }) => layer),
      this.stack.layers.peek(),
    );
    const seen = layers.filter((layer, at) => layer.open || this.staysSeen(layers.slice(at + 1)));
    this.holder.value = seen.map((layer, at) => {
      const above = seen.slice(at + 1);
      const over = above.find((one) => one.open);
      return {
        layer,
        leaving: !layer.open && !above.some(isPage),
        hidden: above.some((one) => one.open && this.resting.has(one)),
        covered: !layer.open || over !== undefined,
        inert: over ? !isPage(over) : !layer.open,
      };
    });
  }

  /** A closed layer is seen until it has left, or until the page that comes over it has come. */
  private staysSeen(above: readonly Layer[]): boolean {
    const pages = above.filter(isPage);
    return pages.length === 0 || pages.some((page) => page.open && !this.resting.has(page));
  }
}

const isPage = ({ kind }: Layer) => kind === 'page';

/** The layers, with the closed ones among those drawn before still over what they lay on. */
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
