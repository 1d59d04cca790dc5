import { randomBytes } from 'node:crypto';
import { chmodSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';

/** Creates a folder that only the host's own user can read, or restricts an existing one. */
export function makePrivateFolder(path: string): void {
  mkdirSync(path, { recursive: true, mode: 0o700 });
  try {
    chmodSync(path, 0o700);
  } catch {
    // Some disks have no access rights.
  }
}

/** Reads a key of the given length from a file. Creates a new key when the file is missing or incomplete. */
export function readKey(path: string, bytes: number): Buffer {
  const kept = existsSync(path) ? readFileSync(path) : undefined;
  if (kept?.length === bytes) return kept;
  const key = randomBytes(bytes);
  writeFileSync(path, key, { mode: 0o600 });
  return key;
}
