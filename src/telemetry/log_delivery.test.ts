/*
 * Checks when records leave the device, in which batches, and what stays stored after success,
 * failure and a restart. The bench keeps the storage in an array and plays back prepared answers
 * of the network, while the delivery under test runs on a fake clock. A test prepares outcomes,
 * adds records, moves the clock and compares what was sent with what is still stored. Two
 * deliveries begun on one bench share its storage, which imitates a restart.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { LifecycleState } from '#platform/platform.ts';
import { LogDelivery } from './log_delivery.ts';
import type { Batch } from './log_queue.ts';
import type { SendOutcome } from './log_service.ts';

/** A device's storage and a network, with a delivery between them. */
class Bench {
  stored: string[] = [];
  /**
   * Answers for the coming sends, in order; an error is thrown instead of returned. Once the list
   * is empty, each send counts as taken.
   */
  outcomes: (SendOutcome | Error)[] = [];
  readonly sent: { at: number; ids: string[] }[] = [];
  readonly state = new ValueHolder<LifecycleState>('resumed');
  readonly restored = new Emitter();
  readonly facts = { gathered: Promise.resolve(), recordFacts: new ValueHolder({ model: 'Pixel' }) };
  private readonly began = Date.now();

  begin(): LogDelivery {
    const queue = {
      add: async (records: readonly string[]) => void this.stored.push(...records),
      next: async (size: number): Promise<Batch | null> => {
        const records = this.stored.slice(0, size);
        // Here `last` is a count from the front of the array, not a row number. That is enough
        // because new records are only appended.
        return records.length > 0 ? { last: records.length, records } : null;
      },
      remove: async ({ last }: Batch) => void this.stored.splice(0, last),
    };
    const send = async (records: readonly string[]) => {
      const ids = records.map((record) => JSON.parse(record).id);
      // Noted before the outcome is known, so failed and refused attempts appear in `sent` too.
      this.sent.push({ at: Math.round((Date.now() - this.began) / 1000), ids });
      const outcome = this.outcomes.shift() ?? 'taken';
      if (outcome instanceof Error) throw outcome;
      return outcome;
    };
    const platform = {
      lifecycle: { state: this.state },
      connectivity: { network: new ValueHolder('wifi' as const), restored: this.restored },
    };
    return new LogDelivery(queue, { send }, this.facts, platform);
  }

  get arrived(): string[] {
    return this.sent.flatMap(({ ids }) => ids);
  }
}

let bench: Bench;

beforeEach(() => {
  // The fake clock comes first, because the bench reads its starting time when it is created.
  vi.useFakeTimers();
  bench = new Bench();
});

afterEach(() => {
  vi.useRealTimers();
});

test('sends collected records in one batch, after the first frame', async () => {
  const delivery = bench.begin();
  for (const id of ['a', 'b', 'c']) delivery.add({ id });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(bench.sent).toEqual([]);
  // The three records were stored after 100 ms, but sending waits for this call and 2 s more. `d`
  // comes 5 s later, when that batch is gone, and so gets its own.
  delivery.start();
  await vi.advanceTimersByTimeAsync(5000);
  delivery.add({ id: 'd' });
  await vi.advanceTimersByTimeAsync(5000);
  expect(bench.sent.map(({ ids }) => ids)).toEqual([['a', 'b', 'c'], ['d']]);
  expect(bench.stored).toEqual([]);
  delivery.release();
});

test('waits longer after each failure, and continues at once when the network returns', async () => {
  bench.outcomes = ['later', new Error('the host is away'), 'later', 'later'];
  const delivery = bench.begin();
  delivery.add({ id: 'a' });
  delivery.start();
  await vi.advanceTimersByTimeAsync(20_000);
  // The pauses are 2, 4 and 8 s, so the sends fall at 2, 2 + 2, 4 + 4 and 8 + 8 s. The thrown
  // error counts like `later`.
  expect(bench.sent.map(({ at }) => at)).toEqual([2, 4, 8, 16]);
  // The fourth failure started a pause of 16 s, until second 32; the returning network ends it at
  // second 20.
  bench.restored.emit();
  await vi.advanceTimersByTimeAsync(0);
  expect(bench.sent.map(({ at }) => at)).toEqual([2, 4, 8, 16, 20]);
  expect(bench.stored).toEqual([]);
  delivery.release();
});

test('a closing page leaves its last records to the next one', async () => {
  const closing = bench.begin();
  closing.start();
  closing.add({ id: 'a' });
  // Leaving `resumed` stores at once, without the delay of 100 ms. Advancing by 0 ms only lets
  // pending promises finish.
  bench.state.value = 'detached';
  await vi.advanceTimersByTimeAsync(0);
  closing.release();
  expect(bench.stored).toEqual(['{"id":"a","model":"Pixel"}']);
  const next = bench.begin();
  next.start();
  await vi.advanceTimersByTimeAsync(5000);
  expect(bench.arrived).toEqual(['a']);
  next.release();
});

test('drops records that the service refuses', async () => {
  // A refused batch leaves the storage like a taken one; otherwise `bad` would be sent again
  // together with `good`.
  bench.outcomes = ['refused'];
  const delivery = bench.begin();
  delivery.add({ id: 'bad' });
  delivery.start();
  await vi.advanceTimersByTimeAsync(3000);
  delivery.add({ id: 'good' });
  await vi.advanceTimersByTimeAsync(3000);
  expect([bench.arrived, bench.stored]).toEqual([['bad', 'good'], []]);
  delivery.release();
});
