import { mkdirSync } from 'node:fs';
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
  const lock = new SqliteDatabase(join(folder, 'lock'), { timeout: 0 });
  try {
    lock.exec('pragma journal_mode = delete; begin exclusive');
  } catch (cause) {
    lock.close();
    if ((cause as { code?: string }).code !== 'SQLITE_BUSY') throw cause;
    throw new FolderInUseError(`${folder} is used by another host`, { cause });
  }
  return { release: () => lock.close() };
}
