import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

/** Names the stored copy of an address. What follows its "?" changes with each sign-in, not the file. */
export function cacheKeyForUrl(url: string): string {
  const [file = ''] = url.split('?', 1);
  return bytesToHex(md5(utf8ToBytes(file)));
}
