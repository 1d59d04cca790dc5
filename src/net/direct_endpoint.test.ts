/*
 * Sends a real HTTPS request to a service known only by its IP address, and checks which server
 * certificates are accepted. `ask` starts a server on the loopback address, installs a service map
 * that points to it, and sends one call through `GatewayExchange`. The tests vary the name in the
 * certificate and the authority that issued it. What `ask` opens belongs to a scope that is
 * released after each test.
 */
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { NetworkKind } from '#platform/platform.ts';
import { makeCertificateAuthority } from '#testing/certificates.ts';
import { openHttpClient } from '#testing/http_client.ts';
import { GatewayExchange } from './gateway_exchange.ts';
import { OriginManager } from './origin_manager.ts';
import { RetryBudget } from './retry_budget.ts';

const SERVICE = 'api.porchlight.test';
const authority = makeCertificateAuthority();

let scope: Scope;

beforeEach(() => {
  scope = new Scope();
});
afterEach(() => scope.release());

/** Requests the service at a bare IP address, from a server whose certificate has this name and authority. */
async function ask(serverName: string, { by = authority, timeoutMs = 5000 } = {}): Promise<string> {
  // The reply repeats the Host header and the path, so a test can tell which name the request
  // carried.
  const server = createServer(by.issue(serverName), ({ url, headers }, response) => {
    response.end(`${headers.host}${url}`);
  });
  // Port 0 lets the system choose a free port, which can be read only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  scope.own(() => server.close());
  // The client gets `authority` whichever one issued the server's certificate; passing another as
  // `by` makes the two differ.
  const http = openHttpClient(scope, { certificateAuthority: authority.certificate });
  const origins = scope.own(new OriginManager(http, () => {}));
  const { port } = server.address() as AddressInfo;
  // Without domains, the loopback address is the only place to send the call. The `v1` given here
  // comes back as the first part of the path.
  const point = { domains: [], addresses: ['127.0.0.1'], scheme: 'https', port, point: 'v1', direct: true };
  origins.installServiceMap(new Map([[SERVICE, point]]));
  const signing = { keyArray: new Uint8Array(48), signText: '0123456789abcdef', version: 'v1.0' };
  const connectivity = { network: new ValueHolder<NetworkKind>('wifi') };
  const needs = { http, origins, connectivity, signing, budget: new RetryBudget(), clientInfo: '' };
  const call = { kind: 'plain', path: 'greet', timeoutMs } as const;
  return (await new GatewayExchange(needs, call, SERVICE, null).reply()).text();
}

test('requests a service by name at a bare IP address, and checks the certificate for that name', async () => {
  // The expected host is the bare service name, with neither the IP address nor the port that the
  // server listens on.
  expect(await ask(SERVICE)).toBe(`${SERVICE}/v1/greet`);
});

// Each case breaks one condition: the first has the right authority but another name, the second
// the right name but a newly made authority.
test.each([
  ['another name', 'other.porchlight.test', authority],
  ['an authority that nobody trusts', SERVICE, makeCertificateAuthority()],
])('refuses a certificate of %s before sending anything', async (_, name, by) => {
  await expect(ask(name, { by, timeoutMs: 500 })).rejects.toMatchObject({ kind: 'unreachable' });
});
