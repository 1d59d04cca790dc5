import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { hostPlatform } from '#host/host_platform.ts';
import { LogQueue } from '#telemetry/log_queue.ts';
import { LogService as LogServiceClient } from '#telemetry/log_service.ts';
import { type Sandbox, startSandbox } from '../sandbox.ts';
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

const { signal } = new AbortController();
const record = (id: string, more = {}) => JSON.stringify({ id, event: 'start', ...more });

/** One life of the host beside the page. */
async function withHost(action: (queue: LogQueue, client: LogServiceClient) => Promise<void>): Promise<void> {
  const platform = hostPlatform({ dataDir });
  const queue = new LogQueue(platform.database);
  await action(queue, new LogServiceClient(platform.http, sandbox.deployment.logService));
  queue.release();
  await platform.release();
}

test('records outlive the host and arrive once, though an answer was lost', async () => {
  await withHost(async (queue, client) => {
    await queue.add([record('a'), record('b', { entry: '小灯 "夜" 🏮' })]);
    sandbox.switches.drop(LOG_PATH);
    const batch = await queue.next(10);
    expect(await client.send(`[${batch?.records}]`, signal)).toBe('later');
  });
  await withHost(async (queue, client) => {
    await queue.add([record('c')]);
    const batch = await queue.next(10);
    expect(await client.send(`[${batch?.records}]`, signal)).toBe('taken');
    await queue.remove(batch!);
    expect(await queue.next(10)).toBeNull();
  });
  expect(sandbox.logs.records.map(({ id }) => id)).toEqual(['a', 'b', 'c']);
  expect(sandbox.logs.records[1]).toMatchObject({ entry: '小灯 "夜" 🏮' });
});

test('the oldest records give way when nothing can be sent for long', async () => {
  await withHost(async (queue) => {
    for (let day = 0; day < 11; day++) {
      await queue.add(Array.from({ length: 1000 }, (_, at) => record(`${day * 1000 + at}`)));
    }
    expect((await queue.next(1))?.records).toEqual([record('1000')]);
  });
});

test.each([
  ['a wrong secret', { accessSecret: 'x' }, record('a'), 'refused'],
  ['something else than records', {}, '5', 'refused'],
  ['an unknown address', { endpoint: 'http://127.0.0.1:9' }, record('a'), 'later'],
])('keeps nothing of %s', async (_, settings, records, outcome) => {
  const platform = hostPlatform({ dataDir });
  const client = new LogServiceClient(platform.http, { ...sandbox.deployment.logService, ...settings });
  expect(await client.send(`[${records}]`, signal)).toBe(outcome);
  expect(sandbox.logs.records).toEqual([]);
  await platform.release();
});

test('finds what should not stand in the records', async () => {
  const { world, sessions } = sandbox;
  const account = world.accounts.all[0]!;
  const token = sessions.open(account.person);
  sessions.close(token);
  const [conversation] = world.chats.conversationsOf(account.person);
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
    await client.send(`[${record('a', innocent)},${record('b', leaks)},${record('c', invalid)}]`, signal);
  });
  expect(findInvalidEvents(sandbox)).toEqual(['invalid event: follow: without outcome']);
  expect(findLeaks(sandbox, ['好', ''])).toEqual([
    'record 1 (start), failure: a session token',
    'record 1 (start), entry: a password',
    'record 1 (start), source: a telephone number',
    'record 1 (start), message: the text of a message',
    'record 1 (start), page: an address with a query',
    'record 1 (start), layout: what a person typed',
  ]);
});
