import { accessSync, constants, mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import SqliteDatabase from 'better-sqlite3';

/** Another host works in the same data folder; each would overwrite what the other keeps. */
export class FolderInUseError extends Error {
  override readonly name = 'FolderInUseError';
}

/** Holds the folder until it is released or the process ends, however it ends. */
export function lockFolder(folder: string): { release(): void } {
  // An SQLite file is locked by the system, which also works where Node itself offers nothing.
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  accessSync(folder, constants.W_OK);
  const path = join(folder, 'lock');
  const lock = new SqliteDatabase(path, { timeout: 0 });
  try {
    lock.exec('pragma journal_mode = delete; begin exclusive');
  } catch (cause) {
    lock.close();
    const { code } = cause as { code?: string };
    if (code === 'SQLITE_NOTADB') {
      rmSync(path); // damaged; it holds nothing, and nobody holds it
      return lockFolder(folder);
    }
    if (code !== 'SQLITE_BUSY') throw cause;
    throw new FolderInUseError(`${folder} is used by another host`, { cause });
  }
  return { release: () => lock.close() };
}
