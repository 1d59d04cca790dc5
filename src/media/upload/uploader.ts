import { extensionOf } from '#core/file_name.ts';
import { asTextOrNull, type JsonMap } from '#core/json.ts';
import type { StorageSettings } from '#data/app_config.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import type { FileStorage, HttpClient, StoredFile } from '#platform/platform.ts';
import type { SendOptions, StorageFile } from './oss_client.ts';
import { storeTemporarily } from './store_temporarily.ts';
import { texts } from './texts.ts';
import {
  objectKeyOf,
  readStorageCredentials,
  readUploadTicket,
  type StorageCredentials,
  type UploadKind,
  type UploadTicket,
} from './upload_ticket.ts';
import { uploadModules, uploadWire as wire } from './wire.ts';

type UploadModule = keyof typeof uploadModules;

type UploadFailure =
  /** The service gave no upload ticket or no credentials. */
  | 'prepareFail'
  /** The ticket names a storage vendor that this version does not support. */
  | 'unsupportedVendor'
  /** The upload itself failed. */
  | 'underlying';

export class UploadError extends Error {
  override readonly name = 'UploadError';

  constructor(
    readonly kind: UploadFailure,
    options?: ErrorOptions,
  ) {
    super(texts[kind], options);
  }
}

interface UploadResult {
  /** The service's key for the file; empty when the service did not return one. */
  readonly objectKey: string;
  /** The public address; empty for a private file. */
  readonly url: string;
}

/** The address of a public upload. Fails when there is none, because nobody could see the file. */
export function sharedUrlOf({ url }: UploadResult): string {
  if (!url) throw new UploadError('underlying');
  return url;
}

export interface UploadOptions {
  /** An aborted upload fails with the signal's reason. */
  readonly signal?: AbortSignal;
  /** From 0 to 1, never less than before. */
  readonly onProgress?: (fraction: number) => void;
  /** Ticket of an earlier attempt: the file goes to the same place. */
  readonly ticket?: UploadTicket | null;
  readonly onTicket?: (ticket: UploadTicket) => void;
}

interface UploaderServices {
  readonly gateway: Gateway;
  readonly http: HttpClient;
  readonly files: Pick<FileStorage, 'write' | 'size' | 'remove'>;
  readonly storage: StorageSettings;
  readonly userId: () => string | null;
  /** The service's time, in milliseconds since 1970. */
  readonly now: () => number;
}

/** Name of this application in the storage's callback to the service. */
const SYSTEM = 'app';

const PREPARED = 0.1;
const SENDING = 0.88;
const LAST_BEFORE_DONE = 0.98;

/** Uploads files to the object storage, each to the place that the service assigns. */
export class Uploader {
  constructor(private readonly services: UploaderServices) {}

  /**
   * Uploads a picked or a stored file:
   *
   *     const { url } = await uploader.uploadFile(photo, 'userPicture', UploadKind.picture, { signal });
   */
  async uploadFile(
    file: File | StoredFile,
    module: UploadModule,
    kind: UploadKind,
    options: UploadOptions = {},
  ): Promise<UploadResult> {
    const { signal = new AbortController().signal } = options;
    signal.throwIfAborted();
    if (!(file instanceof File)) return this.upload(file, module, kind, { ...options, signal });
    options.onProgress?.(0);
    const { files } = this.services;
    const stored = await storeTemporarily(files, file, signal);
    try {
      return await this.upload(stored, module, kind, { ...options, signal });
    } finally {
      files.remove(stored.folder, stored.path).catch(() => {}); // removed at the end of the run anyway
    }
  }

  private async upload(
    file: StoredFile,
    module: UploadModule,
    kind: UploadKind,
    { signal, onTicket, onProgress, ticket: known }: UploadOptions & { signal: AbortSignal },
  ): Promise<UploadResult> {
    let reported = 0;
    const report = (fraction: number) => {
      reported = Math.max(reported, fraction); // a retry starts again at 0
      onProgress?.(reported);
    };
    report(0);
    const [ticket, credentials] = await this.prepareUpload(file, module, kind, known ?? null, signal);
    onTicket?.(ticket);
    report(PREPARED);
    try {
      const size = await this.services.files.size(file.folder, file.path);
      if (size === null) throw new Error('the file is not there');
      const object = { key: objectKeyOf(ticket), file, size };
      const result = await this.store(object, ticket, module, credentials, {
        signal,
        onSent: (sent, total) =>
          report(Math.min(PREPARED + (SENDING * sent) / Math.max(total, 1), LAST_BEFORE_DONE)),
      });
      report(1);
      return result;
    } catch (cause) {
      signal.throwIfAborted();
      throw cause instanceof UploadError ? cause : new UploadError('underlying', { cause });
    }
  }

  private async prepareUpload(
    { path }: StoredFile,
    module: UploadModule,
    kind: UploadKind,
    known: UploadTicket | null,
    signal: AbortSignal,
  ): Promise<[UploadTicket, () => Promise<StorageCredentials>]> {
    const params = {
      [wire.module]: uploadModules[module],
      [wire.kind]: kind.code,
      [wire.extension]: extensionOf(path),
    };
    const call = { path: wire.ticketPath, params, signal };
    try {
      const [ticket, first] = await Promise.all([
        known ?? ask(this.services.gateway, call, readUploadTicket),
        this.requestCredentials(kind, signal),
      ]);
      let current = first;
      const lasting = async () => {
        if (this.services.now() >= current.expiration) {
          current = await this.requestCredentials(kind, signal);
        }
        return current;
      };
      return [ticket, lasting];
    } catch (cause) {
      signal.throwIfAborted();
      throw new UploadError('prepareFail', { cause });
    }
  }

  private requestCredentials(kind: UploadKind, signal: AbortSignal): Promise<StorageCredentials> {
    const params = { [wire.kind]: kind.code };
    const call = { path: wire.credentialsPath, params, signal };
    return ask(this.services.gateway, call, readStorageCredentials);
  }

  private async store(
    object: StorageFile,
    ticket: UploadTicket,
    module: UploadModule,
    credentials: () => Promise<StorageCredentials>,
    options: SendOptions,
  ): Promise<UploadResult> {
    const { http, storage, now, userId } = this.services;
    if (ticket.vendor === 'ali') {
      const { OssClient } = await import('./oss_client.ts');
      const callback = ticket.callbackUrl && {
        url: ticket.callbackUrl,
        variables: {
          filename: ticket.objectName,
          moduleName: uploadModules[module],
          name: userId() ?? '',
          system: SYSTEM,
          appName: ticket.callbackTag,
        },
      };
      const client = new OssClient(http, storage, ticket, credentials, now);
      return resultOf(await client.putObject(object, callback || null, options));
    }
    if (ticket.vendor === 'tencent') {
      const { CosClient } = await import('./cos_client.ts');
      await new CosClient(http, storage, ticket, credentials, now).putObject(object, options);
      const { objectName, publicBaseUrl } = ticket;
      return { objectKey: objectName, url: publicBaseUrl === null ? '' : `${publicBaseUrl}/${object.key}` };
    }
    throw new UploadError('unsupportedVendor');
  }
}

function resultOf(answer: JsonMap): UploadResult {
  return {
    objectKey: asTextOrNull(answer[wire.objectKey]) ?? '',
    url: asTextOrNull(answer[wire.url]) ?? '',
  };
}
