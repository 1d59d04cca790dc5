import { storedName } from '#core/file_name.ts';
import type { FileStorage, StoredFile } from '#platform/platform.ts';

/** Copies a picked file to temporary storage, where the host can read it until the application ends. */
export async function storeTemporarily(
  files: Pick<FileStorage, 'write'>,
  file: File,
  signal: AbortSignal,
): Promise<StoredFile> {
  const stored: StoredFile = { folder: 'temporary', path: storedName(crypto.randomUUID(), file) };
  await files.write(stored.folder, stored.path, file, signal);
  return stored;
}
