import { createHash } from 'node:crypto';
import type { CallCheck } from './gateway.ts';
import { refuse, WRONG_CALL } from './refusal.ts';
import type { SigningKeys } from './signing_keys.ts';

const MAX_CLOCK_ERROR_S = 600;

/** Refuses signed calls with a wrong signature. */
export function signatureCheck({ signing }: SigningKeys): CallCheck {
  return ({ kind, path, headers, body }) => {
    if (kind !== 'signed') return;
    const nonce = String(headers['vx-ns']);
    const parts = [headers['vx-auth'] ?? '', headers['vx-ect'], nonce, headers['vx-ver'], path, body];
    const expected = signatureOf([signKey(signing.keyArray, signing.signText), ...parts]);
    if (headers['vx-sign'] !== expected || headers['vx-ver'] !== signing.version || !isFresh(nonce)) {
      throw refuse(WRONG_CALL, '签名不正确');
    }
  };
}

/** The SHA-256 of all parts joined to one text, cut to its first 24 bytes, in base64. */
export function signatureOf(parts: readonly unknown[]): string {
  return createHash('sha256').update(parts.join('')).digest().toString('base64', 0, 24);
}

/** The signing key: the first two thirds of the key array and the text, combined by XOR. */
export function signKey(keyArray: string, text: string): string {
  return overlay(keyArray, 0, text).toString('hex');
}

/** Combines two neighbouring thirds of the key array, starting with the given one, and a text by XOR. */
export function overlay(keyArray: string, third: number, text: string): Buffer {
  const key = Buffer.from(keyArray, 'base64').subarray(third * 16);
  return Buffer.from(Buffer.from(text).map((byte, at) => byte ^ key[at]! ^ key[at + 16]!));
}

/** Whether the nonce's time is recent. Its last four bytes are the time, combined with the first four by XOR. */
export function isFresh(nonce: string): boolean {
  const bytes = Buffer.from(nonce, 'base64');
  if (bytes.length !== 16) return false;
  const seconds = (bytes.readUInt32BE(12) ^ bytes.readUInt32BE(0)) >>> 0;
  return Math.abs(seconds - Date.now() / 1000) < MAX_CLOCK_ERROR_S;
}
