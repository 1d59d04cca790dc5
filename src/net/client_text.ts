import { encodeQueryComponent } from '#core/query.ts';
import type { ResolverSettings } from '#data/app_config.ts';

/** How the resolver servers know who asks. */
export function buildClientText(
  { product, version, system, channel }: ResolverSettings['client'],
  deviceId: string,
  clientInfo: string,
): string {
  const identity = [deviceId, clientInfo].filter(Boolean).join('-') || 'unknown';
  return headerText(`pelk-mobile@${product}:${version}@${identity}@${system}:${channel}`);
}

/** A header carries ASCII only, and a device's name may be anything. */
export function headerText(text: string): string {
  return text.replace(/[^\x20-\x7e]+/g, encodeQueryComponent);
}
