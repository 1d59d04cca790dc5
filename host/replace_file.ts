import { open, rename } from 'node:fs/promises';

type FileContent = Uint8Array | string | AsyncIterable<Uint8Array>;

/**
 * Replaces a file so that readers see either the old or the new content, and with `lasting` also after a power
 * cut. `temporary` must be an unused path on the same disk.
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
