import { coerceToInt, coerceToText, decodeJsonMap } from '#core/json.ts';
import type { HttpResponse } from '#platform/platform.ts';
import { GatewayError } from './gateway.ts';
import { texts } from './texts.ts';
import { wire } from './wire.ts';

/** Passes the data of a reply to `read`. A refusal throws with the service's code and message. */
export function readReply<T>(reply: HttpResponse, read: (data: unknown) => T): T {
  const map = decodeJsonMap(reply.text());
  const code = coerceToText(map[wire.code]) ?? '';
  const message = coerceToText(map[wire.message]);
  if (reply.status === 401) throw new GatewayError('signedOut', message || texts.signedOut, 401);
  if (reply.status !== 200 && reply.status !== 422) {
    const cause = new Error(`status ${reply.status} ${message ?? ''}`);
    throw new GatewayError('unexpected', texts.unexpected, 0, undefined, { cause });
  }
  const data = map[wire.data] ?? null;
  if (reply.status === 422 || code !== wire.ok) {
    const kind = reply.status === 422 || code ? 'refused' : 'unreadable'; // not from the service
    throw new GatewayError(kind, message || texts.refused, coerceToInt(code) ?? 0, data);
  }
  try {
    return read(data);
  } catch (cause) {
    if (cause instanceof GatewayError) throw cause;
    throw new GatewayError('unreadable', texts.unreadable, 0, undefined, { cause });
  }
}
