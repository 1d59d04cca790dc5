/*
 * Sends signed POST requests to one resolver server and reads the decrypted answers. Both lookups
 * pass through one private method, which signs the question, sends it and decrypts the answer with
 * the key and vector that signing returned for that same request. A status other than 200 becomes
 * an exception, while one bad entry in a good answer of several names is only left out.
 */
import { decodeJsonMap, type JsonMap, optionalText } from '#core/json.ts';
import type { ResolverServer, ResolverSettings } from '#data/app_config.ts';
import type { HttpClient } from '#platform/platform.ts';
import { decryptFromBase64 } from './cipher.ts';
import { signResolverRequest } from './request_signer.ts';
import { readServicePointFromAnswer, type ServicePoint } from './service_point.ts';

const REQUEST_TIMEOUT_MS = 10_000;

/** A resolver server's answer was an error or did not fit the request. */
export class PelkHttpException extends Error {
  override readonly name = 'PelkHttpException';

  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message);
  }

  override toString(): string {
    return `${this.name}(${this.code}): ${this.message}`;
  }
}

/** Asks one resolver server for the addresses of services. */
export class ResolverClient {
  constructor(
    private readonly http: HttpClient,
    private readonly settings: ResolverSettings,
    private readonly server: ResolverServer,
    /** Describes this application to the server. */
    private readonly clientText: () => string,
  ) {}

  /** The server's name in logs. */
  toString(): string {
    const { scheme, host, port, connectAddress } = this.server;
    return `${scheme}://${host}:${port}${connectAddress && ` (${connectAddress})`}`;
  }

  /** Requests the service points of the given names. Leaves out unknown names and unreadable entries. */
  async resolveNamesOnServer(names: readonly string[]): Promise<Map<string, ServicePoint>> {
    // The names travel as one text, so a and b are asked for as "a,b".
    const answer = await this.post('/v1/resolve/multi', { name: names.join(',') });
    return new Map(
      Object.entries(decodeJsonMap(answer)).flatMap(([name, entry]) => {
        // One unreadable entry must not cost the caller the others: its empty list vanishes in
        // flatMap.
        try {
          return [[name, readServicePointFromAnswer(entry)]];
        } catch {
          return [];
        }
      }),
    );
  }

  async resolveProbeName(): Promise<JsonMap> {
    return decodeJsonMap(await this.post('/v1/resolve', { name: 'pelk.dns' }));
  }

  private async post(path: string, question: Readonly<Record<string, string>>): Promise<string> {
    const { scheme, host, port, connectAddress } = this.server;
    // The key and vector have to be kept until the answer arrives, because they decrypt it.
    const { headers, body, encryptionKey, iv } = await signResolverRequest(
      this.settings,
      this.clientText(),
      path,
      question,
    );
    const response = await this.http.send({
      url: `${scheme}://${host}:${port}${path}`,
      address: connectAddress || undefined,
      method: 'POST',
      headers,
      body,
      timeoutMs: REQUEST_TIMEOUT_MS,
    });
    if (response.status === 200) {
      // Without fatal, bytes that are not UTF-8 would silently become replacement characters in
      // the text.
      const utf8 = new TextDecoder('utf-8', { fatal: true });
      return utf8.decode(await decryptFromBase64(response.text(), encryptionKey, iv));
    }
    // Error bodies are read without decryption; only a 422 is taken as JSON with a message, and a
    // missing message becomes an empty text.
    const text = response.text();
    throw new PelkHttpException(
      response.status,
      response.status === 422 ? (optionalText(decodeJsonMap(text), 'message') ?? '') : text,
    );
  }
}
