import type { AppConfig } from './app_config.ts';

type Deployment = Pick<AppConfig, 'development' | 'ownWebHosts'>;

/** Finds a web address in a text. It ends before a space, a quotation mark or closing punctuation. */
export const addressInText = /https?:\/\/[^\s<>"'，。！？；：、（）《》“”【】]+/i;

/** Whether an address may be shown. Plain http is allowed only for the servers of a development deployment. */
export function isWebAddress({ development, ownWebHosts }: Deployment, { protocol, host }: URL): boolean {
  if (protocol === 'https:') return true;
  return protocol === 'http:' && development && ownWebHosts.includes(host);
}

/** Whether a page belongs to the service itself and may receive session values. */
export function isOwnPage(deployment: Deployment, address: URL): boolean {
  return isWebAddress(deployment, address) && deployment.ownWebHosts.includes(address.host);
}

/** The servers of a development deployment that may be reached without encryption, on any port. */
export function testHosts({ development, services }: Pick<AppConfig, 'development' | 'services'>): string[] {
  if (!development) return [];
  const named = Object.values(services)
    .filter(({ protocol }) => protocol === 'http')
    .flatMap(({ domain, ip }) => [...domain, ...ip]);
  const hosts = new Set(['127.0.0.1', 'localhost', ...named]);
  return [...hosts].filter((host) => /^[\w.-]+$/.test(host));
}
