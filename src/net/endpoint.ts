import type { HttpRequest } from '#platform/platform.ts';
import type { ServiceMap } from './service_point.ts';

/** A server address, shared by all services that answer there. */
export interface Origin {
  readonly url: string;
  /** For a bare IP address: the host name to send in the `Host` header and to check the certificate against. */
  readonly hostHeader: string | null;
}

/** One service at one origin. */
export interface Endpoint {
  readonly serviceName: string;
  readonly origin: Origin;
  readonly baseUrl: string;
  /** The order in which a service's endpoints are tried, lowest first. */
  readonly rank: number;
}

export const originKey = ({ url, hostHeader }: Origin): string => `${url} ${hostHeader ?? ''}`;

export const sameEndpoint = (one: Endpoint, other: Endpoint): boolean =>
  one.serviceName === other.serviceName &&
  one.baseUrl === other.baseUrl &&
  one.origin.hostHeader === other.origin.hostHeader;

/** The header and certificate name that a request to a bare IP address needs. */
export function hostOf({ hostHeader }: Origin): Pick<HttpRequest, 'headers' | 'certificateName'> {
  return hostHeader === null ? {} : { headers: { Host: hostHeader }, certificateName: hostHeader };
}

/** All endpoints of all services. For each service, host names come before bare IP addresses. */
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

/** Joins address and path with exactly one slash. */
export function withPath(address: string, path: string): string {
  return `${address.replace(/\/+$/, '')}/${path.replace(/^\/+/, '')}`;
}

const DEFAULT_PORTS: Readonly<Record<string, number>> = { https: 443, http: 80 };

function originUrl(scheme: string, host: string, port: number): string {
  const name = host.includes(':') ? `[${host}]` : host;
  return `${scheme}://${name}${DEFAULT_PORTS[scheme] === port ? '' : `:${port}`}`;
}
