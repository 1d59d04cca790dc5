/*
 * Sends reports through the application's own queue and client to a running sandbox and compares
 * what arrives in `sandbox.logs.records`. Each test gets a new sandbox and a new data directory,
 * and both are removed afterwards. The directory outlives a single host: two calls of `withHost`
 * in one test open the same stored queue, which is how a restart is played. The client takes its
 * address and keys from the sandbox's deployment, and a test overrides single settings to provoke
 * a refusal.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { hostPlatform } from '#host/host_platform.ts';
import type { HttpClient } from '#platform/platform.ts';
import { LogQueue } from '#telemetry/log_queue.ts';
import { LogService as LogServiceClient } from '#telemetry/log_service.ts';
import type { Sandbox } from '../sandbox.ts';
import { startSandbox } from '../start_sandbox.ts';
import { findInvalidEvents, findLeaks } from './find_leaks.ts';
import { LOG_PATH } from './log_service.ts';

let sandbox: Sandbox;
let dataDir: string;

beforeEach(async () => {
  sandbox = await startSandbox({ answers: [] });
  dataDir = mkdtempSync(join(tmpdir(), 'logs-'));
});

afterEach(async () => {
  await sandbox.release();
  rmSync(dataDir, { recursive: true });
});

/**
 * Never aborted; `send` is given it because it takes a signal.
 */
const { signal } = new AbortController();
/**
 * Fixed once, so that `record('1000')` gives the same text whenever it is called and can be
 * compared with what the queue returns.
 */
const now = Date.now();
const record = (id: string, more = {}) => JSON.stringify({ id, event: 'start', time: now, ...more });

/**
 * Stands for the clock that the client asks for the time. It reads the real time, so requests are
 * within the tolerance unless a test replaces `serverTime`.
 */
const clock = { serverTime: async () => Date.now(), syncClockWithNtpServers: vi.fn(async () => 0) };

const openClient = (http: HttpClient, settings = {}) =>
  new LogServiceClient(http, { ...sandbox.deployment.logService, ...settings }, () => clock);

/** Starts the host's log delivery, as after a restart of the host. */
async function withHost(action: (queue: LogQueue, client: LogServiceClient) => Promise<void>): Promise<void> {
  const platform = hostPlatform({ dataDir });
  const queue = new LogQueue(platform.database);
  await action(queue, openClient(platform.http));
  queue.release();
  await platform.release();
}

test('records survive a restart of the host and arrive once, even after a lost answer', async () => {
  await withHost(async (queue, client) => {
    await queue.add([record('a'), record('b', { entry: '小灯 "夜" 🏮' })]);
    // The sandbox stores the batch and then cuts the connection. The client cannot know that,
    // answers `later`, and the batch stays in the queue.
    sandbox.switches.drop(LOG_PATH);
    const batch = await queue.next(10);
    expect(await client.send(batch!.records, signal)).toBe('later');
  });
  await withHost(async (queue, client) => {
    // The next batch holds the old `a` and `b` together with `c`. The sandbox keeps the first
    // record of each id, so the repetition adds only `c`.
    await queue.add([record('c')]);
    const batch = await queue.next(10);
    expect(await client.send(batch!.records, signal)).toBe('taken');
    await queue.remove(batch!);
    expect(await queue.next(10)).toBeNull();
  });
  expect(sandbox.logs.records.map(({ id }) => id)).toEqual(['a', 'b', 'c']);
  expect(sandbox.logs.records[1]).toMatchObject({ entry: '小灯 "夜" 🏮' });
});

test('the oldest records are dropped when nothing can be sent for long', async () => {
  await withHost(async (queue) => {
    // Adds 11,000 records, numbered from 0 to 10999. That the first one left is 1000 shows that
    // the oldest thousand were dropped.
    for (let day = 0; day < 11; day++) {
      await queue.add(Array.from({ length: 1000 }, (_, at) => record(`${day * 1000 + at}`)));
    }
    expect((await queue.next(1))?.records).toEqual([record('1000')]);
  });
});

// The last column is the status in the client's warning, or null where no server answers and no
// warning is expected.
test.each([
  ['a wrong secret', { accessSecret: 'x' }, 'later', 401],
  ['an unknown project', { project: 'other' }, 'later', 404],
  ['an unknown store', { store: 'other' }, 'later', 404],
  ['an unknown address', { connectAddress: '127.0.0.9' }, 'later', null],
  ['a value larger than the service takes', {}, 'refused', 400],
])('%s: %o', async (what, settings, outcome, status) => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const platform = hostPlatform({ dataDir });
  const client = openClient(platform.http, settings);
  // The last case differs in its record and not in its settings, so it is recognised by its name.
  // One byte above 1 MB is enough for a refusal.
  const message = what.startsWith('a value') ? 'x'.repeat(1024 * 1024 + 1) : '';
  // Two sends with one expected warning show that a repeated refusal is not reported again.
  for (const id of ['a', 'b']) expect(await client.send([record(id, { message })], signal)).toBe(outcome);
  expect(warn.mock.calls.map(([line]) => line)).toEqual(
    status === null ? [] : [expect.stringContaining(`refuses records: ${status}`)], // reported once
  );
  expect(sandbox.logs.records).toEqual([]);
  await platform.release();
  warn.mockRestore();
});

test('records wait while a wrong clock is measured again', async () => {
  const platform = hostPlatform({ dataDir });
  // Sixteen minutes behind is one more than the sandbox tolerates. Only the first call gets this
  // time; later calls read the real clock.
  const serverTime = vi.spyOn(clock, 'serverTime').mockResolvedValueOnce(Date.now() - 16 * 60_000);
  const client = openClient(platform.http);
  expect(await client.send([record('a')], signal)).toBe('later');
  expect(clock.syncClockWithNtpServers).toHaveBeenCalledOnce();
  expect(await client.send([record('a', { message: '\ud83c' })], signal)).toBe('taken'); // half of a surrogate pair
  // UTF-8 has no form for half of a pair, so it arrives as the replacement character, and the
  // record is still taken.
  expect(sandbox.logs.records).toMatchObject([{ id: 'a', message: '\ufffd' }]);
  serverTime.mockRestore();
  await platform.release();
});

test('finds private data in the records', async () => {
  const { world, sessions } = sandbox;
  const account = world.accounts.all[0]!;
  const token = sessions.open(account.person);
  // A closed token remains in `sessions.issued`, so it must still be found.
  sessions.close(token);
  const [conversation] = world.chats.conversationsOf(account.person);
  // Each field leaks one kind of secret, in the order of the lines expected below.
  const leaks = {
    failure: `HttpError ${token}`,
    entry: account.password,
    source: account.phone,
    message: conversation?.messages[0]?.content,
    page: '/web?url=x',
    layout: '好',
  };
  await withHost(async (_, client) => {
    const innocent = { page: '/chat', user_id: account.person.id, entry: '好吧', source: '' };
    const invalid = { diagnostic: 'invalid_event', message: 'follow: without outcome' };
    await client.send([record('a', innocent), record('b', leaks), record('c', invalid)], signal);
  });
  expect(findInvalidEvents(sandbox)).toEqual(['invalid event: follow: without outcome']);
  // `好` is shorter than four characters and must match a whole value, so `好吧` in the first record
  // is no find. The empty text matches nothing, not even the empty `source`.
  expect(findLeaks(sandbox, ['好', ''])).toEqual([
    'record 1 (start), failure: a session token',
    'record 1 (start), entry: a password',
    'record 1 (start), source: a telephone number',
    'record 1 (start), message: the text of a message',
    'record 1 (start), page: an address with a query',
    'record 1 (start), layout: what a person typed',
  ]);
});
