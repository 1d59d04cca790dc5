import { InOrder, Replaced } from '#core/in_order.ts';
import { Gateway, type GatewayCall, GatewayError } from '#net/gateway.ts';
import { HttpError } from '#platform/platform.ts';
import { checkFormat } from '#sandbox/gateway/call_formats.ts';
import { fakeHeldLocks } from './fake_window_locks.ts';

/** The answer's `data`, an error to throw, or a function of the call that returns or throws either. */
type FakeAnswer = unknown | Error | ((call: GatewayCall) => unknown);

/**
 * A gateway for tests that answers by path:
 *
 *     const gateway = new FakeGateway({ [wire.profilePath]: { name: 'Mia' } });
 *     gateway.answer(wire.followPath, refusal(13021, '已关注'));
 *     const held = gateway.hold(wire.profilePath); // the next answers wait ...
 *     held.release(); // ... until now
 *
 * Calls of the wrong kind or method fail. Like the real one it sends calls that change the same thing one after the
 * other, and fails with a `GatewayError` when the reader throws or the signal is aborted.
 */
export class FakeGateway extends Gateway {
  /** All calls that were sent, in order. */
  readonly calls: GatewayCall[] = [];

  private readonly answers: Map<string, FakeAnswer>;
  private readonly held = new Map<string, Promise<void>>();
  private readonly inOrder = new InOrder(fakeHeldLocks());

  constructor(answers: Record<string, FakeAnswer> = {}) {
    super();
    this.answers = new Map(Object.entries(answers));
  }

  answer(path: string, answer: FakeAnswer): this {
    this.answers.set(path, answer);
    return this;
  }

  /** Holds back the answers of a path until `release`. */
  hold(path: string): { release(): void } {
    let release = () => {};
    const released = new Promise<void>((resolve) => {
      release = resolve;
    });
    this.held.set(path, released);
    return {
      release: () => {
        if (this.held.get(path) === released) this.held.delete(path);
        release();
      },
    };
  }

  callsOf(path: string): GatewayCall[] {
    return this.calls.filter((call) => call.path === path);
  }

  /** The parameters of each call to a path. */
  paramsOf(path: string): NonNullable<GatewayCall['params']>[] {
    return this.callsOf(path).map((call) => call.params ?? {});
  }

  override request<T>(call: GatewayCall, read: (data: unknown) => T): Promise<T> {
    const { changes, signal, replaces } = call;
    const send = () => this.send(call, read);
    if (!changes) return send();
    const sent = replaces
      ? this.inOrder.runLatest(changes, send, signal)
      : this.inOrder.run(changes, send, signal);
    return sent.catch((error) => {
      throw error instanceof Replaced || (signal && error === signal.reason) ? cancelled(error) : error;
    });
  }

  private async send<T>(call: GatewayCall, read: (data: unknown) => T): Promise<T> {
    this.calls.push(call);
    checkFormat(call);
    const { signal } = call;
    if (signal?.aborted) throw cancelled(signal.reason);
    const answered = this.held.get(call.path) ?? Promise.resolve();
    await (signal ? Promise.race([answered, abortOf(signal)]) : answered);
    const data = await this.dataFor(call);
    if (signal?.aborted) throw cancelled(signal.reason);
    try {
      return read(structuredClone(data));
    } catch (cause) {
      throw new GatewayError('unreadable', `${call.path}: ${cause}`, 0, undefined, { cause });
    }
  }

  private async dataFor(call: GatewayCall): Promise<unknown> {
    if (!this.answers.has(call.path)) {
      throw new GatewayError('unexpected', `the test gave no answer for ${call.path}`);
    }
    const answer = this.answers.get(call.path);
    const data = await (typeof answer === 'function' ? answer(call) : answer);
    if (data instanceof Error) throw data;
    return data;
  }
}

/** The service refuses the request. */
export function refusal(code: number, message = 'refused', data?: unknown): GatewayError {
  return new GatewayError('refused', message, code, data);
}

/** The request never reached the service. */
export function unreachable(): GatewayError {
  return new GatewayError('unreachable', 'nothing answered');
}

/** The answer was lost, so the service may have carried the request out. */
export function lostAnswer(): GatewayError {
  const cause = new HttpError('noReply', true, 'no answer came');
  return new GatewayError('unreachable', 'no answer came', 0, undefined, { cause });
}

const cancelled = (cause: unknown) => new GatewayError('cancelled', 'cancelled', 0, undefined, { cause });

function abortOf(signal: AbortSignal): Promise<never> {
  return new Promise((_, reject) => {
    signal.addEventListener('abort', () => reject(cancelled(signal.reason)), { once: true });
  });
}
