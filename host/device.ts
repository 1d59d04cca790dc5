import { readFileSync } from 'node:fs';
import { networkInterfaces, release, type } from 'node:os';
import type { Device, DeviceFacts, NetworkKind, PackageFacts } from '#platform/platform.ts';
import { name, version } from '../package.json' with { type: 'json' };

export const application: PackageFacts = { name, version, build: buildNumber(version) };

export class NodeDevice implements Device {
  readonly application = application;
  readonly facts: DeviceFacts = {
    brand: readBoardFact('sys_vendor'),
    model: readBoardFact('product_name'),
    systemName: type(),
    systemVersion: release(),
  };
  readonly locale = Intl.DateTimeFormat().resolvedOptions().locale;
}

/** Converts a version to a growing number: 1.2.3 gives 10203. */
function buildNumber(text: string): number {
  return text.split('.').reduce((build, part) => build * 100 + Number.parseInt(part, 10), 0);
}

/** Reads a fact about the machine's hardware. Only Linux offers this; elsewhere the result is null. */
function readBoardFact(fact: string): string | null {
  try {
    return readFileSync(`/sys/class/dmi/id/${fact}`, 'utf8').trim() || null;
  } catch {
    return null;
  }
}

const INTERFACE_KINDS: readonly [RegExp, NetworkKind][] = [
  [/^(wl|wi-?fi)/i, 'wifi'],
  [/^(eth|en[opsx\d]|以太网)/i, 'ethernet'],
  [/^(rmnet|ww|ccmni)/i, 'mobile'],
  [/^(tun|utun|tap|wg|ppp)/i, 'vpn'],
];

/** Guesses the kind of network from the names of the active interfaces. */
export function networkKind(interfaces = networkInterfaces()): NetworkKind {
  const connected = Object.entries(interfaces).filter(([, addresses]) =>
    addresses?.some(({ internal }) => !internal),
  );
  if (connected.length === 0) return 'none';
  const known = INTERFACE_KINDS.find(([pattern]) => connected.some(([one]) => pattern.test(one)));
  return known?.[1] ?? 'unknown';
}
