import { computed } from '@preact/signals-core';
import type { ComponentChildren } from 'preact';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { LayerStack } from './layer_stack.ts';
import type { Transition } from './transitions.ts';

/** Pages fill the stack's area and hide what is below; sheets stand at its bottom, dialogs in its middle. */
export type LayerKind = 'page' | 'sheet' | 'dialog';

export interface LayerOptions {
  /** The colour between a sheet or dialog and what it covers. */
  readonly barrier?: string;
  /** Whether a tap beside it closes it and a sheet can be pulled down; yes when not said. */
  readonly closesByTouch?: boolean;
  /** Whether Back closes it; yes when not said. */
  readonly closesByBack?: boolean;
  readonly transition?: Transition;
  /** Of a page: seen until its content is there. */
  readonly background?: string;
  /** The accessible name of a sheet or dialog. */
  readonly label?: string;
  /** Where a page is, for whoever follows the person's way. */
  readonly location?: string;
  /** A page is not opened a second time over one of the same identity. */
  readonly identity?: string;
}

/** Whoever does not see a sheet or dialog is told what has opened. */
export type ModalOptions = LayerOptions & { readonly label: string };

export interface BackOptions {
  /** The Escape key does the same, as for a sheet: what Back closes lies over the layer. */
  readonly byEscape?: boolean;
}

/** What a layer shows. It gets the layer, to close it with a result. */
export type LayerContent<R = unknown> = (layer: Layer<R>) => ComponentChildren;

/** Told what happens to a layer. */
export interface RouteListener {
  /** It came on its stack; told at once to whoever begins to listen later. */
  pushed?(): void;
  /** Another page lies over it. */
  covered?(): void;
  uncovered?(): void;
  popped?(): void;
}

/** One thing that lies over another: a page, a sheet or a dialog. Whoever has it may close it. */
export class Layer<R = unknown> {
  private resolve: ((result: R | undefined) => void) | undefined;
  private readonly listeners = new Map<RouteListener, () => void>();
  private readonly backHandlers = new ValueHolder<readonly (BackOptions & { run(): unknown })[]>([]);
  private wasCovered = false;

  /** What it was closed with; nothing when the person left it by Back or a tap beside it. */
  readonly result = new Promise<R | undefined>((resolve) => {
    this.resolve = resolve;
  });

  /** Its way in has ended. The view that draws it writes this. */
  readonly entered = new ValueHolder(false);

  /** What a page is called, once its view has said so. */
  readonly title = new ValueHolder<string | undefined>(undefined);

  /** The stacks that live inside it, such as a sheet's own pages. */
  readonly inner = new ValueHolder<readonly LayerStack[]>([]);

  /** Another page lies over it, or over the layer that it is inside of. Closing it changes nothing here. */
  readonly covered: ReadonlySignal<boolean> = computed(() => {
    const { layers, around } = this.stack;
    const at = layers.value.indexOf(this as Layer);
    if (at >= 0) {
      const pageAbove = layers.value.slice(at + 1).some(({ kind }) => kind === 'page');
      this.wasCovered = pageAbove || (around?.covered.value ?? false);
    }
    return this.wasCovered;
  });

  /** Something that is no layer lies over it, and Back closes that first. */
  readonly overlaid: ReadonlySignal<boolean> = computed(() =>
    this.backHandlers.value.some(({ byEscape }) => byEscape),
  );

  /** Nothing lies over it on its stack, no sheet or dialog either. */
  readonly onTop: ReadonlySignal<boolean> = computed(
    () => this.stack.layers.value.at(-1) === (this as Layer),
  );

  constructor(
    readonly stack: LayerStack,
    readonly kind: LayerKind,
    /** None for the ground that a view puts below its own stack. */
    readonly content?: LayerContent<R>,
    readonly options: LayerOptions = {},
  ) {}

  /** False from the moment it is closed, also while it is still seen leaving. */
  get open(): boolean {
    return this.stack.layers.peek().includes(this as Layer);
  }

  /** Back would close it, and nothing else. */
  get closesWithoutAsking(): boolean {
    if (this.stack.layers.peek()[0] === (this as Layer) || this.options.closesByBack === false) return false;
    return (
      this.backHandlers.peek().length === 0 && this.inner.peek().every(({ depth }) => depth.peek() === 0)
    );
  }

  /** Ends as soon as no other page lies over it. */
  whenUncovered(): Promise<void> {
    return new Promise((resolve) => {
      const stop = this.covered.subscribe((covered) => {
        if (covered) return;
        resolve();
        queueMicrotask(() => stop()); // it may be told at once
      });
    });
  }

  /** Closes it, wherever it lies. The first page of a stack stays. */
  close(result?: R): void {
    this.stack.remove(this as Layer, result);
  }

  /**
   * Back runs the handler in place of closing this layer; of several the newest one. One that must ask
   * elsewhere first gives a promise. Returns the function that ends it.
   */
  onBack(handler: () => unknown, options: BackOptions = {}): () => void {
    const own = { ...options, run: handler };
    this.backHandlers.update((handlers) => [...handlers, own]);
    return () => this.backHandlers.update((handlers) => handlers.filter((one) => one !== own));
  }

  /** Returns the function that stops listening. Who listens already is not added again. */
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

  /** For its stack: Escape closes it, or something that lies over it. */
  get takesEscape(): boolean {
    return this.kind !== 'page' || this.backHandlers.peek().at(-1)?.byEscape === true;
  }

  /** For its stack: true when a handler took Back, a promise for as long as it still asks. */
  takeBack(): boolean | Promise<unknown> {
    const handler = this.backHandlers.peek().at(-1);
    const asking = handler?.run();
    return asking instanceof Promise ? asking : handler !== undefined;
  }

  /** For its stack, which has let go of it. */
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
