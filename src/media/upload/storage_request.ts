import { delay } from '#core/delay.ts';
import type { StorageSettings } from '#data/app_config.ts';
import { type HttpClient, HttpError, type HttpRequest, type HttpResponse } from '#platform/platform.ts';

const MAX_TRIES = 4;
/** Fails a request that has neither sent nor received anything for this long. */
const IDLE_TIMEOUT_MS = 60_000;
const TOTAL_TIMEOUT_MS = 6 * 60 * 60_000;

type StorageRequest = Omit<HttpRequest, 'timeoutMs' | 'address' | 'signal' | 'url'> & {
  readonly host: string;
  /** Starts with a slash and is already URL-encoded. */
  readonly path: string;
};

/** An unexpected status in an answer of the storage. */
export class StorageRefusal extends Error {
  override readonly name = 'StorageRefusal';

  constructor(readonly status: number) {
    super(`the storage answered ${status}`);
  }
}

/**
 * Sends a request to the storage, and retries when the connection or the storage fails. That is safe: each
 * try puts the same bytes in the same place. The request is built again for each try, because a
 * signature expires.
 */
export async function sendToStorage(
  http: HttpClient,
  { scheme, connectAddress }: Pick<StorageSettings, 'scheme' | 'connectAddress'>,
  write: () => Promise<StorageRequest>,
  signal: AbortSignal,
): Promise<HttpResponse> {
  for (let tried = 1; ; tried++) {
    signal.throwIfAborted();
    const stalled = new AbortController();
    let timer = setTimeout(() => stalled.abort(), IDLE_TIMEOUT_MS);
    try {
      const { host, path, onSent, ...request } = await write();
      const answer = await http.send({
        ...request,
        url: `${scheme}://${host}${path}`,
        address: connectAddress || undefined,
        timeoutMs: TOTAL_TIMEOUT_MS,
        signal: AbortSignal.any([signal, stalled.signal]),
        onSent(sent, total) {
          clearTimeout(timer);
          timer = setTimeout(() => stalled.abort(), IDLE_TIMEOUT_MS);
          onSent?.(sent, total);
        },
      });
      // 203: the file is stored, but the storage could not notify the service.
      if (answer.status < 300 && answer.status !== 203) return answer;
      throw new StorageRefusal(answer.status);
    } catch (error) {
      signal.throwIfAborted();
      if (tried === MAX_TRIES || !mayPass(error)) throw error;
    } finally {
      clearTimeout(timer);
    }
    await delay(1000 * 2 ** (tried - 1), signal);
  }
}

function mayPass(error: unknown): boolean {
  if (error instanceof StorageRefusal) return error.status >= 500 || error.status === 203;
  return error instanceof HttpError && error.kind !== 'certificate';
}

/** Turns an object key into the path of a URL. */
export const storagePath = (key: string) => `/${key.split('/').map(encodeURIComponent).join('/')}`;
