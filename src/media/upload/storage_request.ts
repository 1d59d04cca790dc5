import { delay } from '#core/delay.ts';
import type { StorageSettings } from '#data/app_config.ts';
import { type HttpClient, HttpError, type HttpRequest, type HttpResponse } from '#platform/platform.ts';

const TRIES = 4;
/** Nothing more went out, or nothing came back, for so long. */
const STALLED_MS = 60_000;
const LONGEST_MS = 6 * 60 * 60_000;

type StorageRequest = Omit<HttpRequest, 'timeoutMs' | 'address' | 'signal' | 'url'> & {
  readonly host: string;
  /** With its slash in front, already encoded. */
  readonly path: string;
};

/** An answer of the storage that is not the one hoped for. */
export class StorageRefusal extends Error {
  override readonly name = 'StorageRefusal';

  constructor(readonly status: number) {
    super(`the storage answered ${status}`);
  }
}

/**
 * Sends a request to the storage, and again when the connection or the storage failed: each puts the
 * same bytes in the same place, so a second time changes nothing. It is written anew for each try, for
 * a signature holds only for a while.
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
    let timer = setTimeout(() => stalled.abort(), STALLED_MS);
    try {
      const { host, path, onSent, ...request } = await write();
      const answer = await http.send({
        ...request,
        url: `${scheme}://${host}${path}`,
        address: connectAddress || undefined,
        timeoutMs: LONGEST_MS,
        signal: AbortSignal.any([signal, stalled.signal]),
        onSent(sent, total) {
          clearTimeout(timer);
          timer = setTimeout(() => stalled.abort(), STALLED_MS);
          onSent?.(sent, total);
        },
      });
      // 203 is a stored file of which the service could not be told.
      if (answer.status < 300 && answer.status !== 203) return answer;
      throw new StorageRefusal(answer.status);
    } catch (error) {
      signal.throwIfAborted();
      if (tried === TRIES || !mayPass(error)) throw error;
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

/** An object's key as the path of an address. */
export const storagePath = (key: string) => `/${key.split('/').map(encodeURIComponent).join('/')}`;
