import { startUdpServer, type UdpServer } from '../udp_server.ts';

/** Answers DNS questions for the IPv4 addresses of the given hosts. */
export function startDnsServer(hosts: Readonly<Record<string, string>>): Promise<UdpServer> {
  return startUdpServer((question) => dnsReply(question, hosts[hostOf(question)] ?? null));
}

/** Builds the reply with the host's address. Null means that there is no such host. */
export function dnsReply(question: Buffer, address: string | null): Buffer {
  const reply = Buffer.from(question);
  reply[2] = 0x81; // a reply, recursion was desired
  reply[3] = address ? 0x80 : 0x83; // recursion is available; no such name
  if (!address) return reply;
  reply.writeUInt16BE(1, 6);
  const record = [0xc0, 12, 0, 1, 0, 1, 0, 0, 0, 60, 0, 4, ...address.split('.').map(Number)];
  return Buffer.concat([reply, Buffer.from(record)]);
}

function hostOf(question: Buffer): string {
  const labels: string[] = [];
  for (let at = 12; question[at]; at += question[at]! + 1) {
    labels.push(question.toString('latin1', at + 1, at + 1 + question[at]!));
  }
  return labels.join('.');
}
