import { decodeJsonMap, optionalText, requiredText } from '#core/json.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import { connectionWire as wire } from './wire.ts';

const LONGEST_WAIT_MS = 10_000;

/** Where the realtime server is, and with what one enters. */
export interface RealtimeConnectionInfo {
  readonly address: string;
  /** Goes into a header of its own, for whatever stands before the server. */
  readonly headerValue: string | null;
  readonly token: string;
}

function readRealtimeConnectionInfo(value: unknown): RealtimeConnectionInfo {
  const map = decodeJsonMap(value);
  return {
    address: requiredText(map, wire.address),
    headerValue: optionalText(map, wire.headerValue),
    token: requiredText(map, wire.token),
  };
}

export function requestRealtimeConnectionInfo(
  gateway: Pick<Gateway, 'request'>,
  signal: AbortSignal,
): Promise<RealtimeConnectionInfo> {
  return ask(gateway, { path: wire.path, timeoutMs: LONGEST_WAIT_MS, signal }, readRealtimeConnectionInfo);
}

/** A token that opens one private channel to the signed-in person. */
export function requestChannelToken(
  gateway: Pick<Gateway, 'request'>,
  channel: string,
  signal: AbortSignal,
): Promise<string> {
  return ask(
    gateway,
    {
      path: wire.channelPath,
      params: { [wire.channel]: channel },
      timeoutMs: LONGEST_WAIT_MS,
      signal,
    },
    (data) => requiredText(decodeJsonMap(data), wire.token),
  );
}
