import { toBase64 } from '#core/base64.ts';
import { decodeJsonMap, optionalText } from '#core/json.ts';
import type { LogServiceSettings } from '#data/app_config.ts';
import type { NtpTimeService } from '#net/ntp_time_service.ts';
import type { HttpClient, HttpResponse } from '#platform/platform.ts';
import type { LogRecord } from './telemetry.ts';

const TIMEOUT_MS = 15_000;

/** `later`: the service did not accept the records now, but may do so later. */
export type SendOutcome = 'taken' | 'refused' | 'later';

/** Codes for a request whose clock was wrong. */
const CLOCK_CODES = ['RequestTimeExpired', 'RequestTimeTooSkewed'];
const BUSY_CODES = ['WriteQuotaExceed', 'ShardWriteQuotaExceed'];
/**
 * Statuses for a slow request, too many requests, and a wrong project, store, key or signature, which the
 * deployment can correct.
 */
const PASSING_STATUSES = [408, 429, 401, 404];

/**
 * The HTTP interface of Alibaba Cloud's log service. Stores a record twice when it is sent again after a lost
 * answer, so evaluations must count each record id once.
 */
export class LogService {
  private key: Promise<CryptoKey> | undefined;
  private readonly told = new Set<string>();

  constructor(
    private readonly http: HttpClient,
    private readonly settings: LogServiceSettings,
    private readonly clock: () => Pick<NtpTimeService, 'serverTime' | 'syncClockWithNtpServers'>,
  ) {}

  /** Sends records, each given as JSON. */
  async send(records: readonly string[], signal: AbortSignal): Promise<SendOutcome> {
    const { endpoint, project, store, connectAddress } = this.settings;
    const url = new URL(`/logstores/${encodeURIComponent(store)}/shards/lb`, endpoint);
    url.hostname = `${project}.${url.hostname}`;
    const { body, headers } = await writeBody(records.map((json) => decodeJsonMap(json) as LogRecord));
    try {
      const answer = await this.http.send({
        url: url.href,
        address: connectAddress || undefined,
        method: 'POST',
        headers: await this.sign(url.pathname, headers),
        body,
        timeoutMs: TIMEOUT_MS,
        signal,
      });
      return answer.status >= 200 && answer.status < 300 ? 'taken' : this.outcomeOf(answer);
    } catch {
      return 'later';
    }
  }

  private outcomeOf(answer: HttpResponse): SendOutcome {
    const { status } = answer;
    if (status >= 500) return 'later';
    const error = decodeJsonMap(answer.text());
    const code = optionalText(error, 'errorCode');
    if (code === null) return 'later'; // the answer is not from the service itself
    if (CLOCK_CODES.includes(code)) void this.clock().syncClockWithNtpServers();
    if (CLOCK_CODES.includes(code) || BUSY_CODES.includes(code)) return 'later';
    if (!this.told.has(code)) {
      this.told.add(code);
      console.warn(`the log service refuses records: ${status} ${code}`, optionalText(error, 'errorMessage'));
    }
    return PASSING_STATUSES.includes(status) ? 'later' : 'refused';
  }

  private async sign(path: string, headers: Readonly<Record<string, string>>) {
    const signed: Record<string, string> = {
      ...headers,
      Date: new Date(await this.clock().serverTime()).toUTCString(),
      'x-log-apiversion': '0.6.0',
      'x-log-signaturemethod': 'hmac-sha1',
    };
    const own = Object.keys(signed)
      .filter((name) => name.startsWith('x-log-'))
      .sort()
      .map((name) => `${name}:${signed[name]}`);
    const plain = ['Content-MD5', 'Content-Type', 'Date'].map((name) => signed[name]);
    const signature = await this.hmac(['POST', ...plain, ...own, path].join('\n'));
    return { ...signed, Authorization: `LOG ${this.settings.accessId}:${signature}` };
  }

  /** HMAC-SHA1, computed outside the page's main thread. */
  private async hmac(text: string): Promise<string> {
    const encoder = new TextEncoder();
    this.key ??= crypto.subtle.importKey(
      'raw',
      encoder.encode(this.settings.accessSecret),
      { name: 'HMAC', hash: 'SHA-1' },
      false,
      ['sign'],
    );
    return toBase64(new Uint8Array(await crypto.subtle.sign('HMAC', await this.key, encoder.encode(text))));
  }
}

/** The body of a batch, and the headers that describe it. */
async function writeBody(records: readonly LogRecord[]) {
  const { md5Of, writeLogGroup } = await import('./log_group.ts'); // loaded late: the first page does not need it
  const group = writeLogGroup(records);
  const body = await deflate(group);
  const headers = {
    'Content-Type': 'application/x-protobuf',
    'Content-MD5': md5Of(body),
    'x-log-bodyrawsize': String(group.length),
    'x-log-compresstype': 'deflate',
  };
  return { body, headers };
}

/** Compresses a batch to about a tenth, because its records are much alike. */
async function deflate(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const packed = new Blob([bytes]).stream().pipeThrough(new CompressionStream('deflate'));
  return new Uint8Array(await new Response(packed).arrayBuffer());
}
