import { computed } from '@preact/signals-core';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { Layer, type LayerContent, type LayerKind, type LayerOptions, type ModalOptions } from './layer.ts';
import { ToastLayer } from './toast_layer.ts';

/**
 * Everything that appears over something else, the lowest first. Covered pages stay alive. Each layer
 * is closed by its own handle, and Back closes the top one.
 *
 * A stack inside a layer (a sheet's own pages, a room's panels) stays within its area; what is opened
 * on it goes with the layer around it.
 */
export class LayerStack {
  private readonly holder = new ValueHolder<readonly Layer[]>([new Layer(this, 'page')]);

  /** The first one is the ground: it is replaced, never closed. Empty once the stack has ended. */
  readonly layers: ReadonlySignal<readonly Layer[]> = this.holder;

  /** How often Back finds something to close, inner stacks included. */
  readonly depth: ReadonlySignal<number> = computed(() => {
    const layers = this.holder.value;
    // The first page stays, but not what lies over it. Every other layer counts by itself.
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
    return this.holder.peek().at(-1);
  }

  /** Opens a layer and gives its handle. On a stack that has ended it is closed from the start. */
  open<R>(kind: LayerKind, content: LayerContent<R>, options?: LayerOptions): Layer<R> {
    const layer = new Layer(this, kind, content, options);
    if (this.top) this.change([...this.holder.peek(), layer as unknown as Layer]);
    else layer.end();
    return layer;
  }

  /** Opens a page; the promise gives what it is closed with. */
  push<R>(content: LayerContent<R>, options?: LayerOptions): Promise<R | undefined> {
    return this.open('page', content, options).result;
  }

  /** Puts a page in the place of the top one. */
  replace<R>(content: LayerContent<R>, options?: LayerOptions): Promise<R | undefined> {
    if (!this.top) return Promise.resolve(undefined);
    const layer = new Layer(this, 'page', content, options);
    const layers = this.holder.peek();
    const topPage = layers.findLastIndex(({ kind }) => kind === 'page');
    this.change([...layers.slice(0, topPage), layer as unknown as Layer]);
    return layer.result;
  }

  /** A card in the middle of the area. */
  dialog<R>(content: LayerContent<R>, options: ModalOptions): Promise<R | undefined> {
    return this.open('dialog', content, options).result;
  }

  /** A panel at the bottom of the area, which can be pulled down. */
  sheet<R>(content: LayerContent<R>, options: ModalOptions): Promise<R | undefined> {
    return this.open('sheet', content, options).result;
  }

  /** A sheet that leaves what it covers as bright as it is. */
  showModalRoute<R>(content: LayerContent<R>, options: ModalOptions): Promise<R | undefined> {
    return this.sheet(content, { barrier: 'transparent', ...options });
  }

  /** Closes the top layer, unless it is the first page. */
  popRouteWithResult(result?: unknown): void {
    this.top?.close(result);
  }

  /** Closes a layer; with a page go the sheets and dialogs over it. */
  remove(layer: Layer, result?: unknown): void {
    const layers = this.holder.peek();
    const at = layers.indexOf(layer);
    if (at < 1) return;
    const pageAbove = layers.findIndex(({ kind }, index) => index > at && kind === 'page');
    const end = layer.kind !== 'page' ? at + 1 : pageAbove < 0 ? layers.length : pageAbove;
    this.change([...layers.slice(0, at), ...layers.slice(end)], layer, result);
  }

  /** Leaves a single page: the first one, or a page that takes its place. */
  reset(content?: LayerContent, options?: LayerOptions): void {
    const first = content ? new Layer(this, 'page', content, options) : this.holder.peek()[0];
    if (this.top && first) this.change([first]);
  }

  /**
   * What the system's Back does, wherever in the application it is called: the top layer takes it or
   * closes. False when nothing is left to close, a promise while a layer still asks what to do.
   */
  back(): boolean | Promise<unknown> {
    return this.around ? this.around.stack.back() : this.takeBack();
  }

  /** The Escape key: Back for sheets, dialogs and whatever else lies over a page, while pages stay. */
  escape(): void {
    if (this.takesEscape) this.back();
  }

  /** Shows a short text for a moment. */
  toast(text: string): void {
    this.toasts.show(text);
  }

  /** The same layers with another place for notices, as a tab has its own. */
  withToasts(toasts: ToastLayer): LayerStack {
    return Object.create(this, { toasts: { value: toasts } });
  }

  /** Closes everything, with the view or the layer that the stack belongs to. */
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
    if (top === this.holder.peek()[0]) return false;
    if (top.options.closesByBack !== false) top.close();
    return true;
  }

  private change(next: readonly Layer[], closed?: Layer, result?: unknown): void {
    const gone = this.holder.peek().filter((layer) => !next.includes(layer));
    this.holder.value = next;
    for (const layer of gone.reverse()) layer.end(layer === closed ? result : undefined);
  }
}
