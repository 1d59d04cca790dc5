import { LruMap } from './lru_map.ts';

/**
 * Loads one value per key and keeps it. Callers share a running load; a failed load is forgotten, so the next
 * call tries again.
 */
export class AsyncCache<K, V> {
  private readonly loads: LruMap<K, Promise<V>>;
  private readonly arrived = new WeakMap<Promise<V>, { value: V }>();

  constructor(
    private readonly load: (key: K) => Promise<V>,
    { limit = Number.POSITIVE_INFINITY }: { limit?: number } = {},
  ) {
    this.loads = new LruMap(limit);
  }

  get(key: K): Promise<V> {
    return this.loads.get(key) ?? this.keep(key, this.load(key));
  }

  /** The value, if it is already loaded. */
  peek(key: K): V | undefined {
    const load = this.loads.peek(key);
    return load && this.arrived.get(load)?.value;
  }

  /** Replaces the held value and any running load. */
  put(key: K, value: V): void {
    const load = Promise.resolve(value);
    this.arrived.set(load, { value });
    this.loads.set(key, load);
  }

  forget(key: K): void {
    this.loads.delete(key);
  }

  clear(): void {
    this.loads.clear();
  }

  private keep(key: K, load: Promise<V>): Promise<V> {
    this.loads.set(key, load);
    load.then(
      (value) => this.arrived.set(load, { value }),
      () => {
        if (this.loads.peek(key) === load) this.loads.delete(key);
      },
    );
    return load;
  }
}

/** Starts `load` unless one for this key is running; all callers share its promise. */
export function joinPending<K, V>(pending: Map<K, Promise<V>>, key: K, load: () => Promise<V>): Promise<V> {
  const running = pending.get(key);
  if (running) return running;
  const started = load().finally(() => {
    if (pending.get(key) === started) pending.delete(key);
  });
  pending.set(key, started);
  return started;
}
