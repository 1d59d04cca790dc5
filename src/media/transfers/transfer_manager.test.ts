/*
 * Runs the transfer manager against a fake gateway and uploader but with real files in a temporary
 * folder, so that a restart can be played by opening a second manager on the same folder. A clip
 * passes through copying, two uploads and its creation, and each test interrupts that path
 * somewhere: by a failure, a release, a removal or a second window. Most waiting is done by
 * polling the visible state, because the work goes on after addTask returns. Calls recorded by the
 * gateway show whether a clip was created, and how often.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { delay } from '#core/delay.ts';
import { Emitter } from '#core/emitter.ts';
import { END_OF_LIST } from '#core/paged_list.ts';
import { clipWire } from '#data/posts/wire.ts';
import { FolderFiles } from '#host/files.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway, lostAnswer, refusal, unreachable } from '#testing/fake_gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import type { UploadTicket } from '../upload/upload_ticket.ts';
import { UploadError, type UploadOptions } from '../upload/uploader.ts';
import { StoredTransfers } from './stored_transfers.ts';
import { texts } from './texts.ts';
import { TransferManager } from './transfer_manager.ts';
import { Transfers } from './transfers.ts';
import { transferRequests as wire } from './wire.ts';

const clip = {
  video: new File(['video'], '猫.MP4'),
  seconds: 31,
  cover: new File(['cover'], 'cover.jpg'),
  description: '第一集',
};

/**
 * The object name is that of the upload's module, which lets a test tell the video's ticket from
 * the cover's.
 */
const ticketOf = (objectName: string): UploadTicket => ({
  vendor: 'ali',
  region: null,
  endpoint: 'storage.example',
  bucket: 'a',
  directory: 'clips/',
  objectName,
  callbackUrl: null,
  callbackTag: '',
  publicBaseUrl: null,
});

/**
 * Passing the folder of an earlier manager plays a restart, and another userId plays another
 * account on the same device. By default the service knows no clips and accepts each creation.
 */
function openManager(folder = temporaryFolder(), userId = '1') {
  const gateway = new FakeGateway({
    [wire.waitingPath]: { [wire.clips]: [] },
    [wire.clipsPath]: { [pageWire.next]: END_OF_LIST, [pageWire.items]: [] },
    [wire.createPath]: null,
  });
  const uploadFile = vi.fn(async (_: unknown, module: string, __: unknown, options: UploadOptions = {}) => {
    // A ticket that was passed in is handed back unchanged, as when an upload resumes; otherwise a
    // new one is made.
    options.onTicket?.(options.ticket ?? ticketOf(module));
    options.onProgress?.(1);
    return { objectKey: `key of ${module}`, url: `https://storage.example/${module}` };
  });
  const files = new FolderFiles(folder);
  const telemetry = new RecordedTelemetry();
  const restored = new Emitter();
  // Grants the lock at once. Tests about several windows replace it with oneAtATime.
  const holdWindowLock = async () => {};
  const services = { userId, gateway, uploader: { uploadFile }, files, telemetry, restored, holdWindowLock };
  const manager = releaseAfterTest(new TransferManager('7', services));
  const statusOf = (at: number) => manager.tasks.value[at]?.status.value;
  return { manager, services, gateway, uploadFile, files, telemetry, restored, folder, statusOf };
}

/** A lock per name: each caller waits until the one before releases it. */
function oneAtATime() {
  const holds: Promise<void>[] = [];
  const holdWindowLock = async (_: string, signal: AbortSignal) => {
    // Must be read before the caller's own promise is added, or the caller would wait for itself.
    // The length of holds tells how many callers have asked so far, including those still waiting.
    const before = holds.at(-1);
    holds.push(new Promise((done) => signal.addEventListener('abort', () => done())));
    await before;
  };
  return { holds, holdWindowLock };
}

/**
 * Its media key is the one that the fake uploader returns for the video. SeriesClips.isMade
 * compares just this key, so the clip is taken for the one in the test.
 */
const MADE = {
  [clipWire.id]: 1,
  [clipWire.mediaKey]: 'key of clipVideo',
  [clipWire.title]: '',
  [clipWire.coverUrl]: '',
  [clipWire.seconds]: 31,
  [clipWire.playable]: true,
};

test('uploads a clip, creates it and cleans up', async () => {
  const { manager, gateway, files, telemetry } = openManager();
  manager.addTask(clip);
  // Checked without waiting: the task is in the list as soon as addTask returns.
  expect(manager.count.value).toBe(1);
  await expect.poll(() => manager.count.value).toBe(0);
  expect(gateway.paramsOf(wire.createPath)).toEqual([
    {
      [wire.seriesId]: '7',
      [wire.videoKey]: 'key of clipVideo',
      [wire.coverUrl]: 'https://storage.example/clipCover',
      [wire.seconds]: 31,
      [wire.title]: '第一集',
    },
  ]);
  expect(await files.list('documents', 'transfers/7')).toEqual([]);
  expect(telemetry.records).toHaveLength(4); // started, uploaded, to be created, done
});

test('clips are created in the order in which they were added, also after a restart', async () => {
  const { services, uploadFile, gateway, files } = openManager();
  const titles = () => gateway.paramsOf(wire.createPath).map((params) => params[wire.title]);
  const transfers = new Transfers(services);
  const manager = transfers.managerOf('7');
  const upload = uploadFile.getMockImplementation()!;
  const endless = () => new Promise<never>(() => {});
  // These two calls belong to the first clip, which therefore never finishes before the restart.
  uploadFile.mockImplementationOnce(endless).mockImplementationOnce(endless); // a large video and its cover
  manager.addTask({ ...clip, description: '一' });
  // Both endless uploads must be taken by the first clip before others are added, or a later clip
  // could receive one of them.
  await expect.poll(() => uploadFile.mock.calls.length).toBe(2);
  for (const description of ['二', '三']) manager.addTask({ ...clip, description });
  // The second and third videos are uploaded, yet nothing is created: they wait for the first
  // clip.
  await expect
    .poll(() => manager.tasks.value.map(({ videoKey }) => Boolean(videoKey)))
    .toEqual([false, true, true]);
  expect(titles()).toEqual([]);
  transfers.release();

  uploadFile.mockImplementation(upload);
  const read = files.read.bind(files);
  // The first read after the restart answers 50 ms late, so an order that depended on which file
  // arrives first would show in the titles.
  vi.spyOn(files, 'read').mockImplementationOnce(async (...file) => {
    await new Promise((done) => setTimeout(done, 50));
    return read(...file);
  });
  const next = releaseAfterTest(new TransferManager('7', services));
  await next.restoreTasks();
  await expect.poll(titles).toEqual(['一', '二', '三']);
});

test('a clip that has stopped does not hold up those after it', async () => {
  const { manager, uploadFile, gateway, statusOf } = openManager();
  const upload = Promise.withResolvers<never>();
  uploadFile.mockReturnValueOnce(upload.promise);
  manager.addTask(clip);
  // The first clip has now taken the pending upload, so the second clip gets the normal answer.
  await expect.poll(() => uploadFile.mock.calls.length).toBe(2);
  manager.addTask({ ...clip, description: '第二集' });
  // The second clip is uploaded and held up only by the first, whose failure in the next step lets
  // it go on.
  await expect.poll(() => manager.tasks.value[1]?.videoKey).toBeTruthy();
  upload.reject(new UploadError('underlying'));
  await expect.poll(() => gateway.paramsOf(wire.createPath)).toMatchObject([{ [wire.title]: '第二集' }]);
  expect(statusOf(0)).toContain('上传失败');
});

test('resumes by itself once the network is back', async () => {
  const { manager, uploadFile, restored, statusOf } = openManager();
  // Only one call fails; the uploads that follow the signal succeed.
  uploadFile.mockRejectedValueOnce(new UploadError('underlying'));
  manager.addTask(clip);
  await expect.poll(() => statusOf(0)).toContain('上传失败');
  restored.emit();
  await expect.poll(() => manager.count.value).toBe(0);
});

test('resumes after a restart with the missing parts, at the place that it was given', async () => {
  const first = openManager();
  first.uploadFile.mockImplementation(async (_, module, __, options = {}) => {
    options.onTicket?.(ticketOf(module));
    if (module === 'clipVideo') {
      // Lets the cover finish before the video fails, so that exactly one part is missing after
      // the restart.
      await expect.poll(() => first.manager.tasks.value[0]?.coverUrl).toBeTruthy();
      throw new UploadError('underlying');
    }
    return { objectKey: '', url: 'https://storage.example/first' };
  });
  first.manager.addTask(clip);
  await expect.poll(() => first.statusOf(0)).toContain('上传失败');
  first.manager.release();
  // A folder without a task file, beside that of the real task. It must not come back as a
  // transfer.
  await first.files.write('documents', 'transfers/7/1/video.mp4', new Uint8Array()); // has no task file

  const second = openManager(first.folder);
  // A refusal keeps the task in the list, where its state can be examined after the upload.
  second.gateway.answer(wire.createPath, refusal(1, '片段太多了'));
  await second.manager.restoreTasks();
  // Restoring a second time must not add the task twice; the count below stays 1.
  await second.manager.restoreTasks();
  await expect.poll(() => second.statusOf(0)).toBe('片段太多了');
  expect(second.manager.count.value).toBe(1);
  // The cover is not uploaded again, and the video continues with the ticket that was stored
  // before the restart.
  expect(second.uploadFile.mock.calls.map(([, module, , options]) => [module, options?.ticket])).toEqual([
    ['clipVideo', ticketOf('clipVideo')],
  ]);
  // Two folders were there before; the one without a task file is gone.
  expect(await second.files.list('documents', 'transfers/7')).toHaveLength(1);
});

test('a clip whose video was not fully copied comes back with its title, and says what is missing', async () => {
  const first = openManager();
  const copying = Promise.withResolvers<void>();
  const write = first.files.write.bind(first.files);
  vi.spyOn(first.files, 'write').mockImplementation(async (folder, path, content) => {
    // Recognises the video by identity, as copyPicked passes the picked File on. The task file and
    // the cover are written before it, so only the video is missing when its write never ends.
    if (content !== clip.video) return write(folder, path, content);
    copying.resolve();
    await new Promise(() => {});
  });
  first.manager.addTask(clip);
  await copying.promise;
  first.manager.release();

  const second = openManager(first.folder);
  await second.manager.restoreTasks();
  expect(second.manager.tasks.value[0]?.note).toBe('第一集');
  await expect.poll(() => second.statusOf(0)).toBe(texts.videoMissing);
});

test('a clip that the service refused is uploaded again on request only', async () => {
  const { manager, gateway, uploadFile, restored, statusOf } = openManager();
  gateway.answer(wire.createPath, refusal(404, '视频没有上传成功'));
  manager.addTask(clip);
  await expect.poll(() => statusOf(0)).toBe('视频没有上传成功');
  restored.emit();
  // The network's return asks the service again but uploads nothing: the uploader has still been
  // called only for the first video and cover.
  await expect.poll(() => gateway.callsOf(wire.createPath)).toHaveLength(2);
  await expect.poll(() => statusOf(0)).toBe('视频没有上传成功');
  expect(uploadFile).toHaveBeenCalledTimes(2);
  gateway.answer(wire.createPath, null);
  // A retry by the person starts afresh, with both files and without the old tickets. Its promise
  // covers the creation too, so the count can be checked right after it.
  await manager.retryTask(manager.tasks.value[0]!);
  const again = uploadFile.mock.calls.slice(2).map(([, module, , options]) => [module, options?.ticket]);
  // Sorted because the two uploads may start in either order.
  expect(again.sort()).toEqual([
    ['clipCover', undefined],
    ['clipVideo', undefined],
  ]);
  expect(manager.count.value).toBe(0);
});

test('each person finds their own uploads again, and closing an account deletes them', async () => {
  const first = openManager();
  first.uploadFile.mockRejectedValue(new UploadError('underlying'));
  first.manager.addTask(clip);
  await expect.poll(() => first.statusOf(0)).toContain('上传失败');
  first.manager.release();

  // The second account shares the folder and the series, so only the maker stored in each task
  // keeps the two apart.
  const other = openManager(first.folder, '2');
  releaseAfterTest(new Transfers(other.services)).managerOf('7');
  await other.manager.restoreTasks();
  // Must leave the first person's transfer in place; its creation further down proves that it did.
  await new StoredTransfers(other.files).removeAllOf('2');
  expect([other.manager.tasks.value, other.uploadFile.mock.calls]).toEqual([[], []]);

  const back = openManager(first.folder);
  const transfers = releaseAfterTest(new Transfers(back.services));
  // The creation is awaited before managerOf is called: opening Transfers is enough to resume what
  // this person had started.
  await expect.poll(() => back.gateway.callsOf(wire.createPath)).toHaveLength(1);
  await expect.poll(() => transfers.managerOf('7').count.value).toBe(0);

  back.uploadFile.mockRejectedValue(new UploadError('underlying'));
  back.manager.addTask(clip);
  await expect.poll(() => back.statusOf(0)).toContain('上传失败');
  await new StoredTransfers(back.files).removeAllOf('1');
  expect(await back.files.list('documents', 'transfers/7')).toEqual([]);
});

test('a second window leaves an upload to the first, and takes it over when that one closes', async () => {
  const { holds, holdWindowLock } = oneAtATime();
  // Each call makes its own temporary folder, which is why both windows are given the files of the
  // first. The gateways and uploaders stay separate and show which window did the work.
  const [first, second] = [openManager(), openManager()];
  // The failure keeps the transfer unfinished, and its lock held, in the first window.
  first.uploadFile.mockRejectedValue(new UploadError('underlying'));
  const windows = [first, second].map(({ services }) =>
    releaseAfterTest(new Transfers({ ...services, files: first.files, holdWindowLock })),
  );
  windows[0]!.managerOf('7').addTask(clip);
  await expect.poll(() => windows[0]!.managerOf('7').tasks.value[0]?.status.value).toContain('上传失败');
  windows[1]!.managerOf('7');
  // The second window has asked for the lock and is waiting, so the check that it uploads nothing
  // does not merely come too early.
  await expect.poll(() => holds.length).toBe(2);
  expect(second.uploadFile).not.toHaveBeenCalled();
  // Releasing aborts the signal of the first lock, which lets the second caller through.
  windows[0]!.release();
  await expect.poll(() => second.gateway.callsOf(wire.createPath)).toHaveLength(1);
});

test('signing out while a video is copied loses nothing: it is uploaded after the next sign-in', async () => {
  const { services, files, gateway } = openManager();
  const [copying, goOn] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  const write = files.write.bind(files);
  vi.spyOn(files, 'write').mockImplementation(async (folder, path, content, signal) => {
    // Stops the copying at the cover, after the task file is written and before the video is.
    if (content === clip.cover) {
      copying.resolve();
      await goOn.promise;
    }
    return write(folder, path, content, signal);
  });
  const { holds, holdWindowLock } = oneAtATime();
  const before = new Transfers({ ...services, holdWindowLock });
  before.managerOf('7').addTask(clip);
  await copying.promise;
  before.release();
  releaseAfterTest(new Transfers({ ...services, holdWindowLock }));
  // The next session has asked for the lock while the old one is still copying. Once the cover
  // goes on, copyPicked finds the task still stored and writes the video too, although its manager
  // is released.
  await expect.poll(() => holds.length).toBe(2);
  goOn.resolve();
  await expect.poll(() => gateway.callsOf(wire.createPath)).toHaveLength(1);
});

// The two places where isMade looks: first the clips that do not show in the series yet, then the
// pages of the published ones.
test.each([
  ['is in review', wire.waitingPath, { [wire.clips]: [MADE] }],
  ['is already published', wire.clipsPath, { [pageWire.next]: END_OF_LIST, [pageWire.items]: [MADE] }],
])('a clip is not created twice when only the answer was lost: it %s', async (_, path, answer) => {
  const { manager, services, gateway, statusOf } = openManager();
  gateway.answer(wire.createPath, unreachable());
  manager.addTask(clip);
  await expect.poll(() => statusOf(0)).toBe('nothing answered');
  manager.release();
  gateway.answer(path, answer);
  const next = releaseAfterTest(new TransferManager('7', services));
  await next.restoreTasks();
  expect(next.tasks.value).toHaveLength(1);
  await expect.poll(() => next.tasks.value).toEqual([]);
  // The single call is the one that failed before the restart; finding the clip removes the task
  // without a second one.
  expect(gateway.callsOf(wire.createPath)).toHaveLength(1);
});

test('a clip that is removed while the service is asked whether it exists is not created', async () => {
  const { manager, gateway, files, statusOf } = openManager();
  gateway.answer(wire.createPath, unreachable());
  manager.addTask(clip);
  await expect.poll(() => statusOf(0)).toBe('nothing answered');
  const task = manager.tasks.value[0]!;
  // Keeps the retry waiting inside its question whether the clip exists, so that the removal falls
  // between that question and the creation.
  const held = gateway.hold(wire.waitingPath);
  const again = manager.retryTask(task);
  await expect.poll(() => gateway.callsOf(wire.waitingPath)).not.toEqual([]);
  await manager.removeTask(task);
  held.release();
  await again;
  // Only the first, failed try is recorded: the retry noticed the removal after its answer came.
  expect(gateway.callsOf(wire.createPath)).toHaveLength(1);
  expect(await files.list('documents', 'transfers/7')).toEqual([]);
});

test('a clip that was submitted before its removal is known afterwards, also once the network is back', async () => {
  const { manager, gateway, restored, statusOf } = openManager();
  // Only timeouts are faked, so that the pause between two looks can be skipped while promises run
  // as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const removeNext = async () => {
    const task = manager.tasks.value[0]!;
    await manager.removeTask(task);
    expect(manager.tasks.value).toEqual([]);
    // The task leaves the list at once, while the answer whether it was submitted may take several
    // looks.
    return manager.isSubmitted(task);
  };
  const looks = () => gateway.callsOf(wire.clipsPath).length;

  const creation = gateway.hold(wire.createPath); // removed while the service creates it
  manager.addTask(clip);
  await expect.poll(() => gateway.callsOf(wire.createPath)).toHaveLength(1);
  const first = removeNext();
  // The first look has reached the published clips, so it found nothing among the waiting ones.
  // The clip appears there only afterwards, and the look after the pause finds it.
  await expect.poll(looks).toBe(1);
  // A request that still waits for the network must not be sent later.
  expect(gateway.callsOf(wire.createPath)[0]?.signal?.aborted).toBe(true);
  gateway.answer(wire.waitingPath, { [wire.clips]: [MADE] });
  await vi.advanceTimersByTimeAsync(3000);
  expect(await first).toBe(true);
  creation.release();

  // The creation may have succeeded, as only its answer is lost. With the waiting clips
  // unreachable, a look fails before it asks for the published ones.
  gateway.answer(wire.createPath, lostAnswer()).answer(wire.waitingPath, unreachable());
  manager.addTask(clip);
  await expect.poll(() => statusOf(0)).toBe('no answer came');
  const asked = gateway.callsOf(wire.waitingPath).length;
  const second = removeNext();
  await expect.poll(() => gateway.callsOf(wire.waitingPath)).toHaveLength(asked + 1);
  gateway.answer(wire.waitingPath, { [wire.clips]: [] });
  // Makes it look again without the clock being moved.
  restored.emit();
  // The count runs over the whole test. The successful look of the first removal added nothing,
  // since a clip found among the waiting ones ends the search before the published pages.
  await expect.poll(looks).toBe(2);
  await vi.advanceTimersByTimeAsync(3000);
  // False needs a further look after the pause: one empty answer could come before the service has
  // finished creating the clip.
  expect(await second).toBe(false);
});

test('removing a task stops its uploads and deletes its files', async () => {
  const { manager, uploadFile, files } = openManager();
  const signals: AbortSignal[] = [];
  const write = files.write.bind(files);
  // Each upload reports its ticket, which causes a write of the task file, and then ends only by
  // being aborted.
  uploadFile.mockImplementation((_, module, __, { signal, onTicket } = {}) => {
    signals.push(signal!);
    onTicket?.(ticketOf(module));
    return new Promise((_, reject) => signal!.addEventListener('abort', () => reject(signal!.reason)));
  });
  const writes = vi.spyOn(files, 'write').mockImplementation(async (...file) => {
    if (signals.length > 0) await delay(50); // the upload ticket is still being stored when the person removes the task
    return write(...file);
  });
  manager.addTask(clip);
  await expect.poll(() => signals.length).toBe(2);
  const task = manager.tasks.value[0]!;
  await manager.removeTask(task);
  expect(signals.every(({ aborted }) => aborted)).toBe(true);
  expect([manager.count.value, task.status.value]).toEqual([0, null]);
  // Waits for the slowed writes as well: one that ended after the removal would bring the folder
  // back.
  await Promise.all(writes.mock.results.map(({ value }) => value));
  expect(await files.list('documents', 'transfers/7')).toEqual([]);
});

test('removing a task whose video is still being copied ends the copying', async () => {
  const { manager, files } = openManager();
  const copying = Promise.withResolvers<AbortSignal>();
  const write = files.write.bind(files);
  vi.spyOn(files, 'write').mockImplementation(async (folder, path, content, signal) => {
    if (content !== clip.video) return write(folder, path, content);
    copying.resolve(signal!);
    // The write ends only through its signal, so removeTask must abort the copying rather than
    // wait for it.
    await new Promise((_, reject) => signal!.addEventListener('abort', () => reject(signal!.reason)));
  });
  manager.addTask(clip);
  const signal = await copying.promise;
  await manager.removeTask(manager.tasks.value[0]!);
  expect([signal.aborted, manager.tasks.value]).toEqual([true, []]);
  expect(await files.list('documents', 'transfers/7')).toEqual([]);
});

test('a task that could not be removed is removed when the connection is back, not uploaded', async () => {
  const { manager, uploadFile, files, restored, statusOf } = openManager();
  uploadFile.mockRejectedValue(new UploadError('underlying'));
  manager.addTask(clip);
  await expect.poll(() => statusOf(0)).toContain('上传失败');
  // Fails once only, so that the later attempt goes through.
  vi.spyOn(files, 'remove').mockRejectedValueOnce(new Error('the host is away'));
  await expect(manager.removeTask(manager.tasks.value[0]!)).rejects.toThrow('away');
  expect(statusOf(0)).toBe(texts.notRemoved);
  // Forgets the failed uploads from above, so that the last check counts only what follows the
  // signal.
  uploadFile.mockClear();
  restored.emit();
  await expect.poll(() => manager.tasks.value).toEqual([]);
  expect(uploadFile).not.toHaveBeenCalled();
});

test('releasing the manager stops the uploads; the next one resumes them', async () => {
  const { services, uploadFile, gateway } = openManager();
  const transfers = new Transfers(services);
  const begun = Promise.withResolvers<AbortSignal>();
  uploadFile.mockImplementation((_, __, ___, { signal } = {}) => {
    // Both uploads call this, but only the first call settles the promise; one signal is enough
    // for the check.
    begun.resolve(signal!);
    return new Promise((_, reject) => signal!.addEventListener('abort', () => reject(signal!.reason)));
  });
  transfers.managerOf('8').addTask(clip);
  const signal = await begun.promise;
  transfers.release();
  expect(signal.aborted).toBe(true);

  // Replaces the endless uploads before the next Transfers opens, as that one may start uploading
  // at once.
  uploadFile.mockResolvedValue({ objectKey: 'a', url: 'https://storage.example/a' });
  releaseAfterTest(new Transfers(services)).managerOf('8');
  await expect.poll(() => gateway.callsOf(wire.createPath)).toHaveLength(1);
});
