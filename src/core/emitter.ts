/** Sends events to any number of listeners, in the order in which they subscribed. */
export class Emitter<T = void> {
  private listeners: ReadonlySet<(event: T) => void> = new Set();

  get listened(): boolean {
    return this.listeners.size > 0;
  }

  /** Returns a function that stops listening. */
  readonly listen = (listener: (event: T) => void): (() => void) => {
    const own = (event: T) => listener(event); // a new function each time, so that one listener can subscribe twice
    this.listeners = new Set([...this.listeners, own]);
    return () => {
      this.listeners = new Set([...this.listeners].filter((one) => one !== own));
    };
  };

  /** A listener that throws does not keep the event from the others. */
  emit(event: T): void {
    for (const listener of this.listeners) {
      if (!this.listeners.has(listener)) continue; // an earlier listener removed it
      try {
        listener(event);
      } catch (error) {
        reportError(error);
      }
    }
  }

  release(): void {
    this.listeners = new Set();
  }
}

/** The listening side of an emitter. */
export type Events<T = void> = Pick<Emitter<T>, 'listen'>;

function reportError(error: unknown): void {
  queueMicrotask(() => {
    throw error;
  });
}
