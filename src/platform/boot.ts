import type { PackageFacts, SettingValue } from './platform.ts';

/**
 * What the host writes into the page that it serves, so that the first screen needs no question:
 * read from `<script type="application/json" id="boot">`.
 */
export interface Boot {
  /** Shown at every call to the host; made anew for each run. */
  readonly token: string;
  /** The deployment file's content. */
  readonly config: unknown;
  readonly settings: Readonly<Record<string, SettingValue>>;
  /** Which secrets are held, not what they are. */
  readonly secretNames: readonly string[];
  readonly application: PackageFacts;
}

export function readBoot(page: Document = document): Boot {
  return JSON.parse(page.getElementById('boot')?.textContent || 'null') as Boot;
}
