/*
 * Keeps a list of endpoints per service, sorted by rank, and hands out its head. A caller who
 * finds the list empty waits, and each update, addition or removal emits once so that waiting
 * callers look again. Removing a service's last endpoint also runs the callback. After release,
 * changes are ignored and asking for an endpoint fails.
 */
import { Emitter } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { type Endpoint, sameEndpoint } from './endpoint.ts';

const WAIT_TIMEOUT_MS = 10_000;

/** The endpoints that currently work, by service, the preferred one first. */
export class EndpointPool {
  private readonly services = new Map<string, readonly Endpoint[]>();
  private readonly changes = new Emitter();
  private released = false;

  constructor(private readonly onServiceEmptied: (serviceName: string) => void) {}

  updatePool(endpoints: readonly Endpoint[]): void {
    if (this.released) return;
    this.services.clear();
    for (const endpoint of endpoints) this.insert(endpoint);
    // Emits after the last insert, so that a waiting caller gets the lowest rank and not whichever
    // endpoint came first in the array.
    this.changes.emit();
  }

  addPoolEndpoint(endpoint: Endpoint): void {
    if (this.released || this.listOf(endpoint).some((one) => sameEndpoint(one, endpoint))) return;
    this.insert(endpoint);
    this.changes.emit();
  }

  removePoolEndpoint(endpoint: Endpoint): void {
    const before = this.listOf(endpoint);
    const rest = before.filter((one) => !sameEndpoint(one, endpoint));
    // A second removal of the same endpoint finds nothing, so it neither wakes anyone nor runs the
    // callback again.
    if (this.released || rest.length === before.length) return;
    this.services.set(endpoint.serviceName, rest);
    this.changes.emit();
    if (rest.length === 0) this.onServiceEmptied(endpoint.serviceName);
  }

  /** Whether the service has another working endpoint. */
  hasOther(endpoint: Endpoint): boolean {
    return this.listOf(endpoint).some((one) => !sameEndpoint(one, endpoint));
  }

  /** The service's preferred endpoint. When there is none, waits for one to return, up to a time limit. */
  async awaitPoolEndpoint(
    serviceName: string,
    { timeoutMs, signal }: { timeoutMs: number; signal?: AbortSignal },
  ): Promise<Endpoint> {
    const ready = this.firstOf(serviceName);
    if (ready) return ready;
    // A signal that is already aborted fires no event, so the listener below would miss it.
    signal?.throwIfAborted();
    const waiting = new Scope();
    try {
      return await new Promise((resolve, reject) => {
        const look = () => {
          // After release `firstOf` throws. Passing the error to `reject` ends the wait at once
          // instead of leaving it to the timer.
          try {
            const first = this.firstOf(serviceName);
            if (first) resolve(first);
          } catch (error) {
            reject(error);
          }
        };
        const abort = () => reject(signal?.reason);
        signal?.addEventListener('abort', abort);
        waiting.own(() => signal?.removeEventListener('abort', abort));
        waiting.own(this.changes.listen(look));
        // A limit of 60,000 ms is cut to 10,000; one of 3000 stays.
        waiting.after(Math.min(timeoutMs, WAIT_TIMEOUT_MS), () => {
          reject(new Error(`no endpoint for ${serviceName}`));
        });
      });
    } finally {
      waiting.release();
    }
  }

  release(): void {
    // Must come before the emit: waiting callers look again, run into the error in `firstOf` and
    // reject.
    this.released = true;
    this.changes.emit();
    this.changes.release();
  }

  private firstOf(serviceName: string): Endpoint | undefined {
    if (this.released) throw new Error('DDNS pool is disposed');
    return this.services.get(serviceName)?.[0];
  }

  private listOf({ serviceName }: Endpoint): readonly Endpoint[] {
    return this.services.get(serviceName) ?? [];
  }

  private insert(endpoint: Endpoint): void {
    // Sorting is stable, so an endpoint of equal rank goes behind those already listed.
    const list = [...this.listOf(endpoint), endpoint].sort((one, other) => one.rank - other.rank);
    this.services.set(endpoint.serviceName, list);
  }
}
