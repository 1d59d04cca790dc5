import { readFile } from 'node:fs/promises';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { PageFiles } from './page_files.ts';

/** Where the page comes from: its built folder, or its sources while one works on them. */
export interface PageSource {
  index(): Promise<string>;
  /** False when there is no such file. */
  serve(name: string, request: IncomingMessage, response: ServerResponse): Promise<boolean>;
  release(): Promise<void>;
}

/** With a server the folder holds the sources, and changes are told to the page through that server. */
export async function openPage(folder: string, server: Server | undefined): Promise<PageSource> {
  if (!server) {
    const files = new PageFiles(folder);
    return {
      index: () => files.index(),
      serve: (...request) => files.serve(...request),
      release: async () => {},
    };
  }
  const { createServer } = await import('vite'); // not part of a deployment
  const vite = await createServer({
    root: folder,
    appType: 'custom',
    server: { middlewareMode: true, hmr: { server } },
  });
  return {
    index: async () => vite.transformIndexHtml('/', await readFile(join(folder, 'index.html'), 'utf8')),
    serve: (_, request, response) =>
      new Promise((resolve, reject) => {
        response.once('finish', () => resolve(true));
        vite.middlewares(request, response, (error?: unknown) => (error ? reject(error) : resolve(false)));
      }),
    release: () => vite.close(),
  };
}
