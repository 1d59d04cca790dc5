import { randomBytes } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { recordKeys } from '#telemetry/wire.ts';
import { readBody, sendJson, sendText } from '../http_server.ts';
import type { Switches } from '../switches.ts';
import { type LogAccess, LogRefusal, readLogRequest } from './log_request.ts';

/** Every value is a text, as the service keeps it. */
export type LogRecord = Readonly<Record<string, string>>;

/** Under this path tests disturb the log service: `sandbox.switches.drop(LOG_PATH)`. */
export const LOG_PATH = 'logstores';

const HOST = 'log.porchlight.test';

/**
 * Takes reports as Alibaba Cloud's log service does, with its rules. That one keeps a record twice that comes
 * twice; here each id counts once, as for whoever evaluates them.
 */
export class LogService {
  private readonly access: LogAccess = {
    project: 'porchlight',
    store: 'events',
    accessId: 'sandbox',
    accessSecret: randomBytes(16).toString('hex'),
  };
  private readonly kept = new Map<unknown, LogRecord>();

  constructor(private readonly switches: Switches) {}

  /** In the order of coming. */
  get records(): LogRecord[] {
    return [...this.kept.values()];
  }

  /** The section of a deployment file that leads here. */
  settings(origin: string) {
    const { port } = new URL(origin);
    return { endpoint: `http://${HOST}:${port}`, connectAddress: '127.0.0.1', ...this.access };
  }

  keep(records: readonly LogRecord[]): void {
    for (const record of records) {
      const id = record[recordKeys.id] ?? record; // other clients give none
      if (!this.kept.has(id)) this.kept.set(id, record);
    }
  }

  readonly handle = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const body = await readBody(request);
    try {
      const records = readLogRequest(request, body, this.access);
      this.enter();
      this.keep(records);
    } catch (error) {
      if (!(error instanceof LogRefusal)) throw error;
      return sendJson(response, error.status, { errorCode: error.code, errorMessage: error.message });
    }
    if (await this.switches.mayReply(LOG_PATH)) sendText(response, 200, '');
    else response.destroy();
  };

  private enter(): void {
    try {
      this.switches.enter(LOG_PATH);
    } catch {
      throw new LogRefusal(503, 'ServerBusy', 'not now');
    }
  }
}
