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

/** Where the page comes from: its built folder, or its sources while one works on them. */
export interface PageSource {
  index(start: { signedIn: boolean }): Promise<string>;
  /** Answers with the file of this name, or that there is none. */
  serve(name: string, request: IncomingMessage, response: ServerResponse): Promise<void>;
  release(): Promise<void>;
}

interface PageFile {
  readonly plain: Buffer;
  /** Brotli; absent where it gains nothing. */
  readonly packed?: Buffer;
}

/** What somebody who is signed in needs at once, as the build has listed it. */
const START_FILES = 'start_files.json';

/** The built page: its files are listed once, so that an address can name no other, and kept in memory. */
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
    this.signedInStart = nameFiles(this.start, this.names.has(START_FILES) ? this.readStartFiles() : []);
    for (const name of this.names) {
      if (this.signedInStart.includes(name)) void this.files.get(name); // it will be asked for at once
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
      // The names below assets/ change with their content.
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

/** Lets the browser load the files while it reads the page: the page itself would ask for them later. */
function nameFiles(index: string, files: readonly string[]): string {
  const links = files
    .filter((name) => !index.includes(name))
    .map((name) => {
      const kind = name.endsWith('.css') ? 'stylesheet' : 'modulepreload';
      return `<link rel="${kind}" crossorigin href="/${name}">`;
    });
  return index.replace('</head>', `${links.join('')}</head>`);
}
