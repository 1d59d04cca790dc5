/*
 * Stores files in one bucket, in a single request or in slices, and signs each request with
 * HMAC-SHA1. An upload in slices is opened with a POST, filled by PUTs sent one after another, and
 * closed by a POST that lists every slice with its ETag. All requests go through one private
 * method, which fetches credentials, signs and hands over to `sendToStorage`. The query and host
 * that are signed must match those that are sent, or the storage rejects the request.
 */
import { sha1 } from '@noble/hashes/legacy.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { contentTypeOf } from '#core/content_type.ts';
import { fillText } from '#core/text_table.ts';
import type { StorageSettings } from '#data/app_config.ts';
import type { HttpClient, HttpRequest, HttpResponse } from '#platform/platform.ts';
import { hmacSha1 } from './hmac_sha1.ts';
import type { SendOptions, StorageFile } from './oss_client.ts';
import { StorageRefusal, sendToStorage, storagePath } from './storage_request.ts';
import type { StorageCredentials } from './upload_ticket.ts';

/** Larger files are uploaded in slices, so that a broken connection costs only one slice. */
const MAX_UNSLICED_BYTES = 4 * 1024 * 1024;
/**
 * A file of 5 MiB becomes slices of 2, 2 and 1 MiB; one of exactly 4 MiB still goes in a single
 * request.
 */
const SLICE_BYTES = 2 * 1024 * 1024;
/**
 * Counted from a start 60 seconds in the past, so a signature stays valid for 840 seconds after
 * signing.
 */
const SIGNATURE_SECONDS = 900;

type Query = Readonly<Record<string, string>>;
type Content = Pick<HttpRequest, 'body' | 'onSent'> & { readonly headers?: Record<string, string> };

/** Client for one storage bucket whose requests carry a `q-sign-algorithm` signature. */
export class CosClient {
  private readonly host: string;

  constructor(
    private readonly http: HttpClient,
    private readonly settings: StorageSettings,
    place: { readonly bucket: string; readonly region: string | null },
    /** Returns credentials that are still valid. */
    private readonly credentials: () => Promise<StorageCredentials>,
    private readonly now: () => number,
  ) {
    const { bucket, region } = place;
    this.host = fillText(settings.cosHost, { bucket, region: region ?? settings.cosRegion });
  }

  async putObject(object: StorageFile, { signal, onSent }: SendOptions): Promise<void> {
    const { key, file, size } = object;
    if (size > MAX_UNSLICED_BYTES) return this.putInSlices(object, { signal, onSent });
    const headers = { 'content-type': contentTypeOf(key) };
    await this.send('PUT', key, {}, { body: file, onSent, headers }, signal);
  }

  private async putInSlices({ key, file, size }: StorageFile, { signal, onSent }: SendOptions) {
    const headers = { 'content-type': contentTypeOf(key) };
    const begun = await this.send('POST', key, { uploads: '' }, { headers }, signal);
    // The ID ties the slices, the completion and the deletion to the same upload, so nothing can
    // continue without it.
    const uploadId = /<UploadId>([^<]+)</.exec(begun.text())?.[1];
    if (!uploadId) throw new StorageRefusal(begun.status);
    try {
      const slices: string[] = [];
      for (let start = 0; start < size; start += SLICE_BYTES) {
        // Each slice ends where the next one starts; `Math.min` shortens the last one to the end
        // of the file.
        const body = { ...file, start, end: Math.min(start + SLICE_BYTES, size) };
        const query = { partNumber: String(slices.length + 1), uploadId };
        // Adds the slices already sent, so that progress covers the whole file and does not
        // restart with each slice.
        const content = { body, onSent: (sent: number) => onSent(start + sent, size) };
        const { headers } = await this.send('PUT', key, query, content, signal);
        slices.push(`<PartNumber>${query.partNumber}</PartNumber><ETag>${headers['etag']}</ETag>`);
      }
      const list = slices.map((slice) => `<Part>${slice}</Part>`).join('');
      const body = `<CompleteMultipartUpload>${list}</CompleteMultipartUpload>`;
      try {
        const done = await this.send('POST', key, { uploadId }, { body }, signal);
        // The storage sends status 200 before it knows the result, so an error can be in the body.
        if (done.text().includes('<Error>')) throw new StorageRefusal(done.status);
      } catch (error) {
        // 404 after a retry: the upload is already complete and only the first answer was lost.
        if (!(error instanceof StorageRefusal && error.status === 404)) throw error;
        const { headers } = await this.send('HEAD', key, {}, {}, signal);
        // A missing length becomes NaN, which equals no size, so the 404 is thrown then too.
        if (Number(headers['content-length']) !== size) throw error;
      }
    } catch (error) {
      // Delete the slices of an upload that is given up.
      this.send('DELETE', key, { uploadId }, {}, AbortSignal.timeout(10_000)).catch(() => {});
      // The deletion is not awaited and has its own time limit, because `signal` may already be
      // aborted. The caller gets the original error either way.
      throw error;
    }
  }

  private send(
    method: 'PUT' | 'POST' | 'DELETE' | 'HEAD',
    key: string,
    query: Query,
    content: Content,
    signal: AbortSignal,
  ): Promise<HttpResponse> {
    const search = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
    // A function rather than a finished request: each call gets current credentials and a new
    // signature time.
    const write = async () => {
      const credentials = await this.credentials();
      return {
        ...content,
        host: this.host,
        path: storagePath(key) + (search.length > 0 ? `?${search.join('&')}` : ''),
        method,
        headers: {
          ...content.headers,
          'x-cos-security-token': credentials.securityToken,
          Authorization: this.sign(method, key, query, credentials),
        },
      };
    };
    return sendToStorage(this.http, this.settings, write, signal);
  }

  private sign(method: string, key: string, query: Query, credentials: StorageCredentials): string {
    // At 1,000,000 ms the start is 1000 - 60 = 940, which makes `time` "940;1840".
    const start = Math.floor(this.now() / 1000) - 60; // allows for a storage clock that is behind
    const time = `${start};${start + SIGNATURE_SECONDS}`;
    // Names are lower-cased before sorting, and `q-url-param-list` below reuses this order. Part 2
    // of upload `abc` gives `partnumber=2&uploadid=abc`.
    const parameters = Object.entries(query)
      .map(([name, value]) => [name.toLowerCase(), encodeURIComponent(value)] as const)
      .sort(([a], [b]) => (a < b ? -1 : 1));
    // Only the host is signed. Another signed header would also have to be named in
    // `q-header-list`.
    const headers = `host=${encodeURIComponent(this.host)}`;
    const request = [
      method.toLowerCase(),
      `/${key}`,
      parameters.map((pair) => pair.join('=')).join('&'),
      headers,
      '',
    ].join('\n');
    // The derived key is used as hex text, not as raw bytes, in the final HMAC.
    const signKey = bytesToHex(hmacSha1(credentials.accessKeySecret, time));
    const digest = bytesToHex(sha1(utf8ToBytes(request)));
    return [
      'q-sign-algorithm=sha1',
      `q-ak=${credentials.accessKeyId}`,
      `q-sign-time=${time}`,
      `q-key-time=${time}`,
      'q-header-list=host',
      `q-url-param-list=${parameters.map(([name]) => name).join(';')}`,
      `q-signature=${bytesToHex(hmacSha1(signKey, `sha1\n${time}\n${digest}\n`))}`,
    ].join('&');
  }
}
