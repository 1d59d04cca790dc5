import { Scope } from './scope.ts';
import { type ReadonlySignal, ValueHolder } from './value_holder.ts';

/** A class, used as the key of its one instance. */
// biome-ignore lint/suspicious/noExplicitAny: the arguments do not matter to a key
export type HolderClass<T> = abstract new (...args: any[]) => T;

type Maker = (holders: HolderScope) => object;

/**
 * Holds one instance per class for as long as something lives: the application, a signed-in account, a room, a
 * page. Such an object is called a holder: it holds the state and the services that many views share. Classes that
 * this scope does not have are looked up in the outer one.
 */
export class HolderScope {
  private readonly scope = new Scope();
  private readonly makers = new Map<HolderClass<object>, Maker>();
  private readonly made = new Map<HolderClass<object>, object>();

  constructor(private readonly around?: HolderScope) {}

  get released(): boolean {
    return this.scope.released;
  }

  /** Creates the object at its first use. Releases it with the scope if it has a `release` method. */
  provide<T extends object>(type: HolderClass<T>, make: (holders: HolderScope) => T): this {
    this.makers.set(type, make);
    return this;
  }

  /** Like `provide`, but creates the object now. */
  provideNow<T extends object>(type: HolderClass<T>, make: (holders: HolderScope) => T): this {
    this.provide(type, make);
    this.get(type);
    return this;
  }

  /** Adds an object that someone else owns: this scope does not release it. */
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
 * Keeps one scope for the current key, such as the signed-in account. A new key replaces the scope, no key
 * closes it.
 */
export class KeyedHolderScope<K> {
  private readonly scope = new Scope();
  private readonly currentHolder = new ValueHolder<HolderScope | undefined>(undefined);

  readonly current: ReadonlySignal<HolderScope | undefined> = this.currentHolder;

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

  /** Publishes the new scope first, so that views stop using the old one before it is released. */
  private replace(next: HolderScope | undefined): void {
    const before = this.currentHolder.peek();
    this.currentHolder.value = next;
    before?.release();
  }

  release(): void {
    this.scope.release();
    this.currentHolder.release();
  }
}
