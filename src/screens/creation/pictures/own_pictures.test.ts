import { expect, test, vi } from 'vitest';
import { FakeGateway, refusal } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { pictureWire as wire } from '../wire.ts';
import { type GalleryPhoto, OwnPictures } from './own_pictures.ts';
import { PictureUpload } from './picture_upload.ts';

const photosJson = [
  { [wire.id]: 1, [wire.url]: 'https://a.example/1', [wire.status]: 0 },
  { [wire.id]: 2, [wire.url]: 'https://a.example/2', [wire.status]: 4 },
  { [wire.id]: 3, [wire.url]: 'https://a.example/3' },
];
const photosOf = (own: boolean): GalleryPhoto[] => [
  { id: 1, own, url: 'https://a.example/1', review: 'pending' },
  { id: 2, own, url: 'https://a.example/2', review: 'refused' },
  { id: 3, own, url: 'https://a.example/3', review: null },
];
const [photos, presets] = [photosOf(true), photosOf(false)];
/** The person stays on the page. */
const here = new AbortController().signal;

function openPictures() {
  const gateway = new FakeGateway({ [wire.presetsPath]: photosJson, [wire.ownPath]: photosJson });
  const change = vi.fn();
  const refreshCurrentUser = vi.fn(async () => {});
  const pictures = releaseAfterTest(new OwnPictures(gateway, { change, refreshCurrentUser }));
  return { gateway, change, refreshCurrentUser, pictures };
}

test('a chosen picture becomes the profile picture once the service has accepted it', async () => {
  const { gateway, change, pictures } = openPictures();
  pictures.refreshIfStale();
  await expect.poll(() => pictures.presets.state.value.items).toEqual(presets);
  pictures.selectPhoto(presets[1]!);
  expect([presets[1]!, photos[1]!].map((photo) => pictures.isSelected(photo))).toEqual([true, false]);
  gateway.answer(wire.usePath, refusal(1, '审核中'));
  await expect(pictures.applySelectedPhoto()).rejects.toThrow('审核中');
  expect(change).not.toHaveBeenCalled();
  gateway.answer(wire.usePath, null);
  await pictures.applySelectedPhoto();
  expect(change).toHaveBeenCalledWith({ avatarUrl: photos[1]!.url });
  expect(gateway.paramsOf(wire.usePath).at(-1)).toEqual({ [wire.id]: 2, [wire.list]: wire.presetList });
});

test('an answer that comes after the person has left the page shows the picture that the service has', async () => {
  const { gateway, change, refreshCurrentUser, pictures } = openPictures();
  const late = gateway.answer(wire.usePath, null).hold(wire.usePath);
  pictures.selectPhoto(presets[1]!);
  const using = pictures.applySelectedPhoto();
  pictures.release();
  late.release();
  await using;
  expect([change.mock.calls, refreshCurrentUser.mock.calls]).toEqual([[], [[]]]);
});

test('deleting a picture deselects it; one that could not be deleted stays', async () => {
  const { gateway, pictures } = openPictures();
  pictures.refreshIfStale();
  await expect.poll(() => pictures.own.state.value.items).toEqual(photos);
  pictures.selectPhoto(photos[0]!);
  gateway.answer(wire.deletePath, refusal(1));
  await expect(pictures.deleteMyPhoto(photos[0]!)).rejects.toThrow();
  expect([pictures.selected.value, pictures.own.state.value.items]).toEqual([photos[0], photos]);
  gateway.answer(wire.deletePath, null);
  await pictures.deleteMyPhoto(photos[0]!);
  expect([pictures.selected.value, pictures.own.state.value.items]).toEqual([null, photos.slice(1)]);
});

test('a picture is deleted, and another one used, only after the answer to the earlier change', async () => {
  const { gateway, pictures } = openPictures();
  for (const path of [wire.addPath, wire.deletePath, wire.usePath]) gateway.answer(path, null);
  const late = [gateway.hold(wire.addPath), gateway.hold(wire.usePath)];
  const changes = [pictures.savePictureAddress(photos[0]!.url, here), pictures.deleteMyPhoto(photos[0]!)];
  for (const photo of photos.slice(1)) {
    pictures.selectPhoto(photo);
    changes.push(pictures.applySelectedPhoto());
  }
  const sent = () => gateway.calls.map(({ path }) => path);
  await expect.poll(() => sent().sort()).toEqual([wire.addPath, wire.usePath]);
  for (const answer of late) answer.release();
  await Promise.all(changes);
  expect(sent().slice(2).sort()).toEqual([wire.deletePath, wire.usePath].sort());
});

test('a photo that is given up while it waits for another one is not added', async () => {
  const { gateway, pictures } = openPictures();
  const late = gateway.answer(wire.addPath, null).hold(wire.addPath);
  const uploads = photos
    .slice(1)
    .map(
      ({ url }) =>
        new PictureUpload(
          new File([], 'a.png'),
          { uploadFile: async () => ({ objectKey: 'a', url }) },
          (url, signal) => pictures.savePictureAddress(url, signal),
          { done: async () => {}, failed() {} },
        ),
    );
  const running = uploads.map((upload) => upload.submit());
  await expect.poll(() => gateway.callsOf(wire.addPath)).toHaveLength(1);
  releaseAfterTest(uploads[0]!);
  uploads[1]!.release();
  late.release();
  await Promise.all(running);
  expect(gateway.paramsOf(wire.addPath)).toEqual([{ [wire.url]: photos[1]!.url }]);
});

test('pictures that were refused are asked for again with the next look, and presets stay as they are', async () => {
  const { gateway, pictures } = openPictures();
  gateway.answer(wire.ownPath, refusal(1, '稍后再试'));
  pictures.refreshIfStale();
  await expect.poll(() => pictures.own.state.value.error).toEqual(refusal(1, '稍后再试'));
  gateway.answer(wire.ownPath, photosJson);
  pictures.presets.markStale();
  pictures.refreshIfStale();
  await expect.poll(() => pictures.own.state.value.items).toEqual(photos);
  expect(gateway.callsOf(wire.presetsPath)).toHaveLength(1);
});

test('two uploads that finish together both stay, whichever answer comes first', async () => {
  const { gateway, pictures } = openPictures();
  const [first, second] = [new File([], '1.png'), new File([], '2.png')];
  for (const file of [first, second]) pictures.addFile(file);
  const early = Promise.withResolvers<unknown>();
  gateway.answer(wire.ownPath, () => early.promise);
  const arrived = [pictures.onPendingUploaded(first)];
  await expect.poll(() => gateway.callsOf(wire.ownPath)).toHaveLength(1);
  gateway.answer(wire.ownPath, photosJson);
  arrived.push(pictures.onPendingUploaded(second));
  early.resolve([photosJson[0]]);
  await Promise.all(arrived);
  expect([pictures.own.state.value.items, pictures.pendingFiles.value]).toEqual([photos, []]);
});

test('a retry repeats only the failed steps, and a closed page receives no callbacks', async () => {
  const uploadFile = vi.fn(async () => ({ objectKey: 'a', url: 'https://a.example/a' }));
  const save = vi.fn(async (_: string) => {});
  const [done, failed] = [vi.fn(async () => {}), vi.fn()];
  const upload = releaseAfterTest(
    new PictureUpload(new File([], 'a.png'), { uploadFile }, save, { done, failed }),
  );
  uploadFile.mockRejectedValueOnce(new Error('no network'));
  await upload.submit();
  save.mockRejectedValueOnce(new Error('busy'));
  await upload.submit();
  expect([upload.state.value, uploadFile.mock.calls.length, done.mock.calls.length]).toEqual([
    'failed',
    2,
    0,
  ]);
  expect(failed.mock.calls).toEqual([[new Error('no network')], [new Error('busy')]]);
  done.mockRejectedValueOnce(new Error('not shown'));
  await upload.submit();
  expect(upload.state.value).toBe('failed');
  await upload.submit();
  expect([uploadFile.mock.calls.length, save.mock.calls, done.mock.calls.length]).toEqual([
    2,
    Array(3).fill(['https://a.example/a', expect.any(AbortSignal)]),
    2,
  ]);

  const left = new PictureUpload(new File([], 'b.png'), { uploadFile }, save, { done, failed });
  const running = left.submit();
  left.release();
  await running;
  expect(done).toHaveBeenCalledTimes(2);
});
