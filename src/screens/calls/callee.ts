import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { Gateway } from '#net/gateway.ts';
import { type CallEntryRecord, requestCallEntry } from '#realtime/calls/call_entry.ts';

/** Whom a page offers for a call. */
export class Callee {
  private readonly scope = new Scope();
  private readonly shown: ValueHolder<CallEntryRecord | null>;
  private readonly failure = this.scope.own(new ValueHolder<unknown>(null));

  readonly entry: ReadonlySignal<CallEntryRecord | null>;
  readonly error: ReadonlySignal<unknown> = this.failure;

  constructor(
    private readonly gateway: Pick<Gateway, 'request'>,
    private readonly id: number,
    known: CallEntryRecord | null,
  ) {
    this.shown = this.scope.own(new ValueHolder(known));
    this.entry = this.shown;
  }

  start(): void {
    if (this.shown.peek()) return;
    this.failure.value = null;
    requestCallEntry(this.gateway, this.id, this.scope.signal).then(
      (entry) => this.show(entry),
      (error) => {
        this.failure.value = error;
      },
    );
  }

  show(entry: CallEntryRecord): void {
    this.shown.value = entry;
  }

  release(): void {
    this.scope.release();
  }
}
