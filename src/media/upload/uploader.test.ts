/*
 * Runs Uploader against a sandbox that plays both the service and the storage, then checks the
 * stored bytes, the reported progress and the errors. openUploader starts a new sandbox for each
 * upload test, which first bends the sandbox's storage or switches to its case. One test calls
 * sendToStorage directly instead, with fake timers and a client that never answers.
 */
import { readFile } from 'node:fs/promises';
import { expect, test, vi } from 'vitest';
import { Scope } from '#core/scope.ts';
import { readAppConfig } from '#data/app_config.ts';
import { FolderFiles } from '#host/files.ts';
import { NodeHttpClient } from '#host/http_client.ts';
import { type HttpClient, HttpError, type HttpRequest, type HttpResponse } from '#platform/platform.ts';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import { STORAGE_PATH } from '#sandbox/storage/object_storage.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { openSandboxGateway } from '#testing/sandbox_gateway.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { sendToStorage } from './storage_request.ts';
import { UploadKind, type UploadTicket } from './upload_ticket.ts';
import { type UploadError, Uploader } from './uploader.ts';
import { uploadWire as wire } from './wire.ts';

/**
 * The send function sits between the uploader and the real client, so a test can alter an answer,
 * or lose it after the storage has already acted on the request.
 */
async function openUploader(send = (http: HttpClient, request: HttpRequest) => http.send(request)) {
  const sandbox = releaseAfterTest(await startSandbox());
  const scope = releaseAfterTest(new Scope());
  const files = new FolderFiles(temporaryFolder());
  const http = releaseAfterTest(new NodeHttpClient(files));
  const person = sandbox.world.people.all[0]!;
  const uploader = new Uploader({
    gateway: openSandboxGateway(scope, sandbox, person),
    http: { send: (request) => send(http, request) },
    files,
    storage: readAppConfig(sandbox.deployment).storage,
    userId: () => person.id,
    now: Date.now,
  });
  return { uploader, sandbox, files };
}

/**
 * The shift adds one per 1024 bytes, so neighbouring blocks differ: offset 0 gives 0, offset 1024
 * gives 1. Without it the content would repeat every 256 bytes; with it, every 256 KiB.
 */
const bytes = (size: number) => Uint8Array.from({ length: size }, (_, at) => (at * 7 + (at >> 10)) % 256);

test.each([
  ['with a callback to the service', 'ali', 300_000],
  ['to the second vendor', 'tencent', 300_000],
  ['to the second vendor in slices', 'tencent', 5_000_001],
] as const)('stores a picked file %s', async (_, vendor, size) => {
  const { uploader, sandbox, files } = await openUploader();
  sandbox.storage.vendor = vendor;
  const content = bytes(size);
  const progress: number[] = [];
  // The slash and the Chinese characters must not reach the temporary path, which keeps only the
  // ending. The upper-case ending must still lead to image/jpeg.
  const file = new File([content], '假日/照片.JPG');
  const { objectKey, url } = await uploader.uploadFile(file, 'userPicture', UploadKind.picture, {
    onProgress: (fraction) => progress.push(fraction),
  });
  const stored = await readFile(sandbox.storage.find(objectKey)!.file);
  expect(stored.equals(content)).toBe(true);
  const shown = await fetch(url);
  expect([shown.status, shown.headers.get('content-type')]).toEqual([200, 'image/jpeg']);
  expect(progress).toEqual([...progress].sort((a, b) => a - b));
  // The first 0 is reported before the temporary copy is written. Sending everything gives 0.1 +
  // 0.88 = 0.98, and 1 follows only once the storage has accepted the file.
  expect([progress[0], progress.at(-2), progress.at(-1)]).toEqual([0, 0.98, 1]);
  // The uploader does not wait for the removal of its temporary copy, so the copy may outlive the
  // upload for a moment.
  await expect.poll(() => files.list('temporary')).toEqual([]);
});

test('a retry uses the same ticket with credentials that are still valid', async () => {
  const { uploader, sandbox, files } = await openUploader();
  // The dropped first try is followed by a pause of 1000 ms, longer than the 900 ms these
  // credentials last. The second try therefore has to request new ones, which makes two requests
  // in all.
  sandbox.storage.grantMs = 900;
  sandbox.switches.drop(STORAGE_PATH);
  await files.write('documents', 'clip.mp4', bytes(10));
  const file = { folder: 'documents', path: 'clip.mp4' } as const;
  let ticket: UploadTicket | undefined;
  const onTicket = (given: UploadTicket) => {
    ticket = given;
  };
  const first = await uploader.uploadFile(file, 'clipVideo', UploadKind.video, { onTicket });
  expect(sandbox.switches.count(wire.credentialsPath)).toBe(2);

  // A known ticket replaces the request for one, so the ticket count stays at 1 and the second
  // upload overwrites the same object.
  expect(await uploader.uploadFile(file, 'clipVideo', UploadKind.video, { ticket })).toEqual(first);
  expect(sandbox.switches.count(wire.ticketPath)).toBe(1);
  expect(sandbox.storage.objects.size).toBe(1);
});

test('a sliced upload whose last answer was lost succeeds only if the whole file is stored', async () => {
  let lost = 0;
  let missing = 0;
  const file = new File([bytes(5_000_001)], 'a.mp4');
  const { uploader, sandbox } = await openUploader(async (http, request) => {
    const answer = await http.send(request);
    if (request.method === 'HEAD') answer.headers['content-length'] = String(file.size - missing);
    // The counter rises only for completion requests, because the first condition ends the check
    // for others. The first completion is carried out but its answer lost; the second gets its
    // answer through and leaves the counter at 2.
    if (!String(request.body).startsWith('<CompleteMultipartUpload>') || lost++ > 0) return answer;
    throw new HttpError('noReply', true, 'lost');
  });
  sandbox.storage.vendor = 'tencent';
  const { objectKey } = await uploader.uploadFile(file, 'clipVideo', UploadKind.video);
  expect([lost, sandbox.storage.find(objectKey)?.size]).toEqual([2, file.size]);
  // Loses the first completion again, and now the HEAD answer reports 5,000,000 bytes instead of
  // 5,000,001, so the file counts as incomplete.
  lost = 0;
  missing = 1;
  await expect(uploader.uploadFile(file, 'clipVideo', UploadKind.video)).rejects.toThrow('上传失败');
});

test('a request to the storage is sent again when nothing has moved for a minute', async () => {
  vi.useFakeTimers();
  const given: HttpRequest[] = [];
  const send = (request: HttpRequest) => {
    given.push(request);
    return new Promise<HttpResponse>((_, reject) => {
      request.signal!.addEventListener('abort', () => reject(new HttpError('aborted', true, 'given up')));
    });
  };
  const write = async () => ({ host: 'storage.example', path: '/a', timeoutMs: 0 });
  const { signal } = new AbortController();
  void sendToStorage({ send }, { scheme: 'https', connectAddress: '' }, write, signal).catch(() => {});
  // The progress at 50 s moves the idle limit from 60 s to 110 s, so at 109 s there is still one
  // request. It is aborted at 110 s, and after a pause of 1 s the second goes out at 111 s, before
  // the check at 112 s.
  await vi.advanceTimersByTimeAsync(50_000);
  given[0]!.onSent!(1, 2);
  await vi.advanceTimersByTimeAsync(59_000);
  expect(given).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(3000);
  expect(given).toHaveLength(2);
});

test('an aborted upload fails with the signal’s reason', async () => {
  const { uploader } = await openUploader();
  const controller = new AbortController();
  const photo = new File([bytes(9_000_000)], 'a.png');
  const upload = uploader.uploadFile(photo, 'userPicture', UploadKind.picture, {
    signal: controller.signal,
    // Progress passes 0.1 only when bytes are being sent, so the abort hits a running request and
    // not the preparation.
    onProgress: (fraction) => fraction > 0.1 && controller.abort('enough'),
  });
  // The bare reason arrives, not an UploadError, because the uploader checks the signal before it
  // wraps a failure.
  await expect(upload).rejects.toBe('enough');
});

type Opened = Awaited<ReturnType<typeof openUploader>>['sandbox'];

// Each case leaves by another way: preparing fails, store finds no vendor it knows, or the storage
// turns the request down. In the last one the credentials are renewed once and used even though
// the new ones have expired too.
test.each<[string, (sandbox: Opened) => void, UploadError['kind']]>([
  [
    'the service gives no upload ticket',
    ({ switches }) => switches.refuse(wire.ticketPath, 1, 'no'),
    'prepareFail',
  ],
  [
    'the storage vendor is not supported',
    ({ storage }) => Object.assign(storage, { vendor: 'other' }),
    'unsupportedVendor',
  ],
  [
    'its credentials expire before they are used',
    ({ storage }) => Object.assign(storage, { grantMs: -1 }),
    'underlying',
  ],
])('fails when %s', async (_, disturb, kind) => {
  const { uploader, sandbox } = await openUploader();
  disturb(sandbox);
  const upload = uploader.uploadFile(new File(['a'], 'a'), 'userPicture', UploadKind.picture);
  await expect(upload).rejects.toMatchObject({ name: 'UploadError', kind });
  expect(sandbox.storage.objects.size).toBe(0);
});
