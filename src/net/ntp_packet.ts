/** Seconds between 1900, where NTP time starts, and 1970. */
const EPOCH_SHIFT_S = 2_208_988_800;
const LENGTH = 48;
const CLIENT = 3;
const SERVER = 4;
const VERSION = 3;
const ORIGINATE = 24;
const RECEIVE = 32;
const TRANSMIT = 40;

/** Converts milliseconds since 1970 to seconds since 1900, with the fraction. */
const ntpTime = (ms: number) => ms / 1000 + EPOCH_SHIFT_S;

/** Creates a client's request with the device's time. */
export function encodeNtpRequest(now: number): Uint8Array {
  const packet = new Uint8Array(LENGTH);
  packet[0] = (VERSION << 3) | CLIENT;
  writeNtpTimestamp(packet, TRANSMIT, ntpTime(now));
  return packet;
}

/** Writes whole seconds and 32 bits of fraction, the last eight of them random, so that no two packets are equal. */
export function writeNtpTimestamp(packet: Uint8Array, position: number, seconds: number): void {
  const view = new DataView(packet.buffer, packet.byteOffset);
  view.setUint32(position, Math.floor(seconds));
  view.setUint32(position + 4, (seconds % 1) * 2 ** 32);
  packet.set(crypto.getRandomValues(new Uint8Array(1)), position + 7);
}

/** Reads a time in seconds. The 32 bits for the seconds overflow in 2036, so small numbers mean times after that. */
export function readNtpTimestamp(packet: Uint8Array, position: number): number {
  const view = new DataView(packet.buffer, packet.byteOffset);
  const seconds = view.getUint32(position);
  const era = seconds < 2 ** 31 ? 2 ** 32 : 0;
  return era + seconds + view.getUint32(position + 4) / 2 ** 32;
}

/** Whether a reply answers exactly this request and comes from a server with a synchronized clock. */
export function isNtpReplyTo(request: Uint8Array, reply: Uint8Array): boolean {
  if (reply.length < LENGTH) return false;
  const [flags = 0, stratum = 0] = reply;
  const unsynchronised = flags >> 6 === 3;
  const echoed = request.subarray(TRANSMIT).every((byte, at) => reply[ORIGINATE + at] === byte);
  return echoed && (flags & 7) === SERVER && !unsynchronised && stratum >= 1 && stratum <= 15;
}

/** How many milliseconds the server's clock is ahead of the device's. Assumes that both ways took equally long. */
export function computeNtpClockOffset(reply: Uint8Array, receivedAt: number): number {
  const sent = readNtpTimestamp(reply, ORIGINATE);
  const arrived = readNtpTimestamp(reply, RECEIVE);
  const answered = readNtpTimestamp(reply, TRANSMIT);
  return Math.trunc(((arrived - sent + (answered - ntpTime(receivedAt))) / 2) * 1000);
}
