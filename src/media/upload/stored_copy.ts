import type { FileStorage, StoredFile } from '#platform/platform.ts';

/** What follows the last dot of a file's name; empty without one. */
export function extensionOf(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot < 0 ? '' : name.slice(dot + 1);
}

/** Keeps a picked file where the host can read it, each in a place of its own, until the application ends. */
export async function storeTemporarily(files: Pick<FileStorage, 'write'>, file: File): Promise<StoredFile> {
  const extension = extensionOf(file.name);
  // Of the name only the ending matters, and the rest may hold anything.
  const ending = /^\w{1,16}$/.test(extension) ? `.${extension}` : '';
  const stored: StoredFile = { folder: 'temporary', path: crypto.randomUUID() + ending };
  await files.write(stored.folder, stored.path, file);
  return stored;
}
