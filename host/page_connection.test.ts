import { writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocketServer } from 'ws';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { SettingKey, SettingsStore } from '#data/settings_store.ts';
import type { DatabaseSchema, Datagram } from '#platform/platform.ts';
import type { Sandbox } from '#sandbox/sandbox.ts';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import { startUdpServer } from '#sandbox/udp_server.ts';
import { connectToHost } from '#testing/connect_to_host.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { startHost } from './host.ts';
import { FileSecrets } from './secrets.ts';

let sandbox: Sandbox;
// One sandbox serves all the tests here; each host gets its deployment as configuration.
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.release());

/**
 * Port 0 lets the system choose a free port. The result holds the real port and the data folder,
 * and with these two a later call can bring the host back at the same address.
 */
async function openHost(dataDir = temporaryFolder(), port = 0) {
  const page = temporaryFolder();
  writeFileSync(join(page, 'index.html'), '<script type="application/json" id="boot"></script>');
  const host = releaseAfterTest(await startHost({ config: sandbox.deployment, dataDir, page, port }));
  return { ...host, dataDir, port: Number(new URL(host.address).port) };
}

async function serve(listener: RequestListener) {
  const server = createServer(listener);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  // Closing the server alone would wait for requests that are deliberately left unanswered, so
  // their connections are cut first.
  releaseAfterTest({
    release() {
      server.closeAllConnections();
      server.close();
    },
  });
  return { server, url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/` };
}

const notes: DatabaseSchema = {
  version: 2,
  create: (executor) => executor.execute('create table note (text text)'),
  // Nothing to do here, as the tests start without a database and so go through create.
  upgrade: async () => {},
};
const add = { statement: 'insert into note (text) values (?)', values: ['a'] };

test('requests cross the connection with their progress and errors', async () => {
  const given = new AbortController();
  // Only the root path gets an answer: the kind header, the number of bytes and the last byte. A
  // request for /silent hangs until its timeout, and one for /abort triggers its own abort.
  const { url } = await serve(async (request, response) => {
    // Aborting from the server proves that the request had arrived, which is why maybeReached must
    // be true below.
    if (request.url === '/abort') given.abort();
    if (request.url !== '/') return;
    const body = Buffer.concat(await request.toArray());
    response.end(`${request.headers['x-kind']} ${body.length} ${body.at(-1)}`);
  });
  const { http } = await connectToHost((await openHost()).address);
  const send = (path: string, more = {}) => http.send({ url: url + path, timeoutMs: 5000, ...more });

  // Large enough to make the progress reports worthwhile; it is sent together with the small body,
  // so mixed-up answers would show. The letter a is byte 97, hence "small 1 97".
  const large = new Uint8Array(700_000).fill(7);
  const onSent = vi.fn();
  const answers = await Promise.all([
    send('', { method: 'POST', body: 'a', headers: { 'X-Kind': 'small' } }),
    send('', { method: 'POST', body: large, headers: { 'X-Kind': 'large' }, onSent }),
  ]);
  expect(answers.map((answer) => answer.text())).toEqual(['small 1 97', 'large 700000 7']);
  // The last report must say that all of the bytes have been sent, whatever the steps before it
  // were.
  expect(onSent).toHaveBeenLastCalledWith(700_000, 700_000);

  const failure = (sent: Promise<unknown>) =>
    sent.catch(({ name, kind, maybeReached }) => [name, kind, maybeReached]);
  // maybeReached tells whether the server may have seen the request. It is true after a timeout,
  // but false for a signal that was aborted beforehand and for a port where nobody listens.
  expect(await failure(send('silent', { timeoutMs: 500 }))).toEqual(['HttpError', 'timeout', true]);
  expect(await failure(send('abort', { signal: given.signal }))).toEqual(['HttpError', 'aborted', true]);
  expect(await failure(send('', { signal: AbortSignal.abort() }))).toEqual(['HttpError', 'aborted', false]);
  expect(await failure(http.send({ url: 'http://127.0.0.1:1/', timeoutMs: 5000 }))).toEqual([
    'HttpError',
    'unreachable',
    false,
  ]);
});

test('web sockets and datagrams work in both directions', async () => {
  const { server, url } = await serve(() => {});
  new WebSocketServer({ server }).on('connection', (socket, request) => {
    socket.send(`hello ${request.headers['user-agent']}`);
    // Binary messages come back unchanged, and a text makes the server close with its own code and
    // reason.
    socket.on('message', (data, isBinary) => (isBinary ? socket.send(data) : socket.close(4001, 'as asked')));
  });
  const { webSocket, datagrams } = await connectToHost((await openHost()).address);
  const givenUp = webSocket.open(url.replace('http', 'ws')); // before the connection is open
  // Closing this early must still lead to a closed event, or the next line would wait for ever.
  givenUp.close();
  await new Promise((resolve) => givenUp.closed.listen(resolve));

  const seen: unknown[] = [];
  const socket = webSocket.open(url.replace('http', 'ws'), { headers: { 'User-Agent': 'porchlight/1' } });
  socket.opened.listen(() => {
    seen.push('open');
    socket.send(new Uint8Array([1, 2]));
  });
  // The greeting is a text and gets no reply. The echoed bytes are answered with "bye", which
  // makes the server close, so the four entries can come in one order only.
  socket.received.listen((message) => {
    seen.push(message);
    if (typeof message !== 'string') socket.send('bye');
  });
  await new Promise<void>((resolve) => {
    socket.closed.listen((closed) => {
      seen.push(closed);
      resolve();
    });
  });
  expect(seen).toEqual([
    'open',
    'hello porchlight/1',
    new Uint8Array([1, 2]),
    { code: 4001, reason: 'as asked' },
  ]);
  // A bad address does not make open throw; it is reported as a closed event with code 1006, like
  // a connection that broke.
  for (const address of ['not an address', null as unknown as string]) {
    const refused = webSocket.open(address);
    expect(await new Promise((resolve) => refused.closed.listen(({ code }) => resolve(code)))).toBe(1006);
  }

  // The server reverses the bytes, so 1, 2, 3 must return as 3, 2, 1, which a mere copy of the
  // question could not pass for. The answer also names its sender, here the server itself.
  const echo = releaseAfterTest(await startUdpServer((question) => Buffer.from(question).reverse()));
  const asking = releaseAfterTest(await datagrams.open());
  const answer = new Promise<Datagram>((resolve) => asking.received.listen(resolve));
  const to = { address: '127.0.0.1', port: echo.port };
  await asking.send({ bytes: new Uint8Array([1, 2, 3]), ...to });
  expect(await answer).toEqual({ bytes: new Uint8Array([3, 2, 1]), ...to });
});

test('a page creates and changes a database; a failed change is rolled back and its error reported', async () => {
  const { database } = await connectToHost((await openHost()).address);
  const reason = new Error('no such thing');
  const failing = { ...notes, create: () => Promise.reject(reason) };
  // toBe asks for the very same error object, although the failure travels through the host and
  // back.
  await expect(database.open('notes', failing)).rejects.toBe(reason);

  // The same name opens normally now, and create has to run again: had the failed attempt left its
  // version behind, the table would be missing.
  const connection = await database.open('notes', notes);
  expect(await connection.changeAll([add, add])).toEqual(
    [1, 2].map((lastRowId) => ({ changedRows: 1, lastRowId })),
  );
  // The insert succeeds and is then undone by the error, so it must not show in the count below.
  const failed = connection.transaction(async (executor) => {
    await executor.changeAll([add]);
    throw reason;
  });
  await expect(failed).rejects.toBe(reason);
  const count = await connection.transaction(async (executor) => {
    await executor.change(add.statement, add.values);
    return executor.query('select count(*) as count from note');
  });
  // Two rows from changeAll and one from this transaction make 3; a fourth would be the one that
  // was rolled back.
  expect(count).toEqual([{ count: 3 }]);
  await expect(connection.query('select * from nowhere')).rejects.toThrow('no such table');
  await connection.close();
  await expect(connection.query('select 1')).rejects.toThrow('closed');
});

test('rolls back the transaction of a page that closes, and lets others continue', async () => {
  const { address } = await openHost();
  // Both pages open the same database on the same host, so the open transaction of one can hold up
  // the other.
  const [leaving, staying] = [await connectToHost(address), await connectToHost(address)];
  const mine = await leaving.database.open('notes', notes);
  const others = await staying.database.open('notes', notes);
  const begun = vi.fn();
  const unfinished = mine.transaction(async (executor) => {
    await executor.changeAll([add]);
    begun();
    // Never resolves, so only the page's departure can end the transaction.
    await new Promise(() => {});
  });
  // Nobody awaits this promise, and its rejection would otherwise count as unhandled and fail the
  // run.
  unfinished.catch(() => {});
  // Without this wait the page could leave before the row was inserted, and nothing would be
  // rolled back.
  await expect.poll(() => begun).toHaveBeenCalled();
  // Asked while the transaction is open. An answer of 0 shows both that the query was not blocked
  // for good and that the inserted row is gone.
  const waiting = others.query('select count(*) as count from note');
  leaving.connection.release();
  expect(await waiting).toEqual([{ count: 0 }]);
});

test('files and secrets cross the connection, and a file can be shown', async () => {
  const { address } = await openHost();
  const { files, secrets } = await connectToHost(address);
  // The single 9 at the end shows that the last bytes arrived too, and in their place: 600,000 and
  // 1 make 600,001.
  const clip = new Blob([new Uint8Array(600_000).fill(1), new Uint8Array([9])]);
  await files.write('documents', 'clips/a.mp4', clip);
  const kept = await files.read('documents', 'clips/a.mp4');
  expect([kept?.length, kept?.at(-1)]).toEqual([600_001, 9]);
  // The file's address is resolved against the host's, and a plain fetch must then get all bytes
  // with the type that belongs to mp4.
  const shown = await fetch(new URL(files.url('documents', 'clips/a.mp4'), address));
  expect([shown.headers.get('content-type'), (await shown.bytes()).length]).toEqual(['video/mp4', 600_001]);
  // A path that leads out of its folder must be refused.
  await expect(files.write('documents', '../a', new Uint8Array())).rejects.toThrow('not a file');
  const given = new AbortController();
  // The write is given up at once. It must reject with the signal's own reason, and the old file
  // of 600,001 bytes must survive rather than be replaced by 900,000 or a part of them.
  const copy = files.write('documents', 'clips/a.mp4', new Blob([new Uint8Array(900_000)]), given.signal);
  given.abort('enough');
  await expect(copy).rejects.toBe('enough');
  expect(await files.size('documents', 'clips/a.mp4')).toBe(600_001);

  await secrets.write('session', 'the-token');
  expect([secrets.has('session'), await secrets.read('session')]).toEqual([true, 'the-token']);
  // has answers without a promise, so a newly connected page must already know which secrets
  // exist.
  expect((await connectToHost(address)).secrets.has('session')).toBe(true);
});

test('a setting changed in one window changes in the others', async () => {
  const { address } = await openHost();
  const storages = [
    (await connectToHost(address)).settings,
    (await connectToHost(address)).settings,
  ] as const;
  const [first, second] = storages.map((storage) => new SettingsStore(storage)) as [
    SettingsStore,
    SettingsStore,
  ];
  const words = () => second.readTexts(SettingKey.searchHistory);
  await storages[1].write('start_count', 1); // connects it
  expect(await words()).toBeNull();

  await first.write(SettingKey.searchHistory, ['灯']);
  await expect.poll(words).toEqual(['灯']);
  // The second window appends to the text it received from the first. Had it kept its old, empty
  // state, the first text would be lost here.
  await second.changeTexts(SettingKey.searchHistory, (texts) => [...texts, '猫']);
  await expect.poll(() => first.readTexts(SettingKey.searchHistory)).toEqual(['灯', '猫']);
  // Writing null removes the setting, which the other window then reads as null and not as an
  // empty list.
  await first.write(SettingKey.searchHistory, null);
  await expect.poll(words).toBeNull();
});

test('a setting that is changed just before the page closes is kept, although an earlier one is still being stored', async () => {
  const { address } = await openHost();
  const { settings, connection } = await connectToHost(address);
  await settings.write('start_count', 1); // connects it
  // Neither write is awaited, so the second can be sent while the first is still being stored, and
  // the page leaves right after.
  for (const name of ['first', 'second']) {
    void settings.write(name, true);
    await Promise.resolve().then(() => {}); // sent, not yet stored
  }
  connection.release();
  // Every poll connects a new page, so the result comes from the host and not from what the closed
  // page remembers.
  const stored = async () => Object.fromEntries(await (await connectToHost(address)).settings.load());
  await expect.poll(stored).toEqual({ start_count: 1, first: true, second: true });
});

test('who signs in or out in one window does so in the others', async () => {
  const { address } = await openHost();
  const [first, second] = [(await connectToHost(address)).secrets, (await connectToHost(address)).secrets];
  await second.read('session'); // connects it
  // Each notifier sits on the secrets of its own page; whatever one learns of the other has gone
  // through the host.
  const [here, there] = [new AppSessionNotifier(first), new AppSessionNotifier(second)];
  const written = vi.spyOn(second, 'write');
  const [lily, ben] = [
    { userId: 'lily', token: 'a' },
    { userId: 'ben', token: 'b' },
  ];
  await here.installSession(lily);
  await expect.poll(() => there.session.value).toEqual(lily);
  // The session is ended by its token, and the reason given here must appear in the other window.
  await here.endSessionOf(lily.token, '在别处登录了');
  await expect.poll(() => there.endedBecause.value).toBe('在别处登录了');
  // Starts just after a session was ended with a reason, so the first round also shows that a new
  // session clears it. The null at the end signs out without any reason.
  for (const session of [lily, ben, null]) {
    await here.installSession(session);
    await expect.poll(() => there.session.value).toEqual(session);
    expect([second.has('session'), there.endedBecause.value]).toEqual([session !== null, null]);
  }
  expect(written).not.toHaveBeenCalled(); // two windows would wake each other for ever
});

test('a window that was cut off from the host notices afterwards that another one has signed out', async () => {
  const first = await openHost();
  const { secrets, connection } = await connectToHost(first.address);
  const session = new AppSessionNotifier(secrets);
  await session.installSession({ userId: 'lily', token: 'a' });
  await first.release();
  // Changes the stored secret while no host is running, so no message about it can reach the page.
  // The page has to find out by itself once it is connected again.
  await new FileSecrets(first.dataDir).write('session', null);
  await openHost(first.dataDir, first.port);
  await expect.poll(() => session.session.value).toBeNull();
  connection.release();
});

test('pending calls fail when the host stops, and calls work again when it returns', async () => {
  const asked = vi.fn();
  // The mock never answers, so the request is still pending when the host stops.
  const { url } = await serve(asked);
  const first = await openHost();
  const {
    http,
    settings,
    secrets,
    database,
    webSocket,
    connection: toHost,
  } = await connectToHost(first.address);
  await secrets.write('session', 'the-token');
  const connection = await database.open('notes', notes);
  await connection.changeAll([add]);
  // Turns the rejection into a value at once, since it comes long before the line that awaits it.
  const pending = http.send({ url, timeoutMs: 5000 }).catch((error) => error);
  const closed = new Promise((resolve) => webSocket.open(url).closed.listen(resolve));
  await expect.poll(() => asked).toHaveBeenCalled();
  await first.release();
  // The server had the request but its answer is lost, so the page cannot know whether it took
  // effect.
  expect(await pending).toMatchObject({ kind: 'noReply', maybeReached: true });
  expect(await closed).toMatchObject({ code: 1006 });

  const kept = settings.write('count', 1); // waits for the host
  const token = secrets.read('session'); // waits too
  // Unlike settings and secrets, a request does not wait for the host. It fails without having
  // been sent, so it may be repeated without doing anything twice.
  expect(await http.send({ url, timeoutMs: 5000 }).catch((error) => error)).toMatchObject({
    kind: 'unreachable',
    maybeReached: false,
  });
  await openHost(first.dataDir, first.port);
  await kept;
  expect(await token).toBe('the-token');
  // The connection object is the one from before the stop; the page must have its database opened
  // again without the caller's help.
  expect(await connection.query('select * from note')).toEqual([{ text: 'a' }]);
  expect(Object.fromEntries(await (await connectToHost(first.address)).settings.load())).toEqual({
    count: 1,
  });
  toHost.release();
});
