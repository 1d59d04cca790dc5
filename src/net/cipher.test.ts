/*
 * Compares AES-128-CBC encryption and the digests of the hash library with published examples. It
 * also checks what decryption makes of a wrong vector, wrong lengths and a shortened text. The
 * tests share one key and one vector, both 16 bytes long.
 */
import { hmac } from '@noble/hashes/hmac.js';
import { sha1 } from '@noble/hashes/legacy.js';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, hexToBytes } from '@noble/hashes/utils.js';
import { expect, test } from 'vitest';
import { decryptFromBase64, encryptToBase64 } from './cipher.ts';

const utf8 = new TextEncoder();
const key = hexToBytes('2b7e151628aed2a6abf7158809cf4f3c');
const vector = hexToBytes('000102030405060708090a0b0c0d0e0f');
const toHex = (base64: string) => Buffer.from(base64, 'base64').toString('hex');

test('encrypts the example of NIST SP 800-38A F.2.1, and pads whole blocks with another one', async () => {
  const plain =
    '6bc1bee22e409f96e93d7e117393172aae2d8a571e03ac9c9eb76fac45af8e51' +
    '30c81c46a35ce411e5fbc1191a0a52eff69f2445df4f9b17ad2b417be66c3710';
  const sealed =
    '7649abac8119b246cee98e9b12e9197d5086cb9b507219ee95db113a917678b2' +
    '73bed6b8e3c1743b7116e69e222295163ff1caa1681fac09120eca307586e1a7';
  const text = await encryptToBase64(hexToBytes(plain), key, vector);
  // The published example has no padding, so only the first 128 hex digits can be compared with
  // it.
  expect(toHex(text).slice(0, sealed.length)).toBe(sealed);
  // The 64 bytes of plain text fill four blocks exactly, so the padding takes a fifth: 16 bytes,
  // or 32 hex digits more.
  expect(toHex(text)).toHaveLength(sealed.length + 32);
  expect(bytesToHex(await decryptFromBase64(text, key, vector))).toBe(plain);
});

test.each([
  [
    'FIPS 180-4',
    sha256(utf8.encode('abc')),
    'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad',
  ],
  [
    'RFC 2202',
    hmac(sha1, utf8.encode('Jefe'), utf8.encode('what do ya want for nothing?')),
    'effcdf6ae5eb2fa2d27416d5f184df9c259a7c79',
  ],
])('computes the digest of %s', (_, digest, expected) => {
  expect(bytesToHex(digest)).toBe(expected);
});

test('another vector changes only the first block; wrong lengths and damaged texts are refused', async () => {
  const text = await encryptToBase64(utf8.encode('sixteen letters.and some more'), key, vector);
  // The key serves as a wrong vector here. CBC mixes the vector into the first block alone, so the
  // 16 bytes of "sixteen letters." are garbled while the second block, with the padding, comes out
  // whole.
  const opened = new TextDecoder().decode(await decryptFromBase64(text, key, key));
  expect([opened.startsWith('sixteen'), opened.endsWith('and some more')]).toEqual([false, true]);
  await expect(encryptToBase64(key, key.subarray(1), vector)).rejects.toThrow(
    'key must be 16 bytes for AES-128, got 15',
  );
  await expect(decryptFromBase64(text, key, new Uint8Array(17))).rejects.toThrow(
    'iv must be 16 bytes, got 17',
  );
  // The 29 bytes of text are sealed in 32, which is 44 characters of Base64. Without the last 8,
  // 27 bytes are left, which is no whole number of blocks.
  await expect(decryptFromBase64(text.slice(0, -8), key, vector)).rejects.toThrow();
});
