import { createDecipheriv, createHmac } from 'node:crypto';
import { encodeQueryComponent } from '#core/query.ts';
import { refuse, WRONG_CALL } from './refusal.ts';
import type { SigningKeys } from './signing_keys.ts';

/**
 * Decrypts the parameters of a sealed text. Refuses a text that was changed. The values are not escaped and may
 * contain `&` and `=`: each field's pattern finds its end, and the digest confirms it.
 */
export function openEnvelope<K extends string>(
  sealed: string,
  { hmacKey, cipherText }: SigningKeys['envelope'],
  fields: Readonly<Record<K, RegExp>>,
): Record<K, string> {
  const names = (Object.keys(fields) as K[]).sort();
  const pairs = names.map((name) => `${name}=(${fields[name].source})`).join('&');
  const decipher = createDecipheriv('aes-128-cbc', cipherText, cipherText);
  const text = decipher.update(sealed, 'base64', 'utf8') + decipher.final('utf8');
  const [, ...values] = new RegExp(`^${pairs}&signature=(\\w+)$`, 's').exec(text) ?? [];
  const found = Object.fromEntries(names.map((name, at) => [name, values[at] ?? ''])) as Record<K, string>;
  const encoded = names.map((name) => `${name}=${encodeQueryComponent(found[name])}`).join('&');
  const digest = createHmac('sha1', hmacKey).update(encoded).digest('hex');
  if (values.at(-1) !== digest) throw refuse(WRONG_CALL, '签名不正确');
  return found;
}
