import { Scope } from './scope.ts';
import { type ReadonlySignal, ValueHolder } from './value_holder.ts';

/** A class, as the key under which its one object is found. */
// biome-ignore lint/suspicious/noExplicitAny: the arguments do not matter to a key
export type HolderClass<T> = abstract new (...args: any[]) => T;

type Maker = (holders: HolderScope) => object;

/**
 * The objects that live as long as something does (the application, a signed-in account, a room,
 * a page), found by their class. What is not here is looked for in the scope around it.
 */
export class HolderScope {
  private readonly scope = new Scope();
  private readonly makers = new Map<HolderClass<object>, Maker>();
  private readonly made = new Map<HolderClass<object>, object>();

  constructor(private readonly around?: HolderScope) {}

  get released(): boolean {
    return this.scope.released;
  }

  /** Made at its first use, released with the scope when it has a `release`. */
  provide<T extends object>(type: HolderClass<T>, make: (holders: HolderScope) => T): this {
    this.makers.set(type, make);
    return this;
  }

  /** Made now. */
  provideNow<T extends object>(type: HolderClass<T>, make: (holders: HolderScope) => T): this {
    this.provide(type, make);
    this.get(type);
    return this;
  }

  /** Hands over an object that belongs to somebody else: it is not released here. */
  lend<T extends object>(type: HolderClass<T>, ready: T): this {
    this.made.set(type, ready);
    return this;
  }

  get<T extends object>(type: HolderClass<T>): T {
    const found = this.find(type);
    if (found) return found;
    throw new Error(`no ${type.name} in this scope or around it`);
  }

  find<T extends object>(type: HolderClass<T>): T | undefined {
    const ready = this.made.get(type);
    if (ready) return ready as T;
    const make = this.makers.get(type);
    if (!make) return this.around?.find(type);
    if (this.released) throw new Error(`${type.name} asked for after its scope was released`);
    const made = make(this);
    this.made.set(type, made);
    if ('release' in made && typeof made.release === 'function') this.scope.own(made as { release(): void });
    return made as T;
  }

  release(): void {
    this.scope.release();
  }
}

/**
 * Keeps one scope for the present value of a key (the signed-in account, say): another key replaces
 * it, no key ends it.
 */
export class KeyedHolderScope<K> {
  private readonly scope = new Scope();
  private readonly holder = new ValueHolder<HolderScope | undefined>(undefined);

  readonly current: ReadonlySignal<HolderScope | undefined> = this.holder;

  constructor(key: ReadonlySignal<K | undefined>, make: (key: K) => HolderScope) {
    this.scope.own(() => this.replace(undefined));
    let last: K | undefined;
    const stop = key.subscribe((next) => {
      if (next === last) return;
      last = next;
      this.replace(undefined);
      if (next !== undefined) this.replace(make(next));
    });
    this.scope.own(stop);
  }

  /** Views let go of the old scope before it is released. */
  private replace(next: HolderScope | undefined): void {
    const before = this.holder.peek();
    this.holder.value = next;
    before?.release();
  }

  release(): void {
    this.scope.release();
    this.holder.release();
  }
}
