import { unzip } from 'fflate';

/** The folder that macOS adds to archives, with a metadata file for each file. */
const SKIPPED = '__MACOSX';

/** Returns the files of a ZIP archive with one of these endings, from all folders, in their order. */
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
