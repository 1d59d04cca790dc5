import { computed } from '@preact/signals-core';
import type { ComponentChildren } from 'preact';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { BackOptions, LayerKind, LayerOptions, ModalOptions, RouteListener } from './layer_options.ts';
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
    layer.busyBefore = this.toasts.blocking.peek();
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

  /** Called when the first page's view has ended: closes the layers over it, up to one that outlasts the view. */
  viewEnded(): void {
    for (const layer of this.layersHolder.peek()) {
      if (layer.options.outlasts) break;
      layer.close();
    }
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

/** Renders a layer. Gets the layer, to close it with a result. */
export type LayerContent<R = unknown> = (layer: Layer<R>) => ComponentChildren;

/** An open page, sheet or dialog, and the handle that closes it. */
export class Layer<R = unknown> {
  private resolve: ((result: R | undefined) => void) | undefined;
  private readonly listeners = new Map<RouteListener, () => void>();
  private readonly backHandlers = new ValueHolder<readonly (BackOptions & { run(): unknown })[]>([]);
  private wasCovered = false;

  /** Resolves to the result the layer is closed with: `undefined` after Back or a tap outside. */
  readonly result = new Promise<R | undefined>((resolve) => {
    this.resolve = resolve;
  });

  /** Whether the opening animation has ended. Written by `LayerHost`. */
  readonly entered = new ValueHolder(false);

  /** What the area was busy with when the layer opened. It does not block the layer. */
  busyBefore: ReadonlySet<object> = new Set();

  /** The page's title, once its view has set one. */
  readonly title = new ValueHolder<string | undefined>(undefined);

  /** The stacks inside the layer, such as a sheet's own pages. */
  readonly inner = new ValueHolder<readonly LayerStack[]>([]);

  /** Whether another page covers the layer, or the layer around it. Keeps its value once the layer is closed. */
  readonly covered: ReadonlySignal<boolean> = computed(() => {
    const { layers, around } = this.stack;
    const at = layers.value.indexOf(this as Layer);
    if (at >= 0) {
      const pageAbove = layers.value.slice(at + 1).some(({ kind }) => kind === 'page');
      this.wasCovered = pageAbove || (around?.covered.value ?? false);
    }
    return this.wasCovered;
  });

  /** Whether a view inside the layer covers it, which Back closes first. See `useOverlay`. */
  readonly overlaid: ReadonlySignal<boolean> = computed(() =>
    this.backHandlers.value.some(({ byEscape }) => byEscape),
  );

  /** Whether the layer is the top one of its stack. */
  readonly onTop: ReadonlySignal<boolean> = computed(
    () => this.stack.layers.value.at(-1) === (this as Layer),
  );

  /** Whether nothing lies over the layer's view: no other layer, no overlay, and no layer or overlay inside it. */
  readonly clear: ReadonlySignal<boolean> = computed(
    () =>
      this.onTop.value &&
      !this.overlaid.value &&
      this.inner.value.every(({ layers }) => layers.value.every((layer) => layer.clear.value)),
  );

  constructor(
    readonly stack: LayerStack,
    readonly kind: LayerKind,
    /** Missing for a first page that a view draws itself below its stack. */
    readonly content?: LayerContent<R>,
    readonly options: LayerOptions = {},
  ) {}

  /** False as soon as the layer is closed, also while it still animates out. */
  get open(): boolean {
    return this.stack.layers.peek().includes(this as Layer);
  }

  /** Whether Back would simply close the layer. */
  get closesWithoutAsking(): boolean {
    if (this.stack.layers.peek()[0] === (this as Layer) || this.options.closesByBack === false) return false;
    return (
      this.backHandlers.peek().length === 0 && this.inner.peek().every(({ depth }) => depth.peek() === 0)
    );
  }

  /** Resolves once no other page covers the layer. */
  whenUncovered(): Promise<void> {
    return new Promise((resolve) => {
      const stop = this.covered.subscribe((covered) => {
        if (covered) return;
        resolve();
        queueMicrotask(() => stop()); // the listener may be called at once
      });
    });
  }

  /** Closes the layer, wherever in the stack it is. The first page of a stack stays. */
  close(result?: R): void {
    this.stack.remove(this as Layer, result);
  }

  /**
   * Makes Back run the handler in place of closing the layer. The newest handler wins. A handler that decides
   * later returns a promise. Returns the function that removes the handler.
   */
  onBack(handler: () => unknown, options: BackOptions = {}): () => void {
    const own = { ...options, run: handler };
    this.backHandlers.update((handlers) => [...handlers, own]);
    return () => this.backHandlers.update((handlers) => handlers.filter((one) => one !== own));
  }

  /** Returns the function that stops listening. Adding a listener twice has no effect. */
  observe(listener: RouteListener): () => void {
    const stop = () => {
      this.listeners.get(listener)?.();
      this.listeners.delete(listener);
    };
    if (!this.open || this.listeners.has(listener)) return stop;
    listener.pushed?.();
    let before = false;
    const unfollow = this.covered.subscribe((covered) => {
      if (covered === before) return;
      before = covered;
      if (covered) listener.covered?.();
      else listener.uncovered?.();
    });
    this.listeners.set(listener, unfollow);
    return stop;
  }

  /** For the stack: whether Escape closes the layer or an overlay in it. */
  get takesEscape(): boolean {
    return this.kind !== 'page' || this.backHandlers.peek().at(-1)?.byEscape === true;
  }

  /** For the stack: returns true when a handler handled Back, a promise while it still decides. */
  takeBack(): boolean | Promise<unknown> {
    const handler = this.backHandlers.peek().at(-1);
    const asking = handler?.run();
    return asking instanceof Promise ? asking : handler !== undefined;
  }

  /** For the stack, once it has removed the layer. */
  end(result?: R): void {
    for (const stack of this.inner.peek()) stack.release();
    for (const [listener, unfollow] of this.listeners) {
      unfollow();
      listener.popped?.();
    }
    this.listeners.clear();
    this.resolve?.(result);
  }
}
