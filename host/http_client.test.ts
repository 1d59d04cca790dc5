/*
 * Exercises NodeHttpClient against real servers on the loopback interface, from plain HTTP and TLS
 * to raw sockets that misbehave. listen() starts a server and openClient() makes a client on a
 * fresh folder; both register their cleanup with the running test. The mirror server answers with
 * what it received, including the client's port, which lets tests count connections.
 */
import { createServer, type RequestListener, type Server } from 'node:http';
import { createSecureServer as createSecondVersionServer } from 'node:http2';
import { createServer as createSecureServer } from 'node:https';
import { type AddressInfo, createServer as createRawServer, type Server as RawServer } from 'node:net';
import { gzipSync } from 'node:zlib';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { HttpRequest } from '#platform/platform.ts';
import { makeCertificateAuthority } from '#testing/certificates.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { FolderFiles } from './files.ts';
import { NodeHttpClient } from './http_client.ts';

/**
 * Port 0 lets the system pick a free port, which is returned. Call it only while a test runs,
 * because onTestFinished needs one.
 */
async function listen(server: Server | RawServer): Promise<number> {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  return (server.address() as AddressInfo).port;
}

function openClient(options?: { certificateAuthority?: string; maxAnswerBytes?: number }) {
  const files = new FolderFiles(temporaryFolder());
  const http = new NodeHttpClient(files, options);
  onTestFinished(() => http.release());
  return { http, files };
}

/** Answers with the request that it received. */
const mirror: RequestListener = (request, response) => {
  const pieces: Buffer[] = [];
  request.on('data', (piece) => pieces.push(piece));
  request.on('end', () => {
    const body = Buffer.concat(pieces);
    // An error status shows that it does not reject, and the two cookies show how a repeated
    // header is joined.
    response.writeHead(422, { 'X-Kind': 'mirror', 'Set-Cookie': ['a=1', 'b=2'] });
    // A body below 100 bytes comes back as text, a longer one only as its number of bytes.
    response.end(
      JSON.stringify({
        line: `${request.method} ${request.url}`,
        host: request.headers.host,
        agent: request.headers['user-agent'],
        length: request.headers['content-length'],
        body: body.length < 100 ? body.toString() : body.length,
        port: request.socket.remotePort,
      }),
    );
  });
};

test('sends any header to a chosen address, and resolves with every status', async () => {
  const { http } = openClient();
  const port = await listen(createServer(mirror));
  // The connection goes to the given address, so the name in the URL need not exist. The path must
  // arrive still percent-encoded, and the caller's Host must win over the one from the URL.
  const answer = await http.send({
    url: `http://service.test:${port}/a%20b?c=1`,
    address: '127.0.0.1',
    method: 'POST',
    headers: { Host: 'other.test', 'User-Agent': 'porchlight/1' },
    body: '你好',
    timeoutMs: 5000,
  });
  expect([answer.status, answer.headers['x-kind'], answer.headers['set-cookie']]).toEqual([
    422,
    'mirror',
    'a=1, b=2',
  ]);
  // Each of the two characters takes three bytes in UTF-8, hence the length 6.
  expect(JSON.parse(answer.text())).toMatchObject({
    line: 'POST /a%20b?c=1',
    host: 'other.test',
    agent: 'porchlight/1',
    length: '6',
    body: '你好',
  });
});

/** The number of connections that nine requests use. One may still be busy when the next request starts. */
async function countConnections({ http }: ReturnType<typeof openClient>, url: string): Promise<number> {
  // A reused connection shows the same client port again, so the size of the set is the number of
  // connections: 1 with full reuse, 9 with none.
  const ports = new Set();
  for (let i = 0; i < 9; i++) ports.add(JSON.parse((await http.send({ url, timeoutMs: 5000 })).text()).port);
  return ports.size;
}

test('reuses its connections', async () => {
  const url = `http://127.0.0.1:${await listen(createServer(mirror))}/`;
  expect(await countConnections(openClient(), url)).toBeLessThan(3);
});

test('does not use connections from before a sleep, but reuses later ones', async () => {
  const client = openClient();
  const { http } = client;
  const server = createServer(mirror);
  const url = `http://127.0.0.1:${await listen(server)}/`;
  // Only the first connection goes silent. It stays open, so the client gets no sign that it is
  // dead, and a request sent on it would run into its time limit.
  server.once('connection', (socket) => {
    socket.once('data', () => setTimeout(() => socket.removeAllListeners('data').resume(), 50)); // then the server stops answering
  });
  await http.send({ url, timeoutMs: 5000 });
  // Waits beyond the 50 ms, so that the connection is already silent when the next request starts.
  await new Promise((resolve) => setTimeout(resolve, 100));
  // From here Date.now() stands still, one minute ahead, while timers run on as usual. The jump
  // plays the part of the sleep.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
  onTestFinished(() => void clock.mockRestore());
  expect((await http.send({ url, timeoutMs: 1000 })).status).toBe(422);
  expect(await countConnections(client, url)).toBeLessThan(3);
});

test('decompresses an answer', async () => {
  const { http } = openClient();
  const server = createServer((request, response) => {
    response.setHeader('Content-Encoding', 'gzip');
    // The text repeats the request's header, so one answer shows both what the client offers and
    // that it can unpack it.
    response.end(gzipSync(`accepted: ${request.headers['accept-encoding']}`));
  });
  const answer = await http.send({ url: `http://127.0.0.1:${await listen(server)}/`, timeoutMs: 5000 });
  expect([answer.text(), answer.headers['content-encoding']]).toEqual([
    'accepted: gzip, deflate, br',
    undefined,
  ]);
});

test('refuses an answer that never ends, and one that unpacks to more than it could hold', async () => {
  const { http } = openClient({ maxAnswerBytes: 100_000 });
  // Twice the limit. Packed, the zeros shrink to far less than the limit, so only a check during
  // unpacking can refuse them. The endless answer must be refused while it arrives, since its end
  // never comes.
  const zeros = Buffer.alloc(200_000);
  const server = createServer((request, response) => {
    if (request.url === '/packed') response.setHeader('Content-Encoding', 'gzip').end(gzipSync(zeros));
    else response.write(zeros); // more would follow
  });
  const url = `http://127.0.0.1:${await listen(server)}`;
  for (const path of ['/packed', '/endless']) {
    await expect(http.send({ url: url + path, timeoutMs: 5000 })).rejects.toThrow('too large');
  }
});

test('reports the progress of sending, for bytes and for a stored file', async () => {
  const { http, files } = openClient();
  const url = `http://127.0.0.1:${await listen(createServer(mirror))}/`;
  const bytes = new Uint8Array(200_000);
  await files.write('documents', 'clip', bytes);
  for (const body of [bytes, { folder: 'documents', path: 'clip' } as const]) {
    const onSent = vi.fn();
    const answer = await http.send({ url, method: 'PUT', body, onSent, timeoutMs: 5000 });
    // The length header shows that the size was announced, also for the stored file.
    expect(JSON.parse(answer.text())).toMatchObject({ length: '200000', body: 200_000 });
    const sent = onSent.mock.calls.map(([count]) => count as number);
    // 200,000 bytes in pieces of 65,536 make four reports, the last after a piece of 3,392 bytes.
    expect(sent.length).toBeGreaterThan(2);
    // Sorting changes nothing, so the counts never go back.
    expect(sent).toEqual(sent.toSorted((a, b) => a - b));
    expect(onSent).toHaveBeenLastCalledWith(200_000, 200_000);
  }
});

test('speaks HTTP/1.1 also with a server that offers HTTP/2, where a dead connection would stay in use', async () => {
  const authority = makeCertificateAuthority();
  // With allowHTTP1 the port serves both versions, and the TLS handshake chooses from what the
  // client offers. The server answers with the version that was chosen.
  const server = createSecondVersionServer({ ...authority.issue('service.test'), allowHTTP1: true });
  server.on('request', ({ httpVersion }, response) => response.end(httpVersion));
  const url = `https://service.test:${await listen(server)}/`;
  const { http } = openClient({ certificateAuthority: authority.certificate });
  expect((await http.send({ url, address: '127.0.0.1', timeoutMs: 5000 })).text()).toBe('1.1');
});

test("checks the certificate against the service's name, whatever the address", async () => {
  const authority = makeCertificateAuthority();
  const port = await listen(createSecureServer(authority.issue('service.test'), mirror));
  const knowing = openClient({ certificateAuthority: authority.certificate }).http;
  // Each case holds a label, a client, the fields that differ from the base request, and the
  // expected status or kind of failure.
  const cases: [string, NodeHttpClient, Partial<HttpRequest>, unknown][] = [
    ['by an address', knowing, { url: `https://127.0.0.1:${port}/`, certificateName: 'service.test' }, 422],
    ['by its own name', knowing, { url: `https://service.test:${port}/`, address: '127.0.0.1' }, 422],
    ['a Host header decides nothing', knowing, { headers: { Host: 'service.test' } }, 'certificate'],
    ['another name', knowing, { certificateName: 'other.test' }, 'certificate'],
    ['no name for a bare address', knowing, {}, 'certificate'],
    ['an unknown authority', openClient().http, { certificateName: 'service.test' }, 'certificate'],
  ];
  const found = await Promise.all(
    cases.map(async ([name, http, request]) => {
      // The base request goes to the bare address, which the certificate does not cover; the
      // fields of a case replace its own.
      const sent = http.send({ url: `https://127.0.0.1:${port}/`, timeoutMs: 5000, ...request });
      // A failure gives true instead of its kind if the request may have reached the server.
      // Expecting 'certificate' therefore also proves that nothing was sent.
      return [
        name,
        await sent.then(
          ({ status }) => status,
          ({ kind, maybeReached }) => maybeReached || kind,
        ),
      ];
    }),
  );
  expect(found).toEqual(cases.map(([name, , , expected]) => [name, expected]));
});

test('knows whether a failed request may have reached the server', async () => {
  const { http } = openClient();
  // Accepts connections and never answers. Without the error listener, a reset connection would
  // raise an unhandled error event.
  const silent = await listen(createRawServer((socket) => socket.on('error', () => {})));
  const rude = await listen(createRawServer((socket) => socket.once('data', () => socket.destroy())));
  // Announces nine bytes, sends four and closes.
  const torn = await listen(
    createRawServer((socket) =>
      socket.once('data', () => socket.end('HTTP/1.1 200 OK\r\nContent-Length: 9\r\n\r\nhalf')),
    ),
  );
  // Listens once to obtain a port and then closes, so that a connection to this port is refused.
  const closed = createRawServer();
  const nobody = await listen(closed);
  await new Promise((resolve) => closed.close(resolve));
  const at = (port: number, request: Partial<HttpRequest> = {}) =>
    http.send({ url: `http://127.0.0.1:${port}/`, method: 'POST', body: 'x', timeoutMs: 5000, ...request });
  const given = new AbortController();
  // Gives up when the first bytes arrive, so the request is surely on its way by then.
  const asked = await listen(createRawServer((socket) => socket.once('data', () => given.abort())));

  // Each case holds a label, a running request, and the expected kind and maybeReached. The two
  // https requests go to the silent plain server, which never answers the TLS handshake; the
  // connection is never ready, and so nothing of the request is sent. All requests start while
  // this array is built and get their catch before the test next waits, so no rejection goes
  // unhandled.
  const cases: [string, Promise<unknown>, string, boolean][] = [
    ['nobody listens', at(nobody), 'unreachable', false],
    ['an unknown name', http.send({ url: 'http://nowhere.invalid/', timeoutMs: 5000 }), 'unreachable', false],
    ['not an address', http.send({ url: 'nowhere', timeoutMs: 5000 }), 'unreachable', false],
    ['a missing file', at(silent, { body: { folder: 'cache', path: 'none' } }), 'unreachable', false],
    ['the server hangs up', at(rude), 'noReply', true],
    ['the answer is torn', at(torn), 'noReply', true],
    ['no answer in time', at(silent, { timeoutMs: 1000 }), 'timeout', true],
    ['given up while waiting', at(asked, { signal: given.signal }), 'aborted', true],
    ['given up before', at(silent, { signal: AbortSignal.abort() }), 'aborted', false],
    [
      'no connection in time',
      at(silent, { url: `https://127.0.0.1:${silent}/`, timeoutMs: 50 }),
      'timeout',
      false,
    ],
    [
      'given up while connecting',
      at(silent, { url: `https://127.0.0.1:${silent}/`, signal: AbortSignal.timeout(50) }),
      'aborted',
      false,
    ],
  ];
  // A request that resolves would leave its answer in place of the three values and fail the
  // comparison.
  const found = await Promise.all(
    cases.map(([name, sent]) => sent.catch(({ kind, maybeReached }) => [name, kind, maybeReached])),
  );
  expect(found).toEqual(cases.map(([name, , kind, maybeReached]) => [name, kind, maybeReached]));
});
