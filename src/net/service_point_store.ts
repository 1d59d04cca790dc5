/*
 * Saves the service map as encrypted JSON in one settings entry and restores it later. Loading
 * tries the current entry, then the older one, and ends with an empty map when neither can be
 * read.
 */
import { decodeJsonMap } from '#core/json.ts';
import type { ResolverSettings } from '#data/app_config.ts';
import type { SettingsStorage } from '#platform/platform.ts';
import { decryptFromBase64, encryptToBase64 } from './cipher.ts';
import { readServicePointFromConfig, type ServiceMap, writeServicePoint } from './service_point.ts';

const ENTRY = 'services';
const OLDER_ENTRY = 'pelk_services';

/**
 * Keeps the last resolved service points between runs. Hides its errors, because the points are resolved again
 * anyway.
 */
export class ServicePointStore {
  constructor(
    private readonly storage: Pick<SettingsStorage, 'load' | 'write'>,
    private readonly keys: Pick<ResolverSettings, 'storeKey' | 'storeVector'>,
  ) {}

  async storeServicePoints(services: ServiceMap): Promise<void> {
    // JSON has no form for a Map, so the pairs become an object keyed by service name.
    const points = [...services].map(([name, point]) => [name, writeServicePoint(point)]);
    const json = new TextEncoder().encode(JSON.stringify(Object.fromEntries(points)));
    const text = await encryptToBase64(json, this.keys.storeKey, this.keys.storeVector);
    await this.storage.write(ENTRY, text).catch(() => {});
  }

  async loadStoredServicePoints(): Promise<ServiceMap> {
    const entries = await this.storage.load().catch(() => new Map());
    const present = entries.get(ENTRY);
    const older = entries.get(OLDER_ENTRY);
    const services = await this.open(present);
    // An empty map counts as a result too; only null leads on to the older entry.
    if (services) return services;
    const olderServices = await this.open(older);
    // Both entries use the same key and vector, so the older text is copied without encrypting it
    // again. A current entry that is present but unreadable is not overwritten here.
    if (olderServices && !present) await this.storage.write(ENTRY, older).catch(() => {});
    return olderServices ?? new Map();
  }

  private async open(text: unknown): Promise<ServiceMap | null> {
    if (typeof text !== 'string' || !text) return null;
    try {
      const bytes = await decryptFromBase64(text, this.keys.storeKey, this.keys.storeVector);
      const points = Object.entries(decodeJsonMap(JSON.parse(new TextDecoder().decode(bytes))));
      return new Map(points.map(([name, point]) => [name, readServicePointFromConfig(point)]));
    } catch {
      // Failed decryption, broken JSON and a single unfit point all end here, so a copy is
      // restored whole or not at all.
      return null;
    }
  }
}
