import { rmSync, statSync, utimesSync } from 'node:fs';
import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type FileFolder, type FileStorage, PlatformError } from '#platform/platform.ts';
import { makePrivateFolder } from './private_files.ts';
import { replaceFile } from './replace_file.ts';

const FOLDERS: readonly FileFolder[] = ['documents', 'cache', 'temporary'];
const UNFINISHED = 'unfinished';
/** Gifts come and go, and their animations are large. */
const UNUSED_MS = 60 * 24 * 3_600_000;
/** The most names that a path may have, including the file's own. */
const MAX_PATH_NAMES = 4;

export class FolderFiles implements FileStorage {
  private lastWrite = 0;

  constructor(private readonly root: string) {
    makePrivateFolder(root);
  }

  /** Removes files that only the previous run used. */
  async clearTemporary(): Promise<void> {
    for (const folder of ['temporary', UNFINISHED]) {
      await rm(join(this.root, folder), { recursive: true, force: true });
    }
  }

  /** Removes files from the cache that nobody has used for long. The application downloads them again if it needs them. */
  async removeUnused(): Promise<void> {
    const entries = await readdir(this.place('cache'), { recursive: true, withFileTypes: true });
    for (const entry of entries.filter((one) => one.isFile())) {
      const file = join(entry.parentPath, entry.name);
      // Both in one step: nobody can begin to use the file in between.
      if (statSync(file).mtimeMs < Date.now() - UNUSED_MS) rmSync(file);
    }
  }

  async write(
    folder: FileFolder,
    path: string,
    content: Uint8Array | Blob | AsyncIterable<Uint8Array>,
    signal?: AbortSignal,
  ): Promise<void> {
    const file = this.locate(folder, path);
    const temporary = join(this.root, UNFINISHED, String(++this.lastWrite));
    await mkdir(dirname(temporary), { recursive: true });
    await mkdir(dirname(file), { recursive: true });
    try {
      const pieces = content instanceof Blob ? piecesOf(content, signal) : content;
      await replaceFile(file, pieces, { temporary, lasting: folder === 'documents' });
    } catch (error) {
      await rm(temporary, { force: true });
      throw error;
    }
  }

  read(folder: FileFolder, path: string): Promise<Uint8Array | null> {
    return orNull(readFile(this.locate(folder, path)));
  }

  async size(folder: FileFolder, path: string): Promise<number | null> {
    const found = await orNull(stat(this.locate(folder, path)));
    return found?.isFile() ? found.size : null;
  }

  async list(folder: FileFolder, path?: string): Promise<string[]> {
    const names = await orNull(readdir(path === undefined ? this.place(folder) : this.locate(folder, path)));
    return (names ?? []).sort();
  }

  async remove(folder: FileFolder, path: string): Promise<void> {
    await rm(this.locate(folder, path), { recursive: true, force: true });
  }

  url(folder: FileFolder, path: string): string {
    return pathToFileURL(this.locate(folder, path)).href;
  }

  /**
   * The file's path on this machine, for somebody who is about to use the file: it then stays in the cache. Refuses paths
   * that could lead out of the folder.
   */
  locate(folder: FileFolder, path: string): string {
    const names = path.split('/');
    if (names.length > MAX_PATH_NAMES) throw new PlatformError(`not a file path: ${JSON.stringify(path)}`);
    const file = join(this.place(folder), ...names.map(checkFileName));
    if (folder === 'cache') markAsUsed(file);
    return file;
  }

  private place(folder: FileFolder): string {
    if (!FOLDERS.includes(folder)) throw new PlatformError(`no such folder: ${JSON.stringify(folder)}`);
    return join(this.root, folder);
  }
}

function markAsUsed(file: string): void {
  try {
    utimesSync(file, new Date(), new Date());
  } catch {} // it is not there yet
}

/** Accepts only names that mean a plain file on every system, never another folder. */
export function checkFileName(name: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: the expression refuses them
  if (/^\.{0,2}$|[/\\:\x00-\x1f]/.test(name) || Buffer.byteLength(name) > 255) {
    throw new PlatformError(`not a file name: ${JSON.stringify(name)}`);
  }
  return name;
}

async function* piecesOf(blob: Blob, signal?: AbortSignal): AsyncIterable<Uint8Array> {
  for await (const piece of blob.stream()) {
    signal?.throwIfAborted();
    yield piece;
  }
}

async function orNull<T>(result: Promise<T>): Promise<T | null> {
  try {
    return await result;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
  }
}
