import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

/** Finds a folder of the sandbox's sources, also from a bundle inside the repository. */
export function filesFolder(path: string): string {
  let folder = dirname(fileURLToPath(import.meta.url));
  while (true) {
    const files = join(folder, 'sandbox', path);
    if (existsSync(files)) return files;
    if (dirname(folder) === folder) throw new Error(`sandbox/${path}: not found`);
    folder = dirname(folder);
  }
}
