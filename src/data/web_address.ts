import type { AppConfig } from './app_config.ts';

type Deployment = Pick<AppConfig, 'development' | 'ownWebHosts'>;

/** Finds an address of the web in a text. It ends before a space or whatever closes the sentence around it. */
export const addressInText = /https?:\/\/[^\s<>"'，。！？；：、（）《》“”【】]+/i;

/** May be shown at all. Plain http is for the servers of a development deployment alone. */
export function isWebAddress({ development, ownWebHosts }: Deployment, { protocol, host }: URL): boolean {
  if (protocol === 'https:') return true;
  return protocol === 'http:' && development && ownWebHosts.includes(host);
}

/** A page of the service itself: it may know who is signed in. */
export function isOwnPage(deployment: Deployment, address: URL): boolean {
  return isWebAddress(deployment, address) && deployment.ownWebHosts.includes(address.host);
}

/** Servers of a development deployment that may be reached without encryption, whatever their port. */
export function testHosts({ development, services }: Pick<AppConfig, 'development' | 'services'>): string[] {
  if (!development) return [];
  const named = Object.values(services)
    .filter(({ protocol }) => protocol === 'http')
    .flatMap(({ domain, ip }) => [...domain, ...ip]);
  const hosts = new Set(['127.0.0.1', 'localhost', ...named]);
  return [...hosts].filter((host) => /^[\w.-]+$/.test(host));
}
