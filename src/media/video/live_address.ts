/** Live streams go by the address at which their hosts send them. */
const PREFIX = 'rtmp://';
const SENDING_PORT = ':1935';

export function isLiveAddress(address: string): boolean {
  return address.startsWith(PREFIX);
}

/** Where a page gets the stream: at the same place of the same server, over https. */
export function liveStreamUrl(address: string, plainHosts: readonly string[]): string {
  const [place = '', query] = address.slice(PREFIX.length).split('?');
  const url = new URL(`https://${place.replace(SENDING_PORT, '')}.flv`);
  if (query) url.search = query;
  if (plainHosts.includes(url.hostname)) url.protocol = 'http:';
  return url.href;
}
