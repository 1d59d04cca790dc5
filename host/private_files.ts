import { randomBytes } from 'node:crypto';
import { chmodSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';

/** Makes a folder that is for the host's own user alone, also when it has been there before. */
export function makePrivateFolder(path: string): void {
  mkdirSync(path, { recursive: true, mode: 0o700 });
  try {
    chmodSync(path, 0o700);
  } catch {
    // Some disks know no rights.
  }
}

/** The key of so many bytes that this file keeps. It is made when there is none, or only a part of one. */
export function readKey(path: string, bytes: number): Buffer {
  const kept = existsSync(path) ? readFileSync(path) : undefined;
  if (kept?.length === bytes) return kept;
  const key = randomBytes(bytes);
  writeFileSync(path, key, { mode: 0o600 });
  return key;
}
