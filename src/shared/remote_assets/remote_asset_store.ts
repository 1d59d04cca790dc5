import type { Events } from '#core/emitter.ts';
import { decodeJsonMap, requiredText } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import type { FileStorage, HttpClient } from '#platform/platform.ts';
import { cacheKeyForUrl } from '#ui_kit/animation/cache_key.ts';
import { downloadFile } from '../catalogue/file_download.ts';
import type { AnimationVideo, MaterialStore } from '../catalogue/material_store.ts';
import { assetRequests as wire } from './wire.ts';

const FOLDER = 'Assets';

/** The application's own pictures, videos and sounds that the service hosts, by file name below one base address. */
export class RemoteAssetStore {
  private readonly scope = new Scope();
  private base: Promise<string> | undefined;

  constructor(
    private readonly gateway: Gateway,
    restored: Events,
    private readonly services: {
      readonly files: FileStorage;
      readonly http: HttpClient;
      readonly materials: Pick<MaterialStore, 'resolveAnimationFile'>;
    },
  ) {
    this.fetchBaseUrl();
    this.scope.own(
      restored.listen(() => {
        this.fetchBaseUrl(this.base);
      }),
    );
  }

  /**
   * The base address of all files. Requested once, and again when the connection returns or after a failure.
   */
  baseUrl(): Promise<string> {
    return this.base ?? this.fetchBaseUrl();
  }

  async loadVideoByAddress(name: string): Promise<AnimationVideo | null> {
    const address = (await this.baseUrl()) + name;
    return this.services.materials.resolveAnimationFile({ address, fileKind: 'vap' });
  }

  /** Downloads a file and returns its local address. */
  async downloadFileByAddress(name: string): Promise<string> {
    const { files, http } = this.services;
    const address = (await this.baseUrl()) + name;
    const [, ending = ''] = /(\.\w+)(?:\?.*)?$/.exec(address) ?? [];
    const path = `${FOLDER}/${cacheKeyForUrl(address)}${ending}`;
    if (!(await files.size('cache', path)))
      await files.write('cache', path, await downloadFile(http, address));
    return files.url('cache', path);
  }

  release(): void {
    this.scope.release();
  }

  /** Requests the base address. On a failure the known one stays, if there is one. */
  private fetchBaseUrl(known?: Promise<string>): Promise<string> {
    const call = { path: wire.basePath, signal: this.scope.signal };
    const asked = ask(this.gateway, call, (data) => requiredText(decodeJsonMap(data), wire.baseUrl));
    const base = known ? asked.catch(() => known) : asked;
    this.base = base;
    base.catch(() => {
      if (this.base === base) this.base = undefined;
    });
    return base;
  }
}
