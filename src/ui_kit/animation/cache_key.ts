import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

/** Returns the name under which a file is stored. It ignores the query, which changes with each sign-in. */
export function cacheKeyForUrl(url: string): string {
  const [file = ''] = url.split('?', 1);
  return bytesToHex(md5(utf8ToBytes(file)));
}
