import { cbc } from '@noble/ciphers/aes.js';
import { fromBase64, toBase64 } from '#core/base64.ts';

/** Encrypts with AES-128-CBC and PKCS7 padding; returns standard Base64. */
export function encryptToBase64(plain: Uint8Array, key: Uint8Array, vector: Uint8Array): string {
  return toBase64(cipherOf(key, vector).encrypt(plain));
}

/** Throws when the text is not Base64 or its padding is wrong. */
export function decryptFromBase64(text: string, key: Uint8Array, vector: Uint8Array): Uint8Array {
  return cipherOf(key, vector).decrypt(fromBase64(text));
}

function cipherOf(key: Uint8Array, vector: Uint8Array) {
  if (key.length !== 16) throw new RangeError(`key must be 16 bytes for AES-128, got ${key.length}`);
  if (vector.length !== 16) throw new RangeError(`iv must be 16 bytes, got ${vector.length}`);
  return cbc(key, vector);
}
