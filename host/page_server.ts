/*
 * Takes each request through fixed stages: common headers first, then the route for stored files
 * with its own token, then isOwn and knowsKey, and last the page itself. The index is fetched for
 * each request and gets the start data written into it. Whatever throws on the way ends in one
 * catch, which refuses with 404.
 */
import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http';
import { keepsSession } from '#account/session/app_session.ts';
import type { Boot } from '#platform/boot.ts';
import type { FileFolder } from '#platform/platform.ts';
import type { Access } from './access.ts';
import type { PageSource } from './built_page.ts';
import type { HostPlatform } from './host_platform.ts';
import { refuse } from './refuse.ts';
import { sendStoredFile } from './stored_files.ts';
import { texts } from './texts.ts';

const SAFE_HEADERS = {
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'no-referrer',
  'Cross-Origin-Opener-Policy': 'same-origin',
  'Cross-Origin-Resource-Policy': 'same-origin',
};

interface PageServer {
  readonly access: Access;
  readonly config: unknown;
  readonly page: PageSource;
  readonly platform: HostPlatform;
  readonly policy: string;
}

/** Serves the page below `/KEY/` and, below `/files/TOKEN/`, the application's stored files. */
export function answerPage({ access, config, page, platform, policy }: PageServer): RequestListener {
  const boot = (): Boot => ({
    token: access.token,
    config,
    settings: Object.fromEntries(platform.settings.entries),
    secretNames: platform.secrets.names,
    application: platform.device.application,
    device: platform.device.facts,
  });

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    for (const [name, value] of Object.entries(SAFE_HEADERS)) response.setHeader(name, value);
    const { pathname } = new URL(request.url ?? '/', 'http://localhost');
    // The path /KEY/a/b.js gives KEY and the names a and b.js, /KEY/ gives one empty name, and
    // /KEY gives none. The code below tells these three apart.
    const [first = '', ...names] = decodeURIComponent(pathname).slice(1).split('/');
    // This route comes before the key check, since allowsFile decides alone with the token from
    // the address.
    if (first === 'files') {
      const [token = '', folder, ...rest] = names;
      if (!access.allowsFile(request, token)) return refuse(response, 403);
      const path = platform.files.locate(folder as FileFolder, rest.join('/'));
      return sendStoredFile(path, request, response);
    }
    if (!access.isOwn(request)) return refuse(response, 403);
    if (!access.knowsKey(request)) {
      response.writeHead(403, { 'Content-Type': 'text/plain; charset=utf-8' }).end(texts.keyMissing);
      return;
    }
    if (request.method !== 'GET' && request.method !== 'HEAD') return refuse(response, 405);
    if (names.length === 0) {
      response.writeHead(302, { Location: `/${first}/` }).end(); // the page's files are found from its folder
      return;
    }
    const name = names.join('/');
    if (name) return page.serve(name, request, response);
    const index = await page.index({ signedIn: keepsSession(platform.secrets) });
    // The page holds the access token, so no-store keeps it out of caches.
    response.writeHead(200, {
      'Content-Type': 'text/html; charset=utf-8',
      'Content-Security-Policy': policy,
      'Cache-Control': 'no-store',
    });
    response.end(writeBoot(index, boot()));
  }

  return (request, response) => {
    // Covers a missing file, a path that locate refuses and a malformed percent escape.
    answer(request, response).catch(() => refuse(response, 404));
  };
}

const BOOT_PLACE = /(<script type="application\/json" id="boot">)(?=<\/script>)/;

/** Writes the start data into the page, escaped so that no text can end its script element. */
function writeBoot(index: string, boot: Boot): string {
  // A function as the replacement keeps a dollar sign inside a setting from being read as a
  // replacement pattern. JSON.parse turns the escape back into the same character.
  return index.replace(BOOT_PLACE, (tag) => tag + JSON.stringify(boot).replaceAll('<', '\\u003c'));
}
