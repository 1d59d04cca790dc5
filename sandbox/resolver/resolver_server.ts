import { createCipheriv, createDecipheriv } from 'node:crypto';
import { isFresh, overlay, signatureOf, signKey } from '../gateway/signatures.ts';
import type { SigningKeys } from '../gateway/signing_keys.ts';
import { type HttpHandler, readBody, sendJson, sendText } from '../http_server.ts';

/** The addresses of a service, as in a deployment file. */
interface ServicePlace {
  readonly name: string;
  readonly protocol: string;
  readonly domain: readonly string[];
  readonly ip: readonly string[];
  readonly port: number;
  readonly point: string;
}

/** Resolves the addresses of the services. Mounted at `v1`, it answers `resolve` and `resolve/multi`. */
export function resolverHandler(
  { resolver }: SigningKeys,
  services: () => readonly ServicePlace[],
): HttpHandler {
  return async (request, response, path) => {
    const body = (await readBody(request)).toString('utf8');
    const nonce = String(request.headers['x-pelk-ns']);
    const key = signKey(resolver.keyArray, resolver.signText);
    if (
      request.headers['x-pelk-sign'] !== signatureOf([key, nonce, `/v1/${path}`, body]) ||
      !isFresh(nonce)
    ) {
      return sendJson(response, 422, { message: 'wrong signature' });
    }

    const sealing = [overlay(resolver.keyArray, 1, resolver.encryptionText), vectorOf(nonce)] as const;
    const opening = createDecipheriv('aes-128-cbc', ...sealing);
    const { name } = JSON.parse(opening.update(body, 'base64', 'utf8') + opening.final('utf8'));
    const answer = path === 'resolve/multi' ? placesOf(services(), name.split(',')) : probeAnswer(name);
    const closing = createCipheriv('aes-128-cbc', ...sealing);
    sendText(
      response,
      200,
      closing.update(JSON.stringify(answer), 'utf8', 'base64') + closing.final('base64'),
    );
  };
}

function placesOf(services: readonly ServicePlace[], names: readonly string[]) {
  return Object.fromEntries(
    services
      .filter(({ name }) => names.includes(name))
      .map(({ name, domain: [domain, ...backup], protocol, port, ip, point }) => [
        name,
        { domain, backup, sp: [{ protocol: `${protocol}:${port}`, ip, point }] },
      ]),
  );
}

const probeAnswer = (name: string) => ({ sp: name === 'pelk.dns' ? [{ ip: ['0.0.0.0'] }] : [] });

/**
 * The nonce is 12 random bytes, then the time XOR their first four. The vector is the time XOR their last four, then
 * the same 12 bytes.
 */
function vectorOf(nonce: string): Buffer {
  const bytes = Buffer.from(nonce, 'base64');
  const time = bytes.subarray(12).map((byte, at) => byte ^ bytes[at]!);
  return Buffer.concat([time.map((byte, at) => byte ^ bytes[at + 8]!), bytes.subarray(0, 12)]);
}
