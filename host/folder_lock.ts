import { accessSync, constants, mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import SqliteDatabase from 'better-sqlite3';

/** Another host uses the same data folder. Each would overwrite the other's data. */
export class FolderInUseError extends Error {
  override readonly name = 'FolderInUseError';
}

/** Locks a folder until release or the end of the process, however it ends. */
export function lockFolder(folder: string): { release(): void } {
  // Uses an SQLite file, because SQLite locks its files through the system and Node itself has no file locks.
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
      rmSync(path); // damaged; it holds no data, and nobody has locked it
      return lockFolder(folder);
    }
    if (code !== 'SQLITE_BUSY') throw cause;
    throw new FolderInUseError(`${folder} is used by another host`, { cause });
  }
  return { release: () => lock.close() };
}
