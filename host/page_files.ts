/*
 * Serves the files of a built page, compressed where the browser accepts it. The constructor lists
 * the names, serve looks a request up in that list, and load reads and packs a file when the cache
 * asks for it. The index page takes its own way through index, which returns its text to the
 * caller.
 */
import { readdirSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join, sep } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import { AsyncCache } from '#core/async_cache.ts';
import { contentTypeOf } from './content_types.ts';

const QUALITY = 5;
const compress = promisify(brotliCompress);
const PACKED = new Set(['.js', '.css', '.svg', '.json', '.wasm', '.txt', '.ttf', '.map']);

interface PageFile {
  readonly plain: Buffer;
  /** Brotli; absent where it gains nothing. */
  readonly packed?: Buffer;
}

/** The built page: its files are listed once, so that an address can name no other, and kept in memory. */
export class PageFiles {
  private readonly names: ReadonlySet<string>;
  private readonly files = new AsyncCache<string, PageFile>((name) => this.load(name));

  constructor(private readonly folder: string) {
    const found = readdirSync(folder, { recursive: true, withFileTypes: true });
    // join leaves exactly one separator at the end: with the folder /srv/page the start is 10, and
    // /srv/page/assets/a.js becomes assets/a.js.
    const start = join(folder, '/').length;
    this.names = new Set(
      found
        .filter((entry) => entry.isFile())
        .map((entry) => join(entry.parentPath, entry.name).slice(start).split(sep).join('/')),
    );
  }

  /**
   * Read anew at each call, so a changed index shows without a restart.
   */
  async index(): Promise<string> {
    return readFile(join(this.folder, 'index.html'), 'utf8');
  }

  /** False when the page has no such file. */
  async serve(name: string, request: IncomingMessage, response: ServerResponse): Promise<boolean> {
    // The index is refused here, since callers get it from index.
    if (!this.names.has(name) || name === 'index.html') return false;
    const { plain, packed } = await this.files.get(name);
    const accepted = packed && /\bbr\b/.test(String(request.headers['accept-encoding'] ?? ''));
    const body = accepted ? packed : plain;
    response.writeHead(200, {
      'Content-Type': contentTypeOf(name),
      'Content-Length': body.length,
      // The names below assets/ change with their content.
      'Cache-Control': name.startsWith('assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
      ...(packed && { Vary: 'Accept-Encoding' }),
      ...(accepted && { 'Content-Encoding': 'br' }),
    });
    // HEAD gets the same headers, with the length the body would have.
    response.end(request.method === 'HEAD' ? undefined : body);
    return true;
  }

  private async load(name: string): Promise<PageFile> {
    const plain = await readFile(join(this.folder, name));
    // Files below 1000 bytes, or of a type outside the list, stay plain.
    if (!PACKED.has(extname(name)) || plain.length < 1000) return { plain };
    const packed = await compress(plain, { params: { [constants.BROTLI_PARAM_QUALITY]: QUALITY } });
    return { plain, packed };
  }
}
