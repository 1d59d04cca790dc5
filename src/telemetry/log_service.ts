import { toBase64 } from '#core/base64.ts';
import type { LogServiceSettings } from '#data/app_config.ts';
import type { HttpClient } from '#platform/platform.ts';

const TIMEOUT_MS = 15_000;

/** `later`: the service did not take the records, but may take them another time. */
export type SendOutcome = 'taken' | 'refused' | 'later';

/**
 * The log service's web interface: `POST ENDPOINT/PROJECT/STORE` with a JSON list of records, signed with
 * the deployment's access secret. It keeps each record id once, so a batch whose answer was lost may come
 * again.
 */
export class LogService {
  private key: Promise<CryptoKey> | undefined;

  constructor(
    private readonly http: HttpClient,
    private readonly settings: LogServiceSettings,
  ) {}

  /** Sends a JSON text. */
  async send(records: string, signal: AbortSignal): Promise<SendOutcome> {
    const { endpoint, project, store, accessId } = this.settings;
    const url = new URL(`${endpoint}/${encodeURIComponent(project)}/${encodeURIComponent(store)}`);
    try {
      const { status } = await this.http.send({
        url: url.href,
        method: 'POST',
        headers: {
          'Content-Type': 'application/json',
          Authorization: `LOG ${accessId}:${await this.sign(`POST\n${url.pathname}\n${records}`)}`,
        },
        body: records,
        timeoutMs: TIMEOUT_MS,
        signal,
      });
      if (status >= 200 && status < 300) return 'taken';
      return status >= 400 && status < 500 && status !== 408 && status !== 429 ? 'refused' : 'later';
    } catch {
      return 'later';
    }
  }

  /** HMAC-SHA256, computed beside the page's own thread. */
  private async sign(text: string): Promise<string> {
    const encoder = new TextEncoder();
    this.key ??= crypto.subtle.importKey(
      'raw',
      encoder.encode(this.settings.accessSecret),
      { name: 'HMAC', hash: 'SHA-256' },
      false,
      ['sign'],
    );
    return toBase64(new Uint8Array(await crypto.subtle.sign('HMAC', await this.key, encoder.encode(text))));
  }
}
