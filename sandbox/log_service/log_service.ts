import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { recordKeys } from '#telemetry/wire.ts';
import { readBody, sendText } from '../http_server.ts';
import type { Switches } from '../switches.ts';

export type LogRecord = Readonly<Record<string, unknown>>;

/** Under this path tests disturb the log service: `sandbox.switches.drop(LOG_PATH)`. */
export const LOG_PATH = 'logs';

/** Keeps what applications report, each record once however often it comes. */
export class LogService {
  private readonly secret = randomBytes(16).toString('hex');
  private readonly kept = new Map<unknown, LogRecord>();

  constructor(private readonly switches: Switches) {}

  /** In the order of coming. */
  get records(): LogRecord[] {
    return [...this.kept.values()];
  }

  /** The section of a deployment file that leads here. */
  settings(origin: string) {
    return {
      endpoint: `${origin}/${LOG_PATH}`,
      project: 'porchlight',
      store: 'events',
      accessId: 'sandbox',
      accessSecret: this.secret,
    };
  }

  keep(records: readonly LogRecord[]): void {
    for (const record of records) {
      const id = record[recordKeys.id];
      if (!this.kept.has(id)) this.kept.set(id, record);
    }
  }

  readonly handle = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const body = await readBody(request);
    if (!this.isSigned(request, body)) return sendText(response, 403, 'the signature is wrong');
    try {
      this.switches.enter(LOG_PATH);
    } catch {
      return sendText(response, 503, 'not now');
    }
    const records: unknown = JSON.parse(body.toString());
    if (!isRecordList(records)) return sendText(response, 400, 'not a list of records');
    this.keep(records);
    if (await this.switches.mayReply(LOG_PATH)) sendText(response, 200, '');
    else response.destroy();
  };

  private isSigned({ method, url, headers }: IncomingMessage, body: Buffer): boolean {
    const [, given = ''] = /^LOG sandbox:(.+)$/.exec(headers.authorization ?? '') ?? [];
    const expected = createHmac('sha256', this.secret).update(`${method}\n${url}\n`).update(body).digest();
    const bytes = Buffer.from(given, 'base64');
    return bytes.length === expected.length && timingSafeEqual(bytes, expected);
  }
}

function isRecordList(value: unknown): value is LogRecord[] {
  return Array.isArray(value) && value.every((one) => typeof one?.[recordKeys.id] === 'string');
}
