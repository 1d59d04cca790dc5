/*
 * Computes the HMAC-SHA1 of a text, with both strings taken as UTF-8.
 */
import { hmac } from '@noble/hashes/hmac.js';
import { sha1 } from '@noble/hashes/legacy.js';

const utf8 = new TextEncoder();

export function hmacSha1(key: string, text: string): Uint8Array {
  return hmac(sha1, utf8.encode(key), utf8.encode(text));
}
