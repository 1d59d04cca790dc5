/*
 * Runs the cleanup of unsent pictures against real files in a temporary folder, where two people's
 * own folders sit beside pictures stored directly in the shared one.
 */
import { expect, test, vi } from 'vitest';
import { contentWire } from '#data/chat/wire.ts';
import { FolderFiles } from '#host/files.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { UnsentPictures } from './unsent_pictures.ts';

test("removes a person's unneeded pictures, and keeps those of others", async () => {
  const files = new FolderFiles(temporaryFolder());
  const picturesOf = (userId: string) =>
    new UnsentPictures(userId, files, vi.fn(), new AbortController().signal);
  const keep = (userId: string) =>
    picturesOf(userId).keep({ file: new File(['a'], 'a.png'), width: 1, height: 1 });
  // Only the first path is kept: the second picture of '7' is unneeded, and the one of '8' must
  // survive although no content passed below names it.
  const [needed] = [await keep('7'), await keep('7'), await keep('8')];
  const old = ['0123abcd-1.png', '0123abcd-2.png'];
  for (const name of old) await files.write('documents', `unsent_pictures/${name}`, new Uint8Array());
  const oldMessage = JSON.stringify({ [contentWire.localFile]: `unsent_pictures/${old[1]}` });
  await picturesOf('7').removeAllBut([needed!, oldMessage]);
  // The listing includes folders, so this also shows that the cleanup of shared files leaves '7'
  // and '8' alone.
  expect(await files.list('documents', 'unsent_pictures')).toEqual([old[1], '7', '8']);
  const left = await Promise.all(['7', '8'].map((id) => files.list('documents', `unsent_pictures/${id}`)));
  expect(left.map(({ length }) => length)).toEqual([1, 1]);
  expect(needed).toContain(left[0]![0]);
});
