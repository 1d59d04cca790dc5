import type { HttpRequest } from '#platform/platform.ts';
import type { ServiceMap } from './service_point.ts';

/** One place on the network, whichever services answer there. */
export interface Origin {
  readonly url: string;
  /** What a server reached by its bare address is asked for, and what its certificate must be for. */
  readonly hostHeader: string | null;
}

/** One origin as one service answers there. */
export interface Endpoint {
  readonly serviceName: string;
  readonly origin: Origin;
  readonly baseUrl: string;
  /** Its place among the service's endpoints: the lowest is asked first. */
  readonly rank: number;
}

export const originKey = ({ url, hostHeader }: Origin): string => `${url} ${hostHeader ?? ''}`;

export const sameEndpoint = (one: Endpoint, other: Endpoint): boolean =>
  one.serviceName === other.serviceName &&
  one.baseUrl === other.baseUrl &&
  one.origin.hostHeader === other.origin.hostHeader;

/** What a request to a bare address says and checks so that the right service answers. */
export function hostOf({ hostHeader }: Origin): Pick<HttpRequest, 'headers' | 'certificateName'> {
  return hostHeader === null ? {} : { headers: { Host: hostHeader }, certificateName: hostHeader };
}

/** Every endpoint of every service, the host names of each before its bare addresses. */
export function endpointsOf(services: ServiceMap): Endpoint[] {
  return [...services].flatMap(([serviceName, { domains, addresses, scheme, port, point }]) =>
    [
      ...domains.filter(Boolean).map((host) => ({ host, hostHeader: null })),
      ...addresses.filter(Boolean).map((host) => ({ host, hostHeader: serviceName })),
    ].map(({ host, hostHeader }, rank) => {
      const url = originUrl(scheme, host, port);
      return { serviceName, origin: { url, hostHeader }, baseUrl: withPath(url, point), rank };
    }),
  );
}

/** With one slash between them, however they are written. */
export function withPath(address: string, path: string): string {
  return `${address.replace(/\/+$/, '')}/${path.replace(/^\/+/, '')}`;
}

const DEFAULT_PORTS: Readonly<Record<string, number>> = { https: 443, http: 80 };

function originUrl(scheme: string, host: string, port: number): string {
  const name = host.includes(':') ? `[${host}]` : host;
  return `${scheme}://${name}${DEFAULT_PORTS[scheme] === port ? '' : `:${port}`}`;
}
