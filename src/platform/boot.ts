import type { DeviceFacts, PackageFacts, SettingValue } from './platform.ts';

/**
 * Start data that the host writes into the page, so that the first screen needs no request. Read from `<script
 * type="application/json" id="boot">`.
 */
export interface Boot {
  /** Sent with every connection to the host; new for each run of the host. */
  readonly token: string;
  /** The content of the deployment file. */
  readonly config: unknown;
  readonly settings: Readonly<Record<string, SettingValue>>;
  /** The names of the stored secrets, without their values. */
  readonly secretNames: readonly string[];
  readonly application: PackageFacts;
  readonly device: DeviceFacts;
}

export function readBoot(page: Document = document): Boot {
  return JSON.parse(page.getElementById('boot')?.textContent || 'null') as Boot;
}
