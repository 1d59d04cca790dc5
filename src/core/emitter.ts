/** Events for any number of listeners, heard in the order of listening. */
export class Emitter<T = void> {
  private listeners: ReadonlySet<(event: T) => void> = new Set();

  get listened(): boolean {
    return this.listeners.size > 0;
  }

  /** Returns the function that stops listening. */
  readonly listen = (listener: (event: T) => void): (() => void) => {
    const own = (event: T) => listener(event); // the same function may listen twice
    this.listeners = new Set([...this.listeners, own]);
    return () => {
      this.listeners = new Set([...this.listeners].filter((one) => one !== own));
    };
  };

  /** One failing listener does not keep the event from the others. */
  emit(event: T): void {
    for (const listener of this.listeners) {
      if (!this.listeners.has(listener)) continue; // stopped by one before it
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

/** What others see of an emitter. */
export type Events<T = void> = Pick<Emitter<T>, 'listen'>;

function reportError(error: unknown): void {
  queueMicrotask(() => {
    throw error;
  });
}
