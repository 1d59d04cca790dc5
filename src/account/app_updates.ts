import { decodeJsonMap, optionalText } from '#core/json.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import type { Device } from '#platform/platform.ts';
import { updateWire as wire } from './wire.ts';

/** The latest version of the application. */
export interface AppUpdateInfo {
  /** The latest version is newer than this one. */
  readonly newer: boolean;
  readonly version: string;
  readonly notes: string;
  /** The download page. */
  readonly url: string;
  /** This version no longer works with the service. */
  readonly forced: boolean;
}

export function readAppUpdateInfo(value: unknown): AppUpdateInfo {
  const map = decodeJsonMap(value);
  return {
    newer: map[wire.newer] === true,
    version: optionalText(map, wire.version) ?? '',
    notes: optionalText(map, wire.notes) ?? '',
    url: optionalText(map, wire.url) ?? '',
    forced: map[wire.forced] === true,
  };
}

/** Checks for newer versions of the application. */
export class AppUpdates {
  private readonly latestHolder = new ValueHolder<AppUpdateInfo | null>(null);

  /** The last answer; null before the first check. */
  readonly latest: ReadonlySignal<AppUpdateInfo | null> = this.latestHolder;

  constructor(
    private readonly gateway: Gateway,
    private readonly device: Pick<Device, 'application'>,
  ) {}

  async check(): Promise<AppUpdateInfo> {
    const { version } = this.device.application;
    const params = { [wire.installed]: version, [wire.installedNumber]: versionNumber(version) };
    const info = await ask(this.gateway, { path: wire.path, params }, readAppUpdateInfo);
    this.latestHolder.value = info;
    return info;
  }
}

/** Turns a version into a number with four digits for each part: 1.12.3 is 1 0012 0003. */
export function versionNumber(version: string): number {
  const digits = version
    .split('.')
    .map((part) => part.padStart(4, '0'))
    .join('');
  if (/^\d+$/.test(digits) && Number.isSafeInteger(Number(digits))) return Number(digits);
  throw new RangeError(`"${version}" is no version number`);
}
