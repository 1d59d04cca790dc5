import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { Gateway } from '#net/gateway.ts';
import { type CallEntryRecord, requestCallEntry } from '#realtime/calls/call_entry.ts';

/** The person whom a page offers for a call. */
export class Callee {
  private readonly scope = new Scope();
  private readonly shown: ValueHolder<CallEntryRecord | null>;
  private readonly errorHolder = this.scope.own(new ValueHolder<unknown>(null));

  readonly entry: ReadonlySignal<CallEntryRecord | null>;
  readonly error: ReadonlySignal<unknown> = this.errorHolder;

  constructor(
    private readonly gateway: Gateway,
    private readonly id: number,
    /** The person's entry in the list, shown until the service has answered. */
    known: CallEntryRecord | null,
  ) {
    this.shown = this.scope.own(new ValueHolder(known));
    this.entry = this.shown;
  }

  start(): void {
    this.load();
  }

  /** Loads the current price, so that nobody agrees to an old one. */
  load(): void {
    const before = this.shown.peek();
    this.errorHolder.value = null;
    requestCallEntry(this.gateway, before?.id ?? this.id, this.scope.signal).then(
      (entry) => {
        if (this.shown.peek() === before) this.show(entry);
      },
      (error) => {
        this.errorHolder.value = error;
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
