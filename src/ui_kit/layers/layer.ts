import { computed } from '@preact/signals-core';
import type { ComponentChildren } from 'preact';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { LayerStack } from './layer_stack.ts';
import type { Transition } from './transitions.ts';

/** Pages fill the stack's area, sheets stand at its bottom, dialogs in its middle. */
export type LayerKind = 'page' | 'sheet' | 'dialog';

export interface LayerOptions {
  /** The colour that a sheet or dialog puts over the page below. */
  readonly barrier?: string;
  /** Whether a tap outside closes the layer and a sheet can be pulled down. Defaults to true. */
  readonly closesByTouch?: boolean;
  /** Whether Back closes the layer. Defaults to true. */
  readonly closesByBack?: boolean;
  readonly transition?: Transition;
  /** The background of a page, visible until its content has loaded. */
  readonly background?: string;
  /** The accessible name of a sheet or dialog. */
  readonly label?: string;
  /** The page's path, by which `Navigation` recognises it. */
  readonly location?: string;
  /** A page does not open over one of the same identity. */
  readonly identity?: string;
}

/** Sheets and dialogs need an accessible name. */
export type ModalOptions = LayerOptions & { readonly label: string };

export interface BackOptions {
  /** Escape runs the handler too. For a view that lies over the layer, like a sheet. */
  readonly byEscape?: boolean;
}

/** Renders a layer. Gets the layer, to close it with a result. */
export type LayerContent<R = unknown> = (layer: Layer<R>) => ComponentChildren;

/** Hears when a page opens, is covered and uncovered, and closes. */
export interface RouteListener {
  /** The page has opened. A later listener is called at once. */
  pushed?(): void;
  /** Another page has opened over it. */
  covered?(): void;
  uncovered?(): void;
  popped?(): void;
}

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
