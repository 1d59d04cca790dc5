/*
 * Builds the platform services on one data folder and bundles them with a shared shutdown. The
 * HTTP client works on the same file store that the caller gets, so a request body can name a
 * stored file.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Platform } from '#platform/platform.ts';
import { SqliteDatabases } from './databases.ts';
import { NodeDatagrams } from './datagrams.ts';
import { NodeDevice } from './device.ts';
import { FolderFiles } from './files.ts';
import { NodeHttpClient } from './http_client.ts';
import { FileSecrets } from './secrets.ts';
import { FileSettings } from './settings.ts';
import { NodeWebSockets } from './web_sockets.ts';

/**
 * Inferred from the function, so that release() and the concrete classes stay visible, which a
 * declared Partial<Platform> would hide.
 */
export type HostPlatform = ReturnType<typeof hostPlatform>;

/**
 * Creates the platform services, with all their data in one folder. The host offers them to the page; tests
 * and tools use them directly.
 */
export function hostPlatform({
  dataDir,
  certificateAuthority,
}: {
  dataDir: string;
  certificateAuthority?: string;
}) {
  // The mode applies only to folders created here; one that already exists keeps its own.
  mkdirSync(dataDir, { recursive: true, mode: 0o700 });
  const files = new FolderFiles(join(dataDir, 'files'));
  const http = new NodeHttpClient(files, { certificateAuthority });
  const database = new SqliteDatabases(join(dataDir, 'databases'));
  const settings = new FileSettings(dataDir);
  const secrets = new FileSecrets(dataDir);
  return {
    http,
    datagrams: new NodeDatagrams(),
    webSocket: new NodeWebSockets(),
    database,
    settings,
    secrets,
    files,
    device: new NodeDevice(),
    async release(): Promise<void> {
      // These run side by side, and the first failure rejects without waiting for the others.
      await Promise.all([http.release(), database.release(), settings.release(), secrets.release()]);
    },
  } satisfies Partial<Platform> & { release(): Promise<void> };
}
