import { decodeJsonMap, optionalText, requiredText } from '#core/json.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import { connectionWire as wire } from './wire.ts';

/** The address of the realtime server, and the credentials for it. */
export interface RealtimeConnectionInfo {
  readonly address: string;
  /** Sent in a separate header, for a proxy in front of the server. */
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
  gateway: Gateway,
  signal: AbortSignal,
): Promise<RealtimeConnectionInfo> {
  return ask(gateway, { path: wire.path, signal }, readRealtimeConnectionInfo);
}

/** Requests a token for one private channel of the signed-in person. */
export function requestChannelToken(gateway: Gateway, channel: string, signal: AbortSignal): Promise<string> {
  return ask(
    gateway,
    {
      path: wire.channelPath,
      params: { [wire.channel]: channel },
      signal,
    },
    (data) => requiredText(decodeJsonMap(data), wire.token),
  );
}
