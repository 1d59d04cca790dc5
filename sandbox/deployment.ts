/*
 * Gathers the ports, keys and settings of servers that already run into one plain configuration
 * object for the application. The four services, the resolver entry, the agreements and the web
 * host all share the one HTTP port, where `point` is the first segment of a service's path. DNS
 * and time have UDP ports of their own. Nothing is started here, so every server must have its
 * port before the call.
 */
import type { PrivateCalls } from './calls/private_calls.ts';
import type { SigningKeys } from './gateway/signing_keys.ts';
import type { HttpServer } from './http_server.ts';
import type { LogService } from './log_service/log_service.ts';
import type { ObjectStorage } from './storage/object_storage.ts';
import type { UdpServer } from './udp_server.ts';

/**
 * Names ending in `.test` are reserved for testing and don't exist in public DNS, so the resolver
 * entry below carries `connectAddress` beside this name.
 */
export const RESOLVER_HOST = 'resolver.porchlight.test';

/** The running servers of the sandbox, whose addresses go into the deployment file. */
interface SandboxServers {
  readonly http: HttpServer;
  readonly keys: SigningKeys;
  readonly dns: UdpServer;
  readonly time: UdpServer;
  readonly logs: LogService;
  readonly storage: ObjectStorage;
  readonly calls: PrivateCalls;
}

/** Builds the content of a deployment file that points to this sandbox. `readAppConfig` reads it. */
export function writeDeployment({ http, keys, dns, time, logs, storage, calls }: SandboxServers) {
  // For `chat` this gives the name `chat.porchlight.test` and the point `chat`; the other fields
  // are equal for all services.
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
      servers: [{ host: RESOLVER_HOST, connectAddress: '127.0.0.1', scheme: 'http', port: http.port }],
      dnsServers: [`127.0.0.1:${dns.port}`],
      client: { product: 'sandbox', version: '1.0.0', system: 'android', channel: 'loopback' },
    },
    timeServers: [`127.0.0.1:${time.port}`],
    logService: logs.settings(http.origin),
    storage: storage.settings(),
    voiceServer: calls.address,
    ownWebHosts: [`127.0.0.1:${http.port}`],
    agreements: { terms: `${http.origin}/web/terms`, privacy: `${http.origin}/web/privacy` },
  };
}
