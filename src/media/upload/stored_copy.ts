import type { FileStorage, StoredFile } from '#platform/platform.ts';

/** What follows the last dot of a file's name; empty without one. */
export function extensionOf(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot < 0 ? '' : name.slice(dot + 1);
}

/** What a picked file is called where it is kept: of its own name, which may hold anything, only the ending. */
export function storedName(name: string, file: File): string {
  const extension = extensionOf(file.name);
  return /^\w{1,16}$/.test(extension) ? `${name}.${extension}` : name;
}

/** Keeps a picked file where the host can read it, each in a place of its own, until the application ends. */
export async function storeTemporarily(files: Pick<FileStorage, 'write'>, file: File): Promise<StoredFile> {
  const stored: StoredFile = { folder: 'temporary', path: storedName(crypto.randomUUID(), file) };
  await files.write(stored.folder, stored.path, file);
  return stored;
}
