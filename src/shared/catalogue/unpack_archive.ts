import { unzip } from 'fflate';

/** Copies that some systems lay beside each file. */
const SKIPPED = '__MACOSX';

/** The files of a ZIP archive that end in one of these ways, in their order. Where they lay does not matter. */
export async function unpackArchive(
  archive: Uint8Array,
  endings: readonly string[],
): Promise<{ ending: string; content: Uint8Array }[]> {
  const endingOf = (name: string) => endings.find((ending) => name.endsWith(ending));
  const filter = ({ name }: { name: string }) => !name.includes(SKIPPED) && endingOf(name) !== undefined;
  const files = await new Promise<Record<string, Uint8Array>>((resolve, reject) => {
    unzip(archive, { filter }, (error, unpacked) => (error ? reject(error) : resolve(unpacked)));
  });
  return Object.entries(files).map(([name, content]) => ({ ending: endingOf(name) as string, content }));
}
