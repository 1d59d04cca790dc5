import type { HttpServer } from './http_server.ts';

/** The servers of the running sandbox, for the deployment file to name. */
export interface SandboxServers {
  readonly http: HttpServer;
}

/** The content of a deployment file that points to this sandbox. `readAppConfig` reads it. */
export function writeDeployment({ http }: SandboxServers) {
  const service = (point: string) => ({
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
    ownWebHosts: [`127.0.0.1:${http.port}`],
  };
}
