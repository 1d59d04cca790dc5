import { computed } from '@preact/signals-core';
import type { PagedItems } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { Gateway } from '#net/gateway.ts';
import { type CallEntryRecord, requestCallEntry } from '#realtime/calls/call_entry.ts';

/** Whom a page offers for a call. */
export class Callee {
  private readonly scope = new Scope();
  private readonly shown: ValueHolder<CallEntryRecord | null>;
  private readonly failure = this.scope.own(new ValueHolder<unknown>(null));

  /** As the list of callees knows them by now, where it does. */
  readonly entry: ReadonlySignal<CallEntryRecord | null> = computed(() => {
    const { value: shown } = this.shown;
    return this.listed.value.items.find(({ id }) => id === shown?.id) ?? shown;
  });
  readonly error: ReadonlySignal<unknown> = this.failure;

  constructor(
    private readonly gateway: Pick<Gateway, 'request'>,
    private readonly id: number,
    known: CallEntryRecord | null,
    private readonly listed: ReadonlySignal<PagedItems<CallEntryRecord>>,
  ) {
    this.shown = this.scope.own(new ValueHolder(known));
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
