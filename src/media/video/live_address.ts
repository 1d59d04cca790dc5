/** A live stream is identified by the RTMP address to which its host sends. */
const PREFIX = 'rtmp://';
const SENDING_PORT = ':1935';

export function isLiveAddress(address: string): boolean {
  return address.startsWith(PREFIX);
}

/** The playable address of a live stream: the same path on the same server, over https. */
export function liveStreamUrl(address: string, plainHosts: readonly string[]): string {
  const [place = '', query] = address.slice(PREFIX.length).split('?');
  const url = new URL(`https://${place.replace(SENDING_PORT, '')}.flv`);
  if (query) url.search = query;
  if (plainHosts.includes(url.hostname)) url.protocol = 'http:';
  return url.href;
}
