import { extensionOf } from '#core/file_name.ts';
import { asTextOrNull, type JsonMap } from '#core/json.ts';
import type { StorageSettings } from '#data/app_config.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import type { FileStorage, HttpClient, StoredFile } from '#platform/platform.ts';
import type { SendOptions, StorageFile } from './oss_client.ts';
import { storeTemporarily } from './stored_copy.ts';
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
  /** The service gave no place or no keys. */
  | 'prepareFail'
  /** The file is to go to a storage that this version does not know. */
  | 'unsupportedVendor'
  /** The file did not arrive. */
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
  /** By which the service knows the file; empty when it did not say. */
  readonly objectKey: string;
  /** Where everyone finds it; empty when it is not for everyone. */
  readonly url: string;
}

/** Of what everyone is to see: without an address it has not arrived. */
export function sharedUrlOf({ url }: UploadResult): string {
  if (!url) throw new UploadError('underlying');
  return url;
}

export interface UploadOptions {
  /** An aborted upload fails with the signal's reason. */
  readonly signal?: AbortSignal;
  /** From 0 to 1, never less than before. */
  readonly onProgress?: (fraction: number) => void;
  /** Of an upload that was begun earlier: the file goes to the same place. */
  readonly ticket?: UploadTicket | null;
  readonly onTicket?: (ticket: UploadTicket) => void;
}

interface UploaderServices {
  readonly gateway: Pick<Gateway, 'request'>;
  readonly http: HttpClient;
  readonly files: Pick<FileStorage, 'write' | 'size' | 'remove'>;
  readonly storage: StorageSettings;
  readonly userId: () => string | null;
  /** The service's time, in milliseconds since 1970. */
  readonly now: () => number;
}

/** As which application the storage names this one to the service. */
const SYSTEM = 'app';

const PREPARED = 0.1;
const SENDING = 0.88;
const LAST_BEFORE_DONE = 0.98;

/** Brings files into the object storage, to the place that the service chooses for each. */
export class Uploader {
  constructor(private readonly services: UploaderServices) {}

  /**
   * Uploads what a person picked, or a stored file:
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
    const stored = await storeTemporarily(files, file);
    try {
      return await this.upload(stored, module, kind, { ...options, signal });
    } finally {
      files.remove(stored.folder, stored.path).catch(() => {}); // it goes with the run at the latest
    }
  }

  private async upload(
    file: StoredFile,
    module: UploadModule,
    kind: UploadKind,
    { signal, onTicket, onProgress, ticket: known }: UploadOptions & { signal: AbortSignal },
  ): Promise<UploadResult> {
    let told = 0;
    const report = (fraction: number) => {
      told = Math.max(told, fraction); // a second try begins at its start
      onProgress?.(told);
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
