import { computed } from '@preact/signals-core';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { Layer, type LayerContent, type LayerKind, type LayerOptions, type ModalOptions } from './layer.ts';
import { ToastLayer } from './toast_layer.ts';

/**
 * The open pages, sheets and dialogs of an area, the lowest first. Covered pages stay alive. Each layer is closed
 * by its own handle, and Back closes the top one.
 *
 * A stack may live inside a layer, for a sheet's own pages or a room's panels. Its layers stay within that area
 * and close with the layer around them.
 */
export class LayerStack {
  private readonly layersHolder = new ValueHolder<readonly Layer[]>([new Layer(this, 'page')]);

  /** The first page can be replaced but not closed. Empty once the stack is released. */
  readonly layers: ReadonlySignal<readonly Layer[]> = this.layersHolder;

  /** How many times Back can close something, inner stacks included. */
  readonly depth: ReadonlySignal<number> = computed(() => {
    const layers = this.layersHolder.value;
    // The first page cannot be closed, but an overlay on it can. Every other layer counts as one.
    const overFirst = !this.around && layers[0]?.overlaid.value ? 1 : 0;
    return layers
      .flatMap((layer) => layer.inner.value)
      .reduce((sum, stack) => sum + stack.depth.value, overFirst + Math.max(0, layers.length - 1));
  });

  constructor(
    readonly around?: Layer,
    readonly toasts: ToastLayer = new ToastLayer(),
  ) {
    around?.inner.update((stacks) => [...stacks, this]);
  }

  get top(): Layer | undefined {
    return this.layersHolder.peek().at(-1);
  }

  /** Opens a layer and returns its handle. On a released stack the layer is closed from the start. */
  open<R>(kind: LayerKind, content: LayerContent<R>, options?: LayerOptions): Layer<R> {
    const layer = new Layer(this, kind, content, options);
    if (this.top) this.change([...this.layersHolder.peek(), layer as unknown as Layer]);
    else layer.end();
    return layer;
  }

  /** Opens a page. Resolves to the result that it is closed with. */
  push<R>(content: LayerContent<R>, options?: LayerOptions): Promise<R | undefined> {
    return this.open('page', content, options).result;
  }

  /** Replaces the top page. */
  replace<R>(content: LayerContent<R>, options?: LayerOptions): Promise<R | undefined> {
    if (!this.top) return Promise.resolve(undefined);
    const layer = new Layer(this, 'page', content, options);
    const layers = this.layersHolder.peek();
    const topPage = layers.findLastIndex(({ kind }) => kind === 'page');
    this.change([...layers.slice(0, topPage), layer as unknown as Layer]);
    return layer.result;
  }

  /** Opens a card in the middle of the area. */
  dialog<R>(content: LayerContent<R>, options: ModalOptions): Promise<R | undefined> {
    return this.open('dialog', content, options).result;
  }

  /** Opens a panel at the bottom of the area, which can be pulled down. */
  sheet<R>(content: LayerContent<R>, options: ModalOptions): Promise<R | undefined> {
    return this.open('sheet', content, options).result;
  }

  /** Opens a sheet that does not dim the page below it. */
  showModalRoute<R>(content: LayerContent<R>, options: ModalOptions): Promise<R | undefined> {
    return this.sheet(content, { barrier: 'transparent', ...options });
  }

  /** Closes the top layer, unless it is the first page. */
  popRouteWithResult(result?: unknown): void {
    this.top?.close(result);
  }

  /** Closes a layer. A page takes the sheets and dialogs over it along. */
  remove(layer: Layer, result?: unknown): void {
    const layers = this.layersHolder.peek();
    const at = layers.indexOf(layer);
    if (at < 1) return;
    const pageAbove = layers.findIndex(({ kind }, index) => index > at && kind === 'page');
    const end = layer.kind !== 'page' ? at + 1 : pageAbove < 0 ? layers.length : pageAbove;
    this.change([...layers.slice(0, at), ...layers.slice(end)], layer, result);
  }

  /** Closes everything over the first page, and replaces that page if `content` is given. */
  reset(content?: LayerContent, options?: LayerOptions): void {
    const first = content ? new Layer(this, 'page', content, options) : this.layersHolder.peek()[0];
    if (this.top && first) this.change([first]);
  }

  /**
   * Handles the system's Back for the whole application, from any stack: the top layer handles it or closes.
   * Returns false when nothing is left to close, and a promise while a layer still decides.
   */
  back(): boolean | Promise<unknown> {
    return this.around ? this.around.stack.back() : this.takeBack();
  }

  /** Handles the Escape key: like Back for sheets, dialogs and overlays, but pages stay. */
  escape(): void {
    if (this.takesEscape) this.back();
  }

  /** Shows a short text for a moment. */
  toast(text: string): void {
    this.toasts.show(text);
  }

  /** The same stack with another area for toasts, such as a tab's own. */
  withToasts(toasts: ToastLayer): LayerStack {
    return Object.create(this, { toasts: { value: toasts } });
  }

  /** Closes all layers. Called when the view or layer that owns the stack leaves. */
  release(): void {
    this.around?.inner.update((stacks) => stacks.filter((stack) => stack !== this));
    this.change([]);
  }

  private get takesEscape(): boolean {
    const { top } = this;
    return top !== undefined && (top.takesEscape || top.inner.peek().some((stack) => stack.takesEscape));
  }

  private takeBack(): boolean | Promise<unknown> {
    const { top } = this;
    if (!top) return false;
    for (const inside of [...top.inner.peek()].reverse()) {
      const taken = inside.takeBack();
      if (taken) return taken;
    }
    const taken = top.takeBack();
    if (taken) return taken;
    if (top === this.layersHolder.peek()[0]) return false;
    if (top.options.closesByBack !== false) top.close();
    return true;
  }

  private change(next: readonly Layer[], closed?: Layer, result?: unknown): void {
    const gone = this.layersHolder.peek().filter((layer) => !next.includes(layer));
    this.layersHolder.value = next;
    for (const layer of gone.reverse()) layer.end(layer === closed ? result : undefined);
  }
}
