import { LruMap } from '#core/lru_map.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserId } from '#data/ids.ts';
import { GatewayError } from '#net/gateway.ts';
import { diagnosticText, withoutQueries } from './clean_text.ts';
import { type EventFields, type TrackEventKind, validateTrackEvent } from './track_events.ts';
import { checkFieldSet, checkFieldValues, entriesOf, type TrackFields } from './track_fields.ts';
import {
  type TrackFlow,
  type TrackFlowRule,
  type TrackStage,
  terminalStages,
  trackFlowTable,
} from './track_flows.ts';
import { type FlowFields, type StageEvent, TrackRun } from './track_run.ts';
import {
  diagnosticNames,
  eventNames,
  fieldKeys,
  flowNames,
  recordKeys,
  recordTexts,
  reportKeys,
  resultNames,
  stageNames,
} from './wire.ts';

export type LogRecord = Record<string, string | number | boolean | null>;

/** Receives records for the log service. */
export interface LogSink {
  add(record: LogRecord): void;
  /** Records are held back until this is called. */
  start(): void;
}

type DiagnosticKind = keyof typeof diagnosticNames;

const MAX_RUNS = 1000;

interface TelemetryOptions {
  readonly sink: LogSink;
  readonly appTag: string;
  readonly network: ReadonlySignal<string>;
  /** Called for each event with wrong or missing fields; by default writes a line to the console. */
  readonly onInvalid?: (message: string) => void;
}

/**
 * Reports what happens in the application. Reports nothing before `enableReportingOnce`. No method here throws
 * or waits.
 */
export class Telemetry {
  private readonly launchId = crypto.randomUUID();
  private readonly enabledHolder = new ValueHolder(false);
  private readonly userIdHolder = new ValueHolder('');
  private page = '';
  private pageBefore = '';
  private readonly runs = new LruMap<string, TrackRun>(MAX_RUNS, (key, run) => {
    if (!run.finished) this.note(`run ${key} was forgotten before its end`);
  });

  readonly enabled: ReadonlySignal<boolean> = this.enabledHolder;
  /** The signed-in person; empty when there is none. */
  readonly userId: ReadonlySignal<string> = this.userIdHolder;

  constructor(private readonly options: TelemetryOptions) {}

  /** Call when the first frame has been drawn. */
  enableReportingOnce(): void {
    if (this.enabledHolder.peek()) return;
    this.enabledHolder.value = true;
    this.options.sink.start();
    this.reportEventIfEnabled('start');
  }

  identify(userId: UserId | null): void {
    this.userIdHolder.value = userId ?? '';
  }

  reportEventIfEnabled<K extends TrackEventKind>(
    kind: K,
    ...[fields = {} as EventFields<K>]: object extends EventFields<K> ? [EventFields<K>?] : [EventFields<K>]
  ): void {
    if (!this.enabledHolder.peek()) return;
    if (!this.acceptOrReportInvalid(validateTrackEvent(kind, fields))) return;
    this.deliver({
      ...fieldRecord(fields),
      [reportKeys.tag]: recordTexts.eventTag,
      [reportKeys.name]: eventNames[kind],
    });
  }

  /** Call with the path of the page in front whenever it changes. Another page counts as a page view. */
  pageChanged(path: string | undefined): void {
    const page = withoutQueries(path || '/');
    if (!this.enabledHolder.peek() || page === this.page) return;
    this.pageBefore = this.page;
    this.page = page;
    this.reportEventIfEnabled('pageView', { page, previousPage: this.pageBefore });
  }

  /** Returns the run with this key, or a new one. Without a key it is always new. */
  openTrackRun<F extends TrackFlow>(
    flow: F,
    { key = crypto.randomUUID(), fields = {} }: { key?: string; fields?: FlowFields<F> } = {},
  ): TrackRun<F> {
    const known = this.runs.get(key) as TrackRun<F> | undefined;
    if (known) {
      known.addFields(fields);
      return known;
    }
    const run = new TrackRun(flow, key, fields, this);
    this.runs.set(key, run as TrackRun);
    return run;
  }

  /** Used by track runs. */
  emitStageEvent({ flow, runKey, stage, order, fields, result, durationMs }: StageEvent): void {
    if (!this.enabledHolder.peek()) return;
    if (!this.acceptOrReportInvalid(validateStage(flow, stage, fields, result !== undefined))) return;
    this.deliver({
      ...fieldRecord(fields),
      ...(durationMs !== undefined && { [fieldKeys.durationMs]: Math.round(durationMs) }),
      [reportKeys.tag]: recordTexts.runTag,
      [reportKeys.name]: flowNames[flow],
      [reportKeys.runKey]: runKey,
      [reportKeys.stage]: stageNames[stage],
      [reportKeys.order]: order ?? 0,
      ...(result && { [reportKeys.result]: resultNames[result] }),
    });
  }

  /** Writes a line to the console, to explain a missing report. Used by track runs. */
  note(message: string): void {
    console.debug(message);
  }

  /** Reports an error inside the application. Shortens its texts and removes quotations. */
  sendTelemetryKeyValue(kind: DiagnosticKind, values: LogRecord): void {
    const cleaned = Object.entries(values).map(([key, value]) => [
      key,
      typeof value === 'string' ? diagnosticText(value) : value,
    ]);
    this.deliver({ ...Object.fromEntries(cleaned), [reportKeys.diagnostic]: diagnosticNames[kind] });
  }

  reportEngineError(origin: string, code: string | number, error: unknown): void {
    this.sendTelemetryKeyValue('request', {
      [reportKeys.origin]: origin,
      [reportKeys.code]: code,
      [reportKeys.message]: String(error),
    });
  }

  /** Reports a failed request. Refused and cancelled requests are not errors. */
  forwardRequestErrorRecord(error: unknown, path: string): void {
    if (!(error instanceof GatewayError)) return;
    if (error.kind === 'unreachable') this.reportEngineError(path, error.kind, error.message);
    if (error.kind === 'unreadable' || error.kind === 'unexpected') {
      this.reportEngineError(path, error.kind, error.cause ?? error.message);
    }
  }

  private acceptOrReportInvalid(message: string | null): boolean {
    if (message === null) return true;
    (this.options.onInvalid ?? console.warn)(message);
    this.sendTelemetryKeyValue('invalidEvent', { [reportKeys.message]: message });
    return false;
  }

  private deliver(record: LogRecord): void {
    this.options.sink.add({
      ...record,
      [recordKeys.id]: crypto.randomUUID(),
      [recordKeys.time]: Date.now(),
      [recordKeys.count]: 1,
      [recordKeys.launchId]: this.launchId,
      [recordKeys.currentPage]: this.page,
      [recordKeys.pageBefore]: this.pageBefore,
      [recordKeys.appTag]: this.options.appTag,
      [recordKeys.userId]: this.userIdHolder.peek(),
      [recordKeys.network]: this.options.network.peek(),
    });
  }
}

function fieldRecord(fields: TrackFields): LogRecord {
  const record: LogRecord = {};
  for (const [field, value] of entriesOf(fields)) {
    if (value != null) record[fieldKeys[field]] = typeof value === 'string' ? withoutQueries(value) : value;
  }
  return record;
}

function validateStage(
  flow: TrackFlow,
  stage: TrackStage,
  fields: TrackFields,
  hasResult: boolean,
): string | null {
  const { orders, fields: allowed, required }: TrackFlowRule = trackFlowTable[flow];
  const name = flowNames[flow];
  if (!(stage in orders)) return `${name}: has no stage ${stageNames[stage]}`;
  if (terminalStages.includes(stage) !== hasResult) {
    return `${name}: ${stageNames[stage]} ${hasResult ? 'takes no' : 'needs a'} result`;
  }
  return checkFieldSet(name, fields, required[stage] ?? [], allowed) ?? checkFieldValues(name, fields);
}
