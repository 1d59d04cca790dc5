import { MAX_TIMER_MS } from './delay.ts';

/** A resource that must be released: a function that releases it, or an object with a `release` method. */
type Owned = (() => void) | { release(): void };

type Watcher = { made(scope: Scope): void; released(scope: Scope): void };
let watcher: Watcher | undefined;

/** Called for every scope that is created and released. Tests use it to find scopes left open. */
export function watchScopes(next: Watcher | undefined): void {
  watcher = next;
}

/**
 * Owns resources (timers, listeners, other holders) and releases them all in one call, newest first. A second
 * release does nothing.
 */
export class Scope {
  private owned: Owned[] | undefined = [];
  private aborter: AbortController | undefined;

  constructor() {
    watcher?.made(this);
  }

  get released(): boolean {
    return this.owned === undefined;
  }

  /** Aborted at release. Pass it to anything that can be cancelled. */
  get signal(): AbortSignal {
    this.aborter ??= new AbortController();
    if (this.released) this.aborter.abort();
    return this.aborter.signal;
  }

  /** Keeps a resource until release. After the release it is released at once. */
  own<T extends Owned>(thing: T): T {
    if (this.owned) this.owned.push(thing);
    else releaseOwned(thing);
    return thing;
  }

  /** Releases one resource early. */
  drop(thing: Owned): void {
    const at = this.owned?.lastIndexOf(thing) ?? -1;
    if (at < 0) return;
    this.owned?.splice(at, 1);
    releaseOwned(thing);
  }

  /** Runs `action` once after `ms`, unless the scope is released first. */
  after(ms: number, action: () => void): () => void {
    const cancel = () => clearTimeout(timer);
    const timer = setTimeout(
      () => {
        this.drop(cancel);
        action();
      },
      Math.min(ms, MAX_TIMER_MS),
    );
    return this.own(cancel);
  }

  /** Runs `action` every `ms` until release. */
  every(ms: number, action: () => void): () => void {
    const timer = setInterval(action, Math.min(ms, MAX_TIMER_MS));
    return this.own(() => clearInterval(timer));
  }

  release(): void {
    const owned = this.owned;
    if (!owned) return;
    this.owned = undefined;
    watcher?.released(this);
    const failures: unknown[] = [];
    const attempt = (step: () => void) => {
      try {
        step();
      } catch (error) {
        failures.push(error); // the rest must still be released
      }
    };
    attempt(() => this.aborter?.abort());
    for (const thing of owned.reverse()) attempt(() => releaseOwned(thing));
    if (failures.length === 1) throw failures[0];
    if (failures.length > 1) throw new AggregateError(failures, 'releasing a scope');
  }
}

function releaseOwned(thing: Owned): void {
  if (typeof thing === 'function') thing();
  else thing.release();
}
