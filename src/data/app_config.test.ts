/*
 * Takes the sandbox's complete deployment, replaces one value per case, and checks that reading it
 * fails with a message that names the entry by its path. The sandbox starts once for all cases, so
 * each case changes a copy of its deployment.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Sandbox } from '#sandbox/sandbox.ts';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import { readAppConfig } from './app_config.ts';

let sandbox: Sandbox;

beforeAll(async () => {
  sandbox = await startSandbox({ answers: [] });
});
afterAll(() => sandbox.release());

/** The test deployment with one value replaced, at a path of member names. */
function deploymentWith(path: string, value: unknown): unknown {
  const deployment = structuredClone(sandbox.deployment);
  const names = path.split('.');
  const last = names.pop()!;
  // For `services.live.port` the walk goes through `services` and `live`, and `port` is set there.
  // A path of one name has no steps, so the value is set on the deployment itself.
  const place = names.reduce<Record<string, unknown>>(
    (map, name) => map[name] as Record<string, unknown>,
    deployment,
  );
  // An undefined value leaves the key in its map: `services.chat` is still present and fails as a
  // map, not as a missing service.
  place[last] = value;
  return deployment;
}

test.each<[string, unknown, string]>([
  ['appTag', undefined, 'appTag: expected a text, got nothing'],
  ['services.chat', undefined, 'services.chat: expected a map, got nothing'],
  ['services.live.port', '443', 'services.live.port: expected a whole number, got a text'],
  ['services.live.name', 'plain.porchlight.test', 'is another service’s name'],
  ['services.live.protocol', 'ftp', 'services.live.protocol: expected "https" or "http", got "ftp"'],
  ['development', false, '"http" is for development only'],
  ['signing.keyArray', 'AAAA', 'signing.keyArray: expected 48 bytes, got 3'],
  ['signing.keyArray', '?', 'signing.keyArray: expected bytes in Base64'],
  ['envelope.cipherText', 'short', 'envelope.cipherText: expected a text of 16 bytes, got 5'],
  ['resolver.client.product', 7, 'resolver.client.product: expected a text, got a whole number'],
  ['mediaHosts', ['media.example; script-src *'], 'mediaHosts: expected the names of hosts, got "media'],
  ['voiceServer', 'https://voice.example', 'voiceServer: expected the address of a socket'],
  ['envelope.hmacKey', '', 'envelope.hmacKey: expected a text, got an empty one'],
  ['services.plain.name', '', 'services.plain.name: expected a text, got an empty one'],
  ['resolver.servers', [], 'resolver.servers: expected a list, got an empty one'],
  ['resolver.servers', [{}], 'resolver.servers[0].host: expected a text, got nothing'],
])('names the wrong entry: %s', (path, value, message) => {
  expect(readAppConfig(sandbox.deployment).development).toBe(true);
  // A text given to `toThrow` need only occur in the message, so a case may state just part of it.
  expect(() => readAppConfig(deploymentWith(path, value))).toThrow(message);
});
