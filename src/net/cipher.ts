/*
 * Seals and opens bytes with Web Crypto, carrying the sealed form as Base64 text. Both directions
 * check the length of the vector and then of the key before any cipher work. As the exported
 * functions are async, a wrong length reaches the caller as a rejection, not as a synchronous
 * throw.
 */
import { fromBase64, toBase64 } from '#core/base64.ts';

/** Encrypts with AES-128-CBC and PKCS7 padding; returns standard Base64. */
export async function encryptToBase64(
  plain: Uint8Array,
  key: Uint8Array,
  vector: Uint8Array,
): Promise<string> {
  const sealed = await crypto.subtle.encrypt(modeOf(vector), await openKey(key), plain as BufferSource);
  return toBase64(new Uint8Array(sealed));
}

/** Rejects when the text is not Base64 or its padding is wrong. */
export async function decryptFromBase64(
  text: string,
  key: Uint8Array,
  vector: Uint8Array,
): Promise<Uint8Array> {
  const sealed = fromBase64(text) as BufferSource;
  return new Uint8Array(await crypto.subtle.decrypt(modeOf(vector), await openKey(key), sealed));
}

function openKey(key: Uint8Array): Promise<CryptoKey> {
  // Web Crypto would also accept 32 bytes and silently use AES-256, so the length is fixed here.
  if (key.length !== 16) throw new RangeError(`key must be 16 bytes for AES-128, got ${key.length}`);
  return crypto.subtle.importKey('raw', key as BufferSource, 'AES-CBC', false, ['encrypt', 'decrypt']);
}

function modeOf(vector: Uint8Array): AesCbcParams {
  if (vector.length !== 16) throw new RangeError(`iv must be 16 bytes, got ${vector.length}`);
  return { name: 'AES-CBC', iv: vector as BufferSource };
}
