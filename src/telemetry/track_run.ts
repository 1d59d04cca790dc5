import { entriesOf, type TrackFields } from './track_fields.ts';
import { type TrackFlow, type TrackResult, type TrackStage, trackFlowTable } from './track_flows.ts';
import { fieldKeys } from './wire.ts';

/** The fields of a flow. */
export type FlowFields<F extends TrackFlow> = TrackFields<(typeof trackFlowTable)[F]['fields'][number]>;

type StageOf<F extends TrackFlow> = Extract<keyof (typeof trackFlowTable)[F]['orders'], TrackStage>;

export interface StageEvent {
  readonly flow: TrackFlow;
  readonly runKey: string;
  readonly stage: TrackStage;
  readonly order: number | undefined;
  readonly fields: TrackFields;
  readonly result?: TrackResult;
  readonly durationMs?: number;
}

interface RunReporter {
  emitStageEvent(event: StageEvent): void;
  /** Writes a line that explains a missing report. */
  note(message: string): void;
}

/** One pass of a person through a flow, from its first step to its single result. */
export class TrackRun<F extends TrackFlow = TrackFlow> {
  private readonly fields: TrackFields;
  private lastOrder = 0;
  private ended = false;

  constructor(
    readonly flow: F,
    readonly key: string,
    fields: FlowFields<F>,
    private readonly reporter: RunReporter,
  ) {
    this.fields = { ...fields };
  }

  get finished(): boolean {
    return this.ended;
  }

  /** Adds values for all later steps. Values that are already set stay. */
  addFields(fields: FlowFields<F>): void {
    for (const [field, value] of entriesOf(fields)) {
      const known = this.fields[field];
      if (value == null || value === known) continue;
      if (known == null) Object.assign(this.fields, { [field]: value });
      else this.reporter.note(`run ${this.key} has another ${fieldKeys[field]} already`);
    }
  }

  /** Reports a step. Its fields belong to this step only. */
  reportStep(stage: StageOf<F>, fields: FlowFields<F> = {}): void {
    if (this.ended) this.reporter.note(`run ${this.key} has ended before ${stage}`);
    else this.report(stage, fields);
  }

  /** Reports the end. Only the first call counts. */
  finish(
    result: TrackResult,
    options: { stage?: StageOf<F>; durationMs?: number; fields?: FlowFields<F> } = {},
  ): void {
    if (this.ended) return;
    const { stage = 'end', durationMs, fields = {} } = options;
    this.ended = this.report(stage, fields, { result, durationMs });
  }

  private report(
    stage: TrackStage,
    fields: TrackFields,
    end?: Pick<StageEvent, 'result' | 'durationMs'>,
  ): boolean {
    const orders: Partial<Record<TrackStage, number>> = trackFlowTable[this.flow].orders;
    const order = orders[stage];
    if (order !== undefined && order < this.lastOrder) {
      this.reporter.note(`run ${this.key} is beyond ${stage}`);
      return false;
    }
    this.reporter.emitStageEvent({
      flow: this.flow,
      runKey: this.key,
      stage,
      order,
      fields: { ...this.fields, ...fields },
      ...end,
    });
    this.lastOrder = order ?? this.lastOrder;
    return true;
  }
}
