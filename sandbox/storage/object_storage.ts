/*
 * Imitates a vendor's object storage: upload bodies go to files in a temporary folder, and maps in
 * memory hold what is known about them. A person first gets keys and a ticket; the upload then
 * arrives at `handle`, which checks the signature against the issued keys before `take` stores the
 * body, whole or in slices. Readers can get a file only once `keep` has entered it in `objects`.
 * An upload may also name a callback, which reaches `handleStored`, and that looks the file up in
 * the same map.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { mkdtemp, rm, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { contentTypeOf } from '#core/content_type.ts';
import { uploadWire as wire } from '#media/upload/wire.ts';
import { readBody, sendJson, sendText } from '../http_server.ts';
import { sendFile } from '../send_file.ts';
import type { Switches } from '../switches.ts';
import type { Person } from '../world/people.ts';
import { type Grant, isSigned } from './signature_checks.ts';

/** The path for switches that disturb the storage: `sandbox.switches.drop(STORAGE_PATH)`. */
export const STORAGE_PATH = 'uploads';
/** The path of the callback by which the storage reports a stored file to the service. */
export const STORED_PATH = 'stored';

const BUCKET = 'porchlight';
const HOST = 'storage.porchlight.test';
const REGION = 'loopback';

interface StoredObject {
  readonly key: string;
  readonly file: string;
  readonly size: number;
  readonly type: string;
}

/** The folder of a person's files for one purpose. */
const directoryOf = (personId: string, module: string) => `${STORAGE_PATH}/${module}/${personId}/`;

/** Stores uploaded files until the sandbox ends, and serves them to everyone. Supports both vendors' protocols. */
export class ObjectStorage {
  /** The vendor whose protocol the next uploads use. */
  vendor: 'ali' | 'tencent' = 'ali';
  /** The lifetime of new keys. */
  grantMs = 15 * 60_000;
  readonly objects = new Map<string, StoredObject>();

  private readonly grants = new Map<string, Grant>();
  /**
   * Leads from upload id to part number to file. An entry exists from the start of a sliced upload
   * until it is completed or deleted.
   */
  private readonly slices = new Map<string, Map<number, string>>();
  /**
   * A promise, not a path, so that uploads that arrive together share one folder.
   */
  private folder: Promise<string> | undefined;

  constructor(
    private readonly origin: string,
    private readonly switches: Switches,
  ) {}

  /** The section of the deployment file for this service. */
  settings() {
    const { port } = new URL(this.origin);
    // `{bucket}` and `{region}` have no dollar sign, so they stay in the text as they are; only
    // the host and port are filled in.
    return {
      scheme: 'http',
      connectAddress: '127.0.0.1',
      cosHost: `{bucket}.cos.{region}.${HOST}:${port}`,
      cosRegion: REGION,
    };
  }

  /** Issues temporary keys for a person's own files. */
  grant(person: Person): Grant {
    const grant = {
      personId: person.id,
      accessKeyId: `STS.${randomUUID()}`,
      accessKeySecret: randomBytes(20).toString('hex'),
      securityToken: randomBytes(40).toString('base64'),
      expiration: Date.now() + this.grantMs,
    };
    this.grants.set(grant.accessKeyId, grant);
    return grant;
  }

  /** Describes where a person's next file is to be uploaded. */
  ticketFor(person: Person, module: string, extension: string) {
    return {
      [wire.vendor]: this.vendor,
      [wire.region]: REGION,
      [wire.endpoint]: `${HOST}:${new URL(this.origin).port}`,
      [wire.bucket]: BUCKET,
      [wire.directory]: directoryOf(person.id, module),
      [wire.objectName]: randomUUID() + (extension && `.${extension}`),
      [wire.callbackUrl]: this.vendor === 'ali' ? `${this.origin}/${STORED_PATH}` : null,
      [wire.callbackTag]: BUCKET,
      [wire.publicBaseUrl]: this.origin,
    };
  }

  /** Finds a stored file by its name without the folder. */
  find(objectName: string): (StoredObject & { url: string }) | undefined {
    // The slash makes the whole name match: `a.jpg` does not find `uploads/chat/42/ba.jpg`.
    const object = [...this.objects.values()].find(({ key }) => key.endsWith(`/${objectName}`));
    return object && { ...object, url: `${this.origin}/${object.key}` };
  }

  /** Whether the address is that of a stored file of the person. */
  holds(url: string, person: Person): boolean {
    // One more than the origin's length skips the slash. The key `uploads/chat/42/a.jpg` splits
    // into four parts, and the one at index 2 is the person's id.
    const key = url.slice(this.origin.length + 1);
    return this.objects.has(key) && key.split('/')[2] === person.id;
  }

  readonly handle = async (request: IncomingMessage, response: ServerResponse, path: string) => {
    const key = decodeURIComponent(`${STORAGE_PATH}/${path}`);
    if (request.method === 'GET' || request.method === 'HEAD') return this.show(key, request, response);
    const query = new URLSearchParams(request.url!.split('?')[1]);
    // The bucket is the first label of the host name; without a Host header it is empty and the
    // request is refused.
    const [bucket = ''] = (request.headers.host ?? '').split('.');
    const signed = isSigned({ request, bucket, key, query, grantOf: (id) => this.grants.get(id) });
    if (bucket !== BUCKET || !signed) return sendText(response, 403, 'the signature is wrong');
    try {
      // Comes after the signature check, so wrongly signed requests are not counted, and before
      // the body is read, so a refused upload stores nothing.
      this.switches.enter(STORAGE_PATH);
    } catch {
      return sendText(response, 503, 'not now');
    }
    await this.take(key, query, request, response);
  };

  /** The service's end of the callback: answers with the address of the stored file. */
  readonly handleStored = async (request: IncomingMessage, response: ServerResponse) => {
    const told = new URLSearchParams((await readBody(request)).toString());
    const objectName = told.get('filename') ?? '';
    // Rebuilds the key from the form fields: name 42, moduleName chat and filename a.jpg give
    // `uploads/chat/42/a.jpg`.
    const key = directoryOf(told.get('name') ?? '', told.get('moduleName') ?? '') + objectName;
    if (!this.objects.has(key)) return sendText(response, 400, 'there is no such file');
    sendJson(response, 200, { [wire.objectKey]: objectName, [wire.url]: `${this.origin}/${key}` });
  };

  async release(): Promise<void> {
    if (this.folder) await rm(await this.folder, { recursive: true, force: true });
  }

  private async take(
    key: string,
    query: URLSearchParams,
    request: IncomingMessage,
    response: ServerResponse,
  ): Promise<void> {
    const uploadId = query.get('uploadId');
    // Ids are random UUIDs, so the empty string finds nothing: an upload without an id goes on as
    // a whole file, and only an unknown id gets 404.
    const slices = this.slices.get(uploadId ?? '');
    if (uploadId !== null && !slices) return sendText(response, 404, 'no such upload');
    if (request.method === 'POST' && query.has('uploads')) {
      const id = randomUUID();
      this.slices.set(id, new Map());
      return sendText(response, 200, `<R><UploadId>${id}</UploadId></R>`);
    }
    if (request.method === 'DELETE') {
      this.slices.delete(uploadId ?? '');
      response.writeHead(204).end();
      return;
    }
    if (request.method === 'POST' && slices) {
      const asked = [...(await readBody(request)).toString().matchAll(/<ETag>([^<]+)</g)].map(
        ([, tag]) => tag,
      );
      // The map keeps the order of arrival, so the slices are sorted by number: 2, 10, 1 become 1,
      // 2, 10. The uploader must list the same tags in that order.
      const kept = [...slices].sort(([a], [b]) => a - b).map(([, file]) => file);
      if (asked.join() !== kept.join()) return sendText(response, 400, 'other slices than were sent');
      const file = await this.newFile();
      // One at a time, because each slice is appended to the end of the file.
      for (const slice of kept)
        await pipeline(createReadStream(slice), createWriteStream(file, { flags: 'a' }));
      await this.keep(key, file);
      this.slices.delete(uploadId!);
      return this.reply(response, '<R/>');
    }
    const file = await this.newFile();
    await pipeline(request, createWriteStream(file));
    if (slices) {
      slices.set(Number(query.get('partNumber')), file);
      // The tag is the path of the slice's file, which the uploader sends back on completion to be
      // compared with `kept`.
      response.setHeader('etag', file);
      return this.reply(response, '');
    }
    // Must precede the callback, since `handleStored` answers 400 for a key that is not yet in
    // `objects`.
    await this.keep(key, file);
    await this.reply(response, ...(await this.callBack(request, await stat(file))));
  }

  /**
   * By now the work is done, so cutting the connection leaves an upload that succeeded without the
   * uploader knowing.
   */
  private async reply(response: ServerResponse, text: string, status = 200): Promise<void> {
    if (await this.switches.mayReply(STORAGE_PATH)) sendText(response, status, text);
    else response.destroy();
  }

  private async keep(key: string, file: string): Promise<void> {
    this.objects.set(key, { key, file, size: (await stat(file)).size, type: contentTypeOf(key) });
  }

  /** Calls the callback that the uploader requested, and returns its answer. */
  private async callBack(
    { headers }: IncomingMessage,
    { size }: { size: number },
  ): Promise<[string, number]> {
    const read = (name: string): Record<string, string> =>
      JSON.parse(Buffer.from(String(headers[name] ?? 'e30='), 'base64').toString());
    const { callbackUrl, callbackBody = '', callbackBodyType = '' } = read('x-oss-callback');
    if (!callbackUrl) return ['', 200];
    if (!callbackUrl.startsWith(`${this.origin}/`)) return ['unknown service', 203];
    // Size and type come last, so they override the uploader's variables of the same names.
    const values = { ...read('x-oss-callback-var'), size, mimeType: headers['content-type'] };
    // With a size of 1024, `size=${size}` becomes `size=1024`; unknown names become empty. Only
    // the values are encoded, so the template's own `&` and `=` still separate the fields.
    const body = callbackBody.replace(/\$\{([\w:]+)\}/g, (_, name) =>
      encodeURIComponent(String(values[name as keyof typeof values] ?? '')),
    );
    const answer = await fetch(callbackUrl, {
      method: 'POST',
      headers: { 'content-type': callbackBodyType },
      body,
    });
    return answer.ok ? [await answer.text(), 200] : ['the service did not answer well', 203];
  }

  private show(key: string, request: IncomingMessage, response: ServerResponse): void {
    response.setHeader('access-control-allow-origin', '*');
    const object = this.objects.get(key);
    if (object) sendFile(request, response, object);
    else sendText(response, 404, 'no such file');
  }

  private async newFile(): Promise<string> {
    this.folder ??= mkdtemp(join(tmpdir(), 'porchlight-storage-'));
    return join(await this.folder, randomUUID());
  }
}
