import { readFile } from 'node:fs/promises';
import type { Server } from 'node:http';
import { join } from 'node:path';
import type { PageSource } from './built_page.ts';
import { refuse } from './refuse.ts';

/** Serves the page from its sources through vite below `base`. Vite reports changes over the host's own server. */
export async function openSources(folder: string, server: Server, base: string): Promise<PageSource> {
  const { createServer } = await import('vite'); // not installed in a deployment
  const vite = await createServer({
    root: folder,
    base,
    appType: 'custom',
    server: { middlewareMode: true, ws: { server } },
  });
  return {
    index: async () => vite.transformIndexHtml('/', await readFile(join(folder, 'index.html'), 'utf8')),
    serve: async (_, request, response) => {
      vite.middlewares(request, response, () => refuse(response, 404));
    },
    release: () => vite.close(),
  };
}
