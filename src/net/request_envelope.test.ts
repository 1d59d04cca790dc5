import { createDecipheriv, createHmac } from 'node:crypto';
import { expect, test } from 'vitest';
import { buildSignedRequestEnvelope } from './request_envelope.ts';

const keys = { hmacKey: 'twenty-two characters.', cipherText: 'sixteen letters.' };

function open(envelope: string): string {
  const cipher = createDecipheriv('aes-128-cbc', keys.cipherText, keys.cipherText);
  return cipher.update(envelope, 'base64', 'utf8') + cipher.final('utf8');
}

test.each([
  ['sorted by key, null as a word', { b: 'x y', a: null }, 'a=null&b=x y', 'a=&b=x+y'],
  ['nothing', {}, '', ''],
])('encrypts the plain pairs and signs the encoded ones: %s', async (_, parameters, plain, encoded) => {
  const digest = createHmac('sha1', keys.hmacKey).update(encoded).digest('hex');
  expect(open(await buildSignedRequestEnvelope(parameters, keys))).toBe(`${plain}&signature=${digest}`);
});
