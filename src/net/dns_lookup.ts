import { Scope } from '#core/scope.ts';
import type { Datagrams } from '#platform/platform.ts';
import { isReplyTo, readDnsAddresses, writeDnsQuery } from './dns_message.ts';
import { splitHostPort } from './host_address.ts';

const LOOKUP_TIMEOUT_MS = 5000;

/**
 * Looks a host up at all of the given DNS servers and returns the IPv4 address that most of them give, or null
 * when none knows one. Counts one reply per server, and only from its own address and port.
 */
export async function lookupHostAddress(
  datagrams: Pick<Datagrams, 'open'>,
  servers: readonly string[],
  host: string,
  signal?: AbortSignal,
): Promise<string | null> {
  const scope = new Scope();
  const votes = new Map<string, number>();
  try {
    const query = writeDnsQuery(host);
    const socket = scope.own(await datagrams.open());
    await new Promise<void>((resolve) => {
      const silent = new Map(servers.map((server) => [server, splitHostPort(server, 53)]));
      scope.after(LOOKUP_TIMEOUT_MS, resolve);
      if (signal?.aborted) resolve();
      signal?.addEventListener('abort', () => resolve(), { once: true });
      scope.own(
        socket.received.listen(({ bytes, address, port }) => {
          const sender = [...silent].find(([, one]) => one.host === address && one.port === port);
          if (!sender || !isReplyTo(query, bytes)) return;
          silent.delete(sender[0]);
          for (const found of readDnsAddresses(bytes)) votes.set(found, (votes.get(found) ?? 0) + 1);
          if (silent.size === 0) resolve();
        }),
      );
      for (const { host, port } of silent.values()) {
        socket.send({ bytes: query, address: host, port }).catch(() => {}); // counts as no reply
      }
    });
  } catch {
    return null;
  } finally {
    scope.release();
  }
  const [first] = [...votes].sort(([, one], [, other]) => other - one);
  return first?.[0] ?? null;
}
