import { once } from 'node:events';
import { mkdirSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { request as send } from 'node:http';
import { type } from 'node:os';
import { join } from 'node:path';
import { brotliDecompressSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import type { Boot } from '#platform/boot.ts';
import { CONNECTION_PATH, CONNECTION_PROTOCOL } from '#platform/host_protocol.ts';
import type { Sandbox } from '#sandbox/sandbox.ts';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { FolderInUseError } from './folder_lock.ts';
import { startHost } from './host.ts';
import { hostPlatform } from './host_platform.ts';

const SCRIPT = 'console.log("hello");'.repeat(100);
let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.release());

function buildPage(): string {
  const folder = temporaryFolder();
  mkdirSync(join(folder, 'assets'));
  writeFileSync(join(folder, 'assets/index-a1.js'), SCRIPT);
  const boot = '<script type="application/json" id="boot"></script>';
  writeFileSync(
    join(folder, 'index.html'),
    `<head><script src="./assets/index-a1.js"></script></head>${boot}`,
  );
  const startFiles = ['assets/index-a1.js', 'assets/home-b2.js', 'assets/home-b2.css'];
  writeFileSync(join(folder, 'start_files.json'), JSON.stringify(startFiles));
  for (const name of startFiles.slice(1)) writeFileSync(join(folder, name), '');
  return folder;
}

/** Starts a host that stores a small picture and a harmful document. */
async function openHost() {
  const dataDir = temporaryFolder();
  const platform = hostPlatform({ dataDir });
  await platform.settings.write('note', '</script><script>alert(1)</script>');
  await platform.secrets.write('session', 'the-token');
  await platform.files.write('documents', 'a.png', new TextEncoder().encode('0123456789'));
  await platform.files.write('documents', 'a.html', new TextEncoder().encode('<script>'));
  await platform.release();
  const host = releaseAfterTest(await startHost({ config: sandbox.deployment, dataDir, page: buildPage() }));
  const page = await ask(host.address);
  const boot = readBoot(page.body.toString());
  return { dataDir, host, page, boot, address: host.address, root: new URL('/', host.address).href };
}

function readBoot(page: string): Boot {
  return JSON.parse(/id="boot">(.*?)<\/script>/s.exec(page)![1]!) as Boot;
}

function ask(url: string, headers: Record<string, string> = {}, method = 'GET') {
  return new Promise<{ status: number; headers: Record<string, unknown>; body: Buffer }>(
    (resolve, reject) => {
      const request = send(url, { method, headers }, async (response) => {
        const pieces = await response.toArray();
        resolve({ status: response.statusCode!, headers: response.headers, body: Buffer.concat(pieces) });
      });
      request.on('error', reject).end();
    },
  );
}

test('serves only requests with the key, and the page of this run', async () => {
  const { address, root, boot } = await openHost();
  const { host, origin } = new URL(address);
  const script = `${address}assets/index-a1.js`;
  const file = `${root}files/${boot.token}/documents/a.png`;
  const wrong = 'f'.repeat(boot.token.length);
  const foreign = { Origin: 'http://127.0.0.1:1' };
  const socket = (headers: Record<string, string>, ...protocols: string[]) =>
    new Promise<number>((resolve) => {
      const connection = new WebSocket(root.replace('http', 'ws') + CONNECTION_PATH.slice(1), protocols, {
        headers,
      });
      connection.on('open', () => resolve(101));
      connection.on('unexpected-response', (_, { statusCode }) => resolve(statusCode!));
      connection.on('error', () => {});
      releaseAfterTest({ release: () => connection.terminate() });
    });
  const status = async (...request: Parameters<typeof ask>) => (await ask(...request)).status;

  const cases: [string, Promise<number>, number][] = [
    ['the page', status(address), 200],
    ['the page for a stranger', status(root), 403],
    ['the page for a wrong key', status(`${root}${wrong.slice(0, 32)}/`), 403],
    ['a script', status(script), 200],
    ['a script for a stranger', status(`${root}assets/index-a1.js`), 403],
    ['the page, by the other name', status(address, { Host: host.replace('127.0.0.1', 'localhost') }), 200],
    ['the page for a foreign name', status(address, { Host: 'evil.test' }), 403],
    ['the page for our name at another port', status(address, { Host: '127.0.0.1:1' }), 403],
    ['the page for a foreign origin', status(address, foreign), 403],
    ['a script for a foreign origin', status(script, foreign), 403],
    ['a form sent to the page', status(address, { Origin: origin }, 'POST'), 405],
    ['a file', status(file), 200],
    ['a file for our own origin', status(file, { Origin: origin }), 200],
    ['a file for a foreign origin', status(file, foreign), 403],
    ['a file for a foreign name', status(file, { Host: 'evil.test' }), 403],
    ['a file without a token', status(`${root}files/documents/a.png`), 403],
    ['a file with a wrong token', status(file.replace(boot.token, wrong)), 403],
    ['a file outside the folders', status(`${root}files/${boot.token}/documents/..%2F..%2Fsecrets`), 404],
    ['a connection', socket({ Origin: origin }, CONNECTION_PROTOCOL, boot.token), 101],
    ['a connection for a foreign origin', socket(foreign, CONNECTION_PROTOCOL, boot.token), 403],
    ['a connection for no origin', socket({}, CONNECTION_PROTOCOL, boot.token), 403],
    [
      'a connection for a foreign name',
      socket({ Origin: 'http://evil.test', Host: 'evil.test' }, CONNECTION_PROTOCOL, boot.token),
      403,
    ],
    ['a connection without a token', socket({ Origin: origin }, CONNECTION_PROTOCOL), 403],
    ['a connection with a wrong token', socket({ Origin: origin }, CONNECTION_PROTOCOL, wrong), 403],
  ];
  const found = await Promise.all(cases.map(async ([name, answer]) => [name, await answer]));
  expect(found).toEqual(cases.map(([name, , expected]) => [name, expected]));
});

test('the key in the address reaches no other server', async () => {
  const { address, page } = await openHost();
  const { headers } = await ask(`${address}assets/home-b2.css`); // its pictures may come from elsewhere
  for (const sent of [page.headers, headers]) {
    expect(sent).toMatchObject({ 'referrer-policy': 'no-referrer' });
    expect(sent).not.toHaveProperty('set-cookie'); // would be sent to every port
  }
});

test('completes an address without its last slash', async () => {
  const { address, page } = await openHost();
  const answer = await fetch(address.slice(0, -1));
  expect([answer.url, answer.status]).toEqual([address, page.status]);
});

test('writes the start data into the page, where no text can break out of its element', async () => {
  const { page, boot } = await openHost();
  expect(boot).toMatchObject({
    config: JSON.parse(JSON.stringify(sandbox.deployment)),
    settings: { note: '</script><script>alert(1)</script>' },
    secretNames: ['session'],
    application: { name: 'porchlight' },
    device: { systemName: type() },
  });
  expect(page.body.includes('the-token')).toBe(false);
  expect(page.headers).toMatchObject({ 'cache-control': 'no-store', 'x-content-type-options': 'nosniff' });
  expect(page.headers['content-security-policy']).toMatch(/script-src 'self';/);
});

test('lists the files of the first page only for signed-in people', async () => {
  const { page } = await openHost();
  expect(page.body.toString()).toContain(
    '<link rel="modulepreload" crossorigin href="./assets/home-b2.js">' +
      '<link rel="stylesheet" crossorigin href="./assets/home-b2.css"></head>',
  );
  const options = { config: sandbox.deployment, dataDir: temporaryFolder(), page: buildPage() };
  const host = releaseAfterTest(await startHost(options));
  expect((await ask(host.address)).body.toString()).not.toContain('<link');
});

test('sends the files of the page compressed and cacheable', async () => {
  const { address } = await openHost();
  const packed = await ask(`${address}assets/index-a1.js`, { 'Accept-Encoding': 'gzip, br' });
  expect(packed.headers).toMatchObject({
    'content-type': 'text/javascript; charset=utf-8',
    'content-encoding': 'br',
    'cache-control': 'public, max-age=31536000, immutable',
  });
  expect(brotliDecompressSync(packed.body).toString()).toBe(SCRIPT);
  expect((await ask(`${address}assets/index-a1.js`)).body.toString()).toBe(SCRIPT);
  expect((await ask(`${address}assets/none.js`)).status).toBe(404);
});

test('sends stored files whole or in part, and never as something that can run', async () => {
  const { root, boot } = await openHost();
  const folder = `${root}files/${boot.token}/documents/`;
  const part = async (range: string) => {
    const { status, headers, body } = await ask(`${folder}a.png`, { Range: range });
    return [status, headers['content-range'], body.toString()];
  };
  expect(await part('bytes=2-4')).toEqual([206, 'bytes 2-4/10', '234']);
  expect(await part('bytes=7-')).toEqual([206, 'bytes 7-9/10', '789']);
  expect(await part('bytes=-3')).toEqual([206, 'bytes 7-9/10', '789']);
  expect(await part('bytes=8-99')).toEqual([206, 'bytes 8-9/10', '89']);
  expect(await part('bytes=10-')).toEqual([416, 'bytes */10', '']);
  expect(await part('bytes=0-1,4-5')).toEqual([200, undefined, '0123456789']);
  const document = await ask(`${folder}a.html`);
  expect(document.headers['content-type']).toBe('application/octet-stream');
  expect((await ask(`${folder}none.png`)).status).toBe(404);
});

test('each start removes old files from the cache, but none that a page has shown since', async () => {
  const { dataDir, host, root, boot } = await openHost();
  const cache = join(dataDir, 'files/cache');
  mkdirSync(cache);
  for (const name of ['shown.mp4', 'unused.mp4']) {
    writeFileSync(join(cache, name), 'film');
    utimesSync(join(cache, name), 0, 0);
  }
  await ask(`${root}files/${boot.token}/cache/shown.mp4`);
  await host.release();
  const next = await startHost({ config: sandbox.deployment, dataDir, page: buildPage() });
  await next.release();
  expect(readdirSync(cache)).toEqual(['shown.mp4']);
});

test('refuses to start beside another host or with a wrong deployment, and leaves nothing open', async () => {
  const { dataDir, address } = await openHost();
  const options = { config: sandbox.deployment, dataDir: temporaryFolder(), page: buildPage() };
  await expect(startHost({ ...options, port: Number(new URL(address).port) })).rejects.toThrow('EADDRINUSE');
  await expect(startHost({ ...options, dataDir })).rejects.toThrow(FolderInUseError);
  await expect(startHost({ ...options, config: { ...sandbox.deployment, appTag: 5 } })).rejects.toThrow(
    'appTag',
  );
});

test('serves a waiting page under the same address, however early it asks', async () => {
  const { dataDir, host } = await openHost();
  await host.release();
  const answer = askUntilReached(host.address);
  const port = Number(new URL(host.address).port);
  releaseAfterTest(await startHost({ config: sandbox.deployment, dataDir, page: buildPage(), port }));
  expect((await answer).status).toBe(200);
});

test('serves sources only below the key, and stops at once while a development page is open', async () => {
  const options = { config: sandbox.deployment, dataDir: temporaryFolder(), page: buildPage() };
  const host = await startHost({ ...options, dev: true });
  const source = 'assets/index-a1.js';
  expect((await ask(host.address + source)).status).toBe(200);
  expect((await ask(new URL(`/${source}`, host.address).href)).status).toBe(403);
  const updates = new WebSocket(host.address.replace('http', 'ws'), 'vite-hmr');
  await once(updates, 'open');
  await Promise.all([once(updates, 'close'), host.release()]);
});

async function askUntilReached(url: string): ReturnType<typeof ask> {
  for (;;) {
    try {
      return await ask(url);
    } catch {
      await new Promise(setImmediate);
    }
  }
}
