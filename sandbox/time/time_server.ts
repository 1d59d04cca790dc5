import { startUdpServer, type UdpServer } from '../udp_server.ts';

const SECONDS_TO_1970 = 2_208_988_800n;

/** An NTP server with the time of this machine. */
export function startTimeServer(): Promise<UdpServer> {
  return startUdpServer((question) => timeReply(question));
}

/** Builds the reply of a server whose clock is ahead by `aheadMs`. Undefined for an invalid question. */
export function timeReply(question: Buffer, aheadMs = 0): Buffer | undefined {
  if (question.length !== 48 || (question[0]! & 7) !== 3) return undefined;
  const reply = Buffer.alloc(48);
  reply[0] = (3 << 3) | 4; // version 3, a server
  reply[1] = 2; // stratum 2
  question.copy(reply, 24, 40, 48);
  const now = stamp(Date.now() + aheadMs);
  reply.writeBigUInt64BE(now, 32);
  reply.writeBigUInt64BE(now, 40);
  return reply;
}

/** An NTP timestamp: seconds since 1900 in the upper half, the fraction in the lower. */
function stamp(ms: number): bigint {
  return ((BigInt(ms) + SECONDS_TO_1970 * 1000n) << 32n) / 1000n;
}
