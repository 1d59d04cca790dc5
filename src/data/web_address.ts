import type { AppConfig } from './app_config.ts';

type Deployment = Pick<AppConfig, 'development' | 'ownWebHosts'>;

/** Characters of a web address. Chinese text often follows one without a space. */
const inAddress = String.raw`[^\s<>"'()，。！？；：、（）《》“”【】…～\p{Script=Han}]`;

/** Finds a web address in a text, without the punctuation after it. Parentheses belong to it in pairs. */
export const addressInText = new RegExp(
  String.raw`https?:\/\/(?:\(${inAddress}*\)|${inAddress})*(?:\(${inAddress}*\)|(?![.,;:!?\]])${inAddress})`,
  'iu',
);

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
