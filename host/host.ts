import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { WebSocketServer } from 'ws';
import { readAppConfig } from '#data/app_config.ts';
import type { Boot } from '#platform/boot.ts';
import type { FileFolder } from '#platform/platform.ts';
import { LINE_PATH, LINE_PROTOCOL } from '#platform/remote.ts';
import { Access } from './access.ts';
import { contentPolicy } from './content_policy.ts';
import { hostPlatform } from './host_platform.ts';
import { servePage } from './page_line.ts';
import { openPage, type PageSource } from './page_source.ts';
import { sendStoredFile } from './stored_files.ts';

const LARGEST_MESSAGE = 1 << 30; // a whole video

export interface HostOptions {
  /** The deployment file's content. */
  readonly config: unknown;
  readonly dataDir: string;
  /** Any free one when absent. */
  readonly port?: number;
  /** The built page's folder, or with `dev` the folder of the sources. */
  readonly page: string;
  /** Serves the sources through vite and reloads the page when they change. */
  readonly dev?: boolean;
}

export interface Host {
  /** With a slash at its end. */
  readonly address: string;
  release(): Promise<void>;
}

/** Serves the page and works for it, on the loopback address alone. */
export async function startHost(options: HostOptions): Promise<Host> {
  const { config, dataDir, dev = false } = options;
  const policy = contentPolicy(readAppConfig(config), { dev });
  const server = createServer();
  const port = await listen(server, options.port ?? 0);
  const access = new Access();
  access.listenOn(port);
  const page = await openPage(options.page, dev ? server : undefined);
  const platform = hostPlatform({ dataDir });
  const lines = new WebSocketServer({
    noServer: true,
    maxPayload: LARGEST_MESSAGE,
    handleProtocols: () => LINE_PROTOCOL,
  });

  const boot = (): Boot => ({
    token: access.token,
    config,
    settings: Object.fromEntries(platform.settings.entries),
    secretNames: platform.secrets.names,
    application: platform.device.application,
  });

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    for (const [name, value] of Object.entries(SAFE_HEADERS)) response.setHeader(name, value);
    const path = decodeURIComponent(new URL(request.url ?? '/', 'http://localhost').pathname).slice(1);
    const [first, token = '', folder, ...rest] = path.split('/');
    if (first === 'files') {
      if (!access.allowsFile(request, token)) return refuse(response, 403);
      await sendStoredFile(platform.files.locate(folder as FileFolder, rest.join('/')), request, response);
      return;
    }
    if (!access.allowsPage(request)) return refuse(response, 403);
    if (path === '' || path === 'index.html') {
      response.setHeader('Content-Security-Policy', policy);
      response.setHeader('Cache-Control', 'no-store');
      response.setHeader('Content-Type', 'text/html; charset=utf-8');
      response.end(writeBoot(await page.index(), boot()));
      return;
    }
    if (!(await page.serve(path, request, response))) refuse(response, 404);
  }

  server.on('request', (request, response) => {
    answer(request, response).catch(() => refuse(response, 404));
  });
  server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy());
    if (request.url === LINE_PATH && access.allowsLine(request)) {
      lines.handleUpgrade(request, socket, head, (line) => servePage(line, platform));
    } else if (!dev || request.url === LINE_PATH || !access.allowsPage(request)) {
      socket.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
    } // else it is vite's own
  });

  return {
    address: `http://127.0.0.1:${port}/`,
    async release() {
      for (const line of lines.clients) line.terminate();
      await page.release();
      server.closeAllConnections();
      await new Promise((closed) => server.close(closed));
      await platform.release();
    },
  };
}

const SAFE_HEADERS = {
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'no-referrer',
  'Cross-Origin-Opener-Policy': 'same-origin',
  'Cross-Origin-Resource-Policy': 'same-origin',
};

function refuse(response: ServerResponse, status: number): void {
  if (response.headersSent) response.destroy();
  else response.writeHead(status).end();
}

const BOOT_PLACE = /(<script type="application\/json" id="boot">)[^<]*(?=<\/script>)/;

/** No text of the settings can end the script that holds them. */
function writeBoot(index: string, boot: Boot): string {
  const json = JSON.stringify(boot).replaceAll('<', '\\u003c');
  if (!BOOT_PLACE.test(index)) throw new Error('the page has no place for its start data');
  return index.replace(BOOT_PLACE, (_, tag: string) => tag + json);
}

function listen(server: Server, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', () => resolve((server.address() as AddressInfo).port));
  });
}

export type { PageSource };
