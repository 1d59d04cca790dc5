import { createServer, type Server } from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import { join } from 'node:path';
import { readAppConfig } from '#data/app_config.ts';
import { Access } from './access.ts';
import { BuiltPage } from './built_page.ts';
import { contentPolicy } from './content_policy.ts';
import { lockFolder } from './folder_lock.ts';
import { hostPlatform } from './host_platform.ts';
import { acceptConnections } from './page_connection.ts';
import { answerPage } from './page_server.ts';
import { readKey } from './private_files.ts';
import { openSources } from './vite_page.ts';

/** Short enough to read in an address, too long to guess. */
const PAGE_KEY_BYTES = 16;

interface HostOptions {
  /** The content of the deployment file. */
  readonly config: unknown;
  readonly dataDir: string;
  /** Any free port by default. */
  readonly port?: number;
  /** The folder of the built page or, with `dev`, of the sources. */
  readonly page: string;
  /** Serves the sources through vite, and reloads the page when they change. */
  readonly dev?: boolean;
}

export interface Host {
  /** The page's address, including the key. */
  readonly address: string;
  release(): Promise<void>;
}

/** Serves the page and provides its platform services, on the loopback address only. */
export async function startHost({
  config,
  dataDir,
  port,
  page: folder,
  dev = false,
}: HostOptions): Promise<Host> {
  const policy = contentPolicy(readAppConfig(config), { dev });
  const open: (() => unknown)[] = [];
  const release = async () => {
    for (const close of open.splice(0).reverse()) await close();
  };
  try {
    const lock = lockFolder(dataDir);
    open.push(() => lock.release());
    const platform = hostPlatform({ dataDir });
    open.push(() => platform.release());
    // Not `page.key`: older versions have sent that one to other servers.
    const key = readKey(join(dataDir, 'address.key'), PAGE_KEY_BYTES).toString('hex');
    await platform.files.clearTemporary();
    const server = createServer();
    const page = dev ? await openSources(folder, server, `/${key}/`) : new BuiltPage(folder);
    open.push(() => page.release());
    open.push(closerOf(server));
    // A waiting page sends its requests as soon as the port opens, so nothing may be awaited from here on.
    const access = new Access(await listen(server, port ?? 0), key);
    server.on('request', answerPage({ access, config, page, platform, policy }));
    open.push(acceptConnections(server, access, platform, { shared: dev }));
    const cleaning = platform.files.removeUnused().catch(() => {}); // the next start goes on with it
    open.push(() => cleaning);
    return { address: access.address, release };
  } catch (error) {
    await release();
    throw error;
  }
}

function listen(server: Server, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', () => resolve((server.address() as AddressInfo).port));
  });
}

/** Closes the server and every socket that it accepted, including those of vite, for which it would wait. */
function closerOf(server: Server): () => Promise<void> {
  const sockets = new Set<Socket>();
  server.on('connection', (socket) => {
    sockets.add(socket);
    socket.once('close', () => sockets.delete(socket));
  });
  return () =>
    new Promise((closed) => {
      server.close(() => closed());
      for (const socket of sockets) socket.destroy();
    });
}
