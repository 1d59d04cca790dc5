import { randomBytes } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { recordKeys } from '#telemetry/wire.ts';
import { readBody, sendJson, sendText } from '../http_server.ts';
import type { Switches } from '../switches.ts';
import { type LogAccess, LogRefusal, readLogRequest } from './log_request.ts';

/** A stored report. The service stores every value as text. */
export type LogRecord = Readonly<Record<string, string>>;

/** The path for switches that disturb the log service: `sandbox.switches.drop(LOG_PATH)`. */
export const LOG_PATH = 'logstores';

const HOST = 'log.porchlight.test';

/**
 * Accepts reports by the rules of Alibaba Cloud's log service. The real service stores a repeated record twice. Here
 * each id counts once, as in the evaluation of the reports.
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

  /** The records in the order in which they arrived. */
  get records(): LogRecord[] {
    return [...this.kept.values()];
  }

  /** The section of the deployment file for this service. */
  settings(origin: string) {
    const { port } = new URL(origin);
    return { endpoint: `http://${HOST}:${port}`, connectAddress: '127.0.0.1', ...this.access };
  }

  keep(records: readonly LogRecord[]): void {
    for (const record of records) {
      const id = record[recordKeys.id] ?? record; // other clients send no id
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
