import type { SigningKeys } from './gateway/signing_keys.ts';
import type { HttpServer } from './http_server.ts';

/** The servers of the running sandbox, for the deployment file to name. */
export interface SandboxServers {
  readonly http: HttpServer;
  readonly keys: SigningKeys;
}

/** The content of a deployment file that points to this sandbox. `readAppConfig` reads it. */
export function writeDeployment({ http, keys }: SandboxServers) {
  const service = (point: string) => ({
    name: `${point}.porchlight.test`,
    protocol: 'http',
    domain: ['127.0.0.1'],
    ip: [],
    port: http.port,
    point,
    direct: false,
  });
  return {
    appTag: 'sandbox',
    development: true,
    services: {
      plain: service('plain'),
      live: service('live'),
      signed: service('signed'),
      chat: service('chat'),
    },
    signing: keys.signing,
    envelope: keys.envelope,
    resolver: {
      ...keys.resolver,
      servers: [],
      dnsServers: [],
      client: { product: 'sandbox', version: '1.0.0', system: 'android', channel: 'loopback' },
    },
    timeServers: [],
    ownWebHosts: [`127.0.0.1:${http.port}`],
  };
}
