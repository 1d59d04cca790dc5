/*
 * Runs actions through an `ActionRunner` on a real layer stack and observes it from outside:
 * whether touches are blocked, which toast is current, and what `run` resolves to. The clock is
 * faked, so slow actions and the pause between taps pass only when a test advances it. Each test
 * gets a fresh stack and runner, and the runner is released before the real clock returns.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ErrorForPeople } from '#core/error_for_people.ts';
import { LayerStack } from '../layers/layer_stack.ts';
import { ActionRunner } from './run_action.ts';

class Refusal extends ErrorForPeople {
  constructor(
    message: string,
    readonly cancelled = false,
  ) {
    super(message);
  }
}

let layers: LayerStack;
let runner: ActionRunner;
beforeEach(() => {
  vi.useFakeTimers();
  layers = new LayerStack();
  runner = new ActionRunner(layers);
});
afterEach(() => {
  runner.release();
  vi.useRealTimers();
});

const blocked = () => layers.toasts.blocking.value.size > 0;
const notice = () => layers.toasts.current.value?.text;
/**
 * Builds an action that takes one second; the timer hands `result` on to `resolve`.
 */
const slow =
  <T>(result: T) =>
  () =>
    new Promise<T>((resolve) => setTimeout(resolve, 1000, result));

test('touches are blocked while an action runs, and free again before `done`', async () => {
  // The check sits inside `done` because it must hold at the moment of the call, not merely after
  // the run.
  const done = vi.fn(() => expect(blocked()).toBe(false));
  const ran = runner.run(slow('answer'), done);
  expect(blocked()).toBe(true);
  await vi.runAllTimersAsync();
  expect(await ran).toBe(true);
  expect(done).toHaveBeenCalledExactlyOnceWith('answer');
});

test('a second tap is ignored, except with another key', async () => {
  const action = vi.fn(async () => {});
  const tap = (key?: string) => runner.run(action, undefined, { key });
  // All three taps come before any action has ended: the second shares the missing key of the
  // first and is refused, while 'row' counts separately.
  expect(await Promise.all([tap(), tap(), tap('row')])).toEqual([true, false, true]);
  expect(await tap()).toBe(false); // the action is over, but this is still the same double tap
  vi.advanceTimersByTime(300);
  expect(await tap()).toBe(true);
});

// Each row gives a name, the rejected value and the expected toast, where undefined means that no
// toast appears.
test.each([
  ['a refusal in its own words', new Refusal('VIP only'), 'VIP only'],
  ['a form that is not complete', new Error('请填写标题'), '请填写标题'],
  ['nothing when it was given up', new Refusal('已取消', true), undefined],
  [
    'a fault of the platform, not in its words',
    new DOMException('Permission denied'),
    '没有成功，请稍后再试',
  ],
  ['something when there are no words', undefined, '没有成功，请稍后再试'],
])('the message of a failure: %s', async (_, error, told) => {
  expect(await runner.run(() => Promise.reject(error))).toBe(false);
  expect([notice(), blocked()]).toEqual([told, false]);
});

test('the message of a failure goes when the person tries again', async () => {
  const during = vi.fn();
  await runner.run(() => Promise.reject(new Error('请填写标题')));
  vi.advanceTimersByTime(300);
  // The action is `notice` itself, so `during` receives the text that was on screen while the
  // action ran. The failure's message is gone by then, but the later '已保存' is not a failure and
  // stays.
  await runner.run(notice, during);
  layers.toast('已保存');
  vi.advanceTimersByTime(300);
  await runner.run(notice, during);
  expect(during.mock.calls).toEqual([[undefined], ['已保存']]);
});

test('a failure that the view handles itself shows no toast', async () => {
  // Returns its finding instead of asserting it, so the result recorded by the mock shows that
  // touches were free when `failed` was called.
  const failed = vi.fn(() => !blocked());
  await runner.run(() => Promise.reject(new Error('no')), undefined, { failed });
  expect([failed.mock.results[0]?.value, notice()]).toEqual([true, undefined]);
});

test('nothing is shown once the view has left', async () => {
  const done = vi.fn();
  const runs = [
    runner.run(slow(1), done),
    runner.run(() => slow(1)().then(() => Promise.reject(new Error('late'))), done, { key: 2 }),
  ];
  runner.release();
  expect(blocked()).toBe(false);
  await vi.runAllTimersAsync();
  expect(await Promise.all(runs)).toEqual([false, false]);
  expect([done.mock.calls, notice()]).toEqual([[], undefined]);
});

test('an action learns that the person has left, and opens nothing while they are elsewhere', async () => {
  let inFront = true;
  // The second argument tells whether the person is still in front. Being elsewhere keeps `opened`
  // from being called but leaves the signal alone; only the release aborts it.
  const page = new ActionRunner(layers, () => inFront);
  const opened = vi.fn();
  let here: AbortSignal | undefined;
  const action = (signal: AbortSignal) => {
    here = signal;
    return slow(1)();
  };
  const ran = page.run(action, opened, { opens: true });
  inFront = false;
  await vi.runAllTimersAsync();
  expect([await ran, opened.mock.calls.length, here?.aborted]).toEqual([false, 0, false]);
  page.release();
  expect(here?.aborted).toBe(true);
});

test('a dialog that has closed itself can still run an action', async () => {
  // Released before the run starts, unlike the earlier test where the release comes during it:
  // here the action still blocks touches and reaches `done`.
  runner.release();
  const done = vi.fn();
  const ran = runner.run(slow(1), done);
  expect(blocked()).toBe(true);
  await vi.runAllTimersAsync();
  expect([await ran, done.mock.calls.length, blocked()]).toEqual([true, 1, false]);
});
