import { encodeQueryComponent } from '#core/query.ts';
import type { ResolverSettings } from '#data/app_config.ts';

/** Describes this application to the resolver servers. */
export function buildClientText(
  { product, version, system, channel }: ResolverSettings['client'],
  deviceId: string,
  clientInfo: string,
): string {
  const identity = [deviceId, clientInfo].filter(Boolean).join('-') || 'unknown';
  return headerText(`pelk-mobile@${product}:${version}@${identity}@${system}:${channel}`);
}

/** Makes a text safe for a header, which holds only ASCII: a device name may contain anything. */
export function headerText(text: string): string {
  return text.replace(/[^\x20-\x7e]+/g, encodeQueryComponent);
}
