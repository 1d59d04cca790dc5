/*
 * Stores a file in a bucket with a signed PUT request that goes out through sendToStorage. That
 * function asks for a new request on each try, so every try gets credentials, reads the clock and
 * signs again. A callback, when there is one, travels as two base64 headers, which the signature
 * covers like the other x-oss- headers. The body of the accepted answer is read as a JSON map.
 */
import { toBase64 } from '#core/base64.ts';
import { contentTypeOf } from '#core/content_type.ts';
import { decodeJsonMap, type JsonMap } from '#core/json.ts';
import type { StorageSettings } from '#data/app_config.ts';
import type { HttpClient, HttpRequest, StoredFile } from '#platform/platform.ts';
import { hmacSha1 } from './hmac_sha1.ts';
import { sendToStorage, storagePath } from './storage_request.ts';
import type { StorageCredentials } from './upload_ticket.ts';

/** The callback with which the storage notifies the service of a stored file. */
interface StorageCallback {
  readonly url: string;
  readonly variables: Readonly<Record<CallbackVariable, string>>;
}

type CallbackVariable = 'filename' | 'name' | 'system' | 'moduleName' | 'appName';

export interface StorageFile {
  readonly key: string;
  readonly file: StoredFile;
  readonly size: number;
}

export interface SendOptions {
  readonly signal: AbortSignal;
  readonly onSent: NonNullable<HttpRequest['onSent']>;
}

/**
 * Each x: place is filled from the entry of the same name in x-oss-callback-var, so a name added
 * to CallbackVariable also needs a place here to reach the service.
 */
const CALLBACK_BODY =
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the storage fills these places
  'size=${size}&mimeType=${mimeType}&filename=${x:filename}&name=${x:name}&system=${x:system}&moduleName=${x:moduleName}&appName=${x:appName}';

/** Client for one storage bucket whose requests carry an `OSS` signature. */
export class OssClient {
  constructor(
    private readonly http: HttpClient,
    private readonly settings: StorageSettings,
    private readonly place: { readonly bucket: string; readonly endpoint: string },
    /** Returns credentials that are still valid. */
    private readonly credentials: () => Promise<StorageCredentials>,
    private readonly now: () => number,
  ) {}

  /** Stores a file and returns the service's answer to the storage's callback. */
  async putObject(
    { key, file }: StorageFile,
    callback: StorageCallback | null,
    { signal, onSent }: SendOptions,
  ): Promise<JsonMap> {
    const { bucket, endpoint } = this.place;
    // The signature covers the raw key, while the path carries the encoded one: the key "a b/c" is
    // signed as "/bucket/a b/c" but requested as "/a%20b/c".
    const write = async () => ({
      host: `${bucket}.${endpoint}`,
      path: storagePath(key),
      method: 'PUT' as const,
      headers: this.sign(
        `/${bucket}/${key}`,
        {
          'content-type': contentTypeOf(key),
          'x-oss-forbid-overwrite': 'false',
          'x-oss-object-acl': 'default',
          'x-oss-storage-class': 'Standard',
          ...(callback && callbackHeaders(callback)),
        },
        await this.credentials(),
      ),
      body: file,
      onSent,
    });
    return decodeJsonMap((await sendToStorage(this.http, this.settings, write, signal)).text());
  }

  private sign(resource: string, headers: Record<string, string>, credentials: StorageCredentials) {
    const date = new Date(this.now()).toUTCString();
    const signed: Record<string, string> = {
      ...headers,
      'x-oss-date': date,
      'x-oss-security-token': credentials.securityToken,
    };
    // Sorted by name before the values are attached: x-oss-callback has to precede
    // x-oss-callback-var, but with its colon it would sort after it, because a hyphen comes before
    // a colon in ASCII.
    const own = Object.keys(signed)
      .filter((name) => name.startsWith('x-oss-'))
      .sort()
      .map((name) => `${name}:${signed[name]}`);
    // The order of these lines is fixed by the signature scheme. The empty second one is the place
    // of a Content-MD5, which this request does not send.
    const text = ['PUT', '', signed['content-type'], date, ...own, resource].join('\n');
    const signature = toBase64(hmacSha1(credentials.accessKeySecret, text));
    return { ...signed, Authorization: `OSS ${credentials.accessKeyId}:${signature}` };
  }
}

function callbackHeaders({ url, variables }: StorageCallback): Record<string, string> {
  const base64 = (json: object) => toBase64(new TextEncoder().encode(JSON.stringify(json)));
  return {
    'x-oss-callback': base64({
      callbackUrl: url,
      callbackBody: CALLBACK_BODY,
      callbackBodyType: 'application/x-www-form-urlencoded',
    }),
    'x-oss-callback-var': base64(
      Object.fromEntries(Object.entries(variables).map(([name, value]) => [`x:${name}`, value])),
    ),
  };
}
