import { expect, test } from 'vitest';
import {
  deriveEncryptionKey,
  deriveSignKeyText,
  signGatewayRequest,
  signResolverRequest,
} from './request_signer.ts';

const signing = {
  keyArray: Uint8Array.from({ length: 48 }, (_, at) => at),
  signText: '0123456789abcdef',
  version: 'v1.0',
};

// The sandbox's gateway and resolver server check every signature, so these tests need not.

test('signs each request differently, and sends no user when nobody is signed in', async () => {
  const first = signGatewayRequest(signing, 'room/list', '', 'page=1+2');
  const second = signGatewayRequest(signing, 'room/list', '', 'page=1+2');
  expect(Object.keys(first.headers)).toEqual(['VX-SIGN', 'VX-ECT', 'VX-NS', 'VX-VER', 'Content-Type']);
  expect(atob(first.body)).toBe('page=1+2');
  expect(second.headers['VX-NS']).not.toBe(first.headers['VX-NS']);

  const settings = { ...signing, encryptionText: signing.signText };
  const sign = () => signResolverRequest(settings, 'me', '/v1/resolve', { name: 'a' });
  const [one, other] = await Promise.all([sign(), sign()]);
  expect(one?.iv).not.toEqual(other?.iv);
});

test('refuses keys of the wrong length', () => {
  const short = signing.keyArray.subarray(1);
  expect(() => deriveSignKeyText(short, signing.signText)).toThrow('keyArray must be 48 bytes, got 47');
  expect(() => deriveSignKeyText(signing.keyArray, '灯')).toThrow('signKey must be 16 bytes, got 3');
  expect(() => deriveEncryptionKey(signing.keyArray, '')).toThrow('encKey must be 16 bytes, got 0');
});
