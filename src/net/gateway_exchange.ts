import type { GatewaySigning } from '#data/app_config.ts';
import { type Connectivity, type HttpClient, HttpError, type HttpResponse } from '#platform/platform.ts';
import { type Endpoint, hostOf, withPath } from './endpoint.ts';
import { type GatewayCall, GatewayError } from './gateway.ts';
import type { OriginManager } from './origin_manager.ts';
import type { RetryBudget } from './retry_budget.ts';
import { texts } from './texts.ts';
import { wire } from './wire.ts';
import { writeRequest } from './write_request.ts';

const DEFAULT_TIMEOUT_MS = 60_000;
const MAX_ATTEMPTS = 6;
/** After this time without a reply, a repeatable call also tries the next endpoint. */
const SILENCE_TIMEOUT_MS = 5000;
/** The time limit without a network: enough to switch networks, and short enough to report the failure soon. */
const OFFLINE_TIMEOUT_MS = 3000;

interface ExchangeServices {
  readonly http: HttpClient;
  readonly origins: OriginManager;
  readonly connectivity: Pick<Connectivity, 'network'>;
  readonly budget: RetryBudget;
  readonly signing: GatewaySigning;
  readonly clientInfo: string;
}

/**
 * Sends one call: tries one endpoint after another until one replies. Repeats a request that may have reached
 * the service only when that does no harm. One deadline and one signal apply to all attempts.
 */
export class GatewayExchange {
  private readonly deadline: number;
  private readonly repeatable: boolean;
  private readonly answered = new AbortController();
  private readonly signal: AbortSignal | undefined;
  private attempts = 0;
  /** Attempts without an outcome. */
  private running = 0;

  constructor(
    private readonly services: ExchangeServices,
    private readonly call: GatewayCall,
    private readonly serviceName: string,
    private readonly token: string | null,
  ) {
    this.deadline = performance.now() + (call.timeoutMs ?? DEFAULT_TIMEOUT_MS);
    this.repeatable = call.repeatable ?? call.method === 'GET';
    // Only a repeatable call can have several attempts running.
    const { signal } = call;
    const ends = signal ? [signal, this.answered.signal] : [this.answered.signal];
    this.signal = this.repeatable ? AbortSignal.any(ends) : signal;
  }

  async reply(): Promise<HttpResponse> {
    const { origins, budget } = this.services;
    const endpoint = await this.nextEndpoint();
    const sending = this.send(endpoint);
    if (this.repeatable && (await isSilent(sending)) && budget.take()) {
      // Keeps the only endpoint, which may just be slow: all other calls would have to wait for its return.
      if (origins.pool.hasOther(endpoint)) origins.reportEndpointFailure(endpoint);
      const reply = await firstOf(sending, this.reply());
      this.answered.abort(); // cancels the attempts that are still running
      return reply;
    }
    try {
      const reply = await sending;
      budget.earn();
      return reply;
    } catch (error) {
      if (!(error instanceof HttpError) || error.kind === 'aborted') throw error;
      origins.reportEndpointFailure(endpoint);
      if (!error.maybeReached || (this.repeatable && budget.take())) return this.reply();
      const message = this.repeatable ? texts.unreachable : texts.unconfirmed;
      throw new GatewayError('unreachable', message, 0, undefined, { cause: error });
    }
  }

  private async nextEndpoint(): Promise<Endpoint> {
    const { origins, connectivity } = this.services;
    const offline = connectivity.network.peek() === 'none' && this.running === 0;
    const timeoutMs = offline ? Math.min(this.msLeft(), OFFLINE_TIMEOUT_MS) : this.msLeft();
    const { signal } = this;
    let cause: unknown = `${this.attempts} attempts`;
    if (this.attempts++ < MAX_ATTEMPTS && timeoutMs > 0) {
      try {
        return await origins.pool.awaitPoolEndpoint(this.serviceName, { timeoutMs, signal });
      } catch (error) {
        signal?.throwIfAborted();
        // An attempt from before a network failure may hang until the time limit.
        if (this.running > 0) return this.nextEndpoint();
        cause = error;
      }
    }
    throw new GatewayError('unreachable', texts.unreachable, 0, undefined, { cause });
  }

  private async send(endpoint: Endpoint): Promise<HttpResponse> {
    const { http, signing, clientInfo } = this.services;
    const { path, headers, ...written } = writeRequest(this.call, this.token, signing);
    const { headers: hostHeaders, certificateName } = hostOf(endpoint.origin);
    this.running++;
    try {
      return await http.send({
        ...written,
        url: withPath(endpoint.baseUrl, path),
        headers: { ...headers, ...hostHeaders, ...(clientInfo && { [wire.clientInfo]: clientInfo }) },
        certificateName,
        timeoutMs: this.msLeft(),
        signal: this.signal,
      });
    } finally {
      this.running--;
    }
  }

  private msLeft(): number {
    return Math.ceil(this.deadline - performance.now());
  }
}

function isSilent(sending: Promise<unknown>): Promise<boolean> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, SILENCE_TIMEOUT_MS, true);
    const end = () => {
      clearTimeout(timer);
      resolve(false);
    };
    sending.then(end, end);
  });
}

/** Returns the first reply of two attempts. When both fail, rejects with the later attempt's error. */
async function firstOf<T>(earlier: Promise<T>, later: Promise<T>): Promise<T> {
  try {
    return await Promise.any([earlier, later]);
  } catch {
    return later;
  }
}
