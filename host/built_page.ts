import { readdirSync, readFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join, relative, sep } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import { AsyncCache } from '#core/async_cache.ts';
import { contentTypeOf } from '#core/content_type.ts';
import { refuse } from './refuse.ts';

const QUALITY = 5;
const compress = promisify(brotliCompress);
const PACKED = new Set(['.js', '.css', '.svg', '.json', '.wasm', '.txt', '.ttf', '.map']);

/** Serves the page: from its built folder or, during development, from its sources. */
export interface PageSource {
  index(start: { signedIn: boolean }): Promise<string>;
  /** Serves the file with this name, or answers that there is none. */
  serve(name: string, request: IncomingMessage, response: ServerResponse): Promise<void>;
  release(): Promise<void>;
}

interface PageFile {
  readonly plain: Buffer;
  /** Compressed with Brotli; absent when that saves nothing. */
  readonly packed?: Buffer;
}

/** Lists the files that a signed-in person needs at once. The build writes it. */
const START_FILES = 'start_files.json';

/** Serves the built page from memory. Lists its files once, so that an address cannot name any other file. */
export class BuiltPage implements PageSource {
  private readonly start: string;
  private readonly signedInStart: string;
  private readonly names = new Set<string>();
  private readonly files = new AsyncCache<string, PageFile>((name) => this.load(name));

  constructor(private readonly folder: string) {
    this.start = readFileSync(join(folder, 'index.html'), 'utf8');
    for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
      const name = relative(folder, join(entry.parentPath, entry.name)).split(sep).join('/');
      if (!entry.isFile() || name === 'index.html') continue;
      this.names.add(name);
    }
    this.signedInStart = addPreloadLinks(
      this.start,
      this.names.has(START_FILES) ? this.readStartFiles() : [],
    );
    for (const name of this.names) {
      if (this.signedInStart.includes(name)) void this.files.get(name); // will be requested next
    }
  }

  async index({ signedIn }: { signedIn: boolean }): Promise<string> {
    return signedIn ? this.signedInStart : this.start;
  }

  async serve(name: string, request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (!this.names.has(name)) return refuse(response, 404);
    const { plain, packed } = await this.files.get(name);
    const accepted = packed && /\bbr\b/.test(String(request.headers['accept-encoding'] ?? ''));
    const body = accepted ? packed : plain;
    response.writeHead(200, {
      'Content-Type': contentTypeOf(name),
      'Content-Length': body.length,
      // File names below assets/ change with their content.
      'Cache-Control': name.startsWith('assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
      ...(packed && { Vary: 'Accept-Encoding' }),
      ...(accepted && { 'Content-Encoding': 'br' }),
    });
    response.end(body);
  }

  async release(): Promise<void> {}

  private readStartFiles(): string[] {
    return JSON.parse(readFileSync(join(this.folder, START_FILES), 'utf8'));
  }

  private async load(name: string): Promise<PageFile> {
    const plain = await readFile(join(this.folder, name));
    if (!PACKED.has(extname(name)) || plain.length < 1000) return { plain };
    const packed = await compress(plain, { params: { [constants.BROTLI_PARAM_QUALITY]: QUALITY } });
    return { plain, packed };
  }
}

/** Adds preload links, so that the browser loads the files while it reads the page. */
function addPreloadLinks(index: string, files: readonly string[]): string {
  const links = files
    .filter((name) => !index.includes(name))
    .map((name) => {
      const kind = name.endsWith('.css') ? 'stylesheet' : 'modulepreload';
      return `<link rel="${kind}" crossorigin href="./${name}">`;
    });
  return index.replace('</head>', `${links.join('')}</head>`);
}
