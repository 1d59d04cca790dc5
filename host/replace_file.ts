import { open, rename } from 'node:fs/promises';

type FileContent = Uint8Array | string | AsyncIterable<Uint8Array>;

/**
 * Writes a whole file so that a reader finds the old content or the new; a `lasting` one also after a
 * power cut. `temporary` is on the same disk and nobody else's.
 */
export async function replaceFile(
  path: string,
  content: FileContent,
  { temporary, lasting }: { temporary: string; lasting: boolean },
): Promise<void> {
  const file = await open(temporary, 'w', 0o600);
  try {
    if (typeof content === 'string' || content instanceof Uint8Array) await file.writeFile(content);
    else for await (const piece of content) await file.writeFile(piece);
    if (lasting) await file.datasync();
  } finally {
    await file.close();
  }
  await rename(temporary, path);
}
