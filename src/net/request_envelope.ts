import { hmac } from '@noble/hashes/hmac.js';
import { sha1 } from '@noble/hashes/legacy.js';
import { bytesToHex } from '@noble/hashes/utils.js';
import { encodeQueryComponent, type QueryValue } from '#core/query.ts';
import type { EnvelopeKeys } from '#data/app_config.ts';
import { encryptToBase64 } from './cipher.ts';

const DIGEST_JOINER = '&signature=';

/**
 * Packs parameters into one encrypted text: the plain pairs, sorted by key, and a digest of the encoded pairs.
 * The service expects the cipher text as both key and vector.
 */
export async function buildSignedRequestEnvelope(
  parameters: Readonly<Record<string, QueryValue>>,
  keys: EnvelopeKeys,
): Promise<string> {
  const utf8 = new TextEncoder();
  const names = Object.keys(parameters).sort(); // sorted by UTF-16 code units
  const plain = names.map((name) => `${name}=${parameters[name] ?? null}`).join('&');
  const encoded = names
    .map((name) => `${encodeQueryComponent(name)}=${encodeQueryComponent(String(parameters[name] ?? ''))}`)
    .join('&');
  const digest = bytesToHex(hmac(sha1, utf8.encode(keys.hmacKey), utf8.encode(encoded)));
  const key = utf8.encode(keys.cipherText);
  return encryptToBase64(utf8.encode(plain + DIGEST_JOINER + digest), key, key);
}
