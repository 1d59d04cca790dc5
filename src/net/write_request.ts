/*
 * Turns a gateway call into the method, path, headers and body of an HTTP request. Signed calls go
 * to the signer; the others carry the token in a header, and in the body too unless they are GET
 * calls.
 */
import type { JsonValue } from '#core/json_value.ts';
import { encodeQuery, type QueryValue } from '#core/query.ts';
import type { GatewaySigning } from '#data/app_config.ts';
import type { HttpRequest } from '#platform/platform.ts';
import type { GatewayCall } from './gateway.ts';
import { type SignedRequest, signGatewayRequest } from './request_signer.ts';
import { wire } from './wire.ts';

type Parameters = Readonly<Record<string, JsonValue>>;
type Written = Pick<HttpRequest, 'method' | 'headers' | 'body'> & { readonly path: string };

/** Writes a call in the format of its kind. Never puts the token into the address. */
export function writeRequest(call: GatewayCall, token: string | null, signing: GatewaySigning): Written {
  const { kind, path, params = {}, method = 'POST' } = call;
  // Checked before the method, so a signed GET also goes to the signer.
  if (kind === 'signed') {
    return { method, path, ...buildSignedGatewayRequest(params, path, token, signing) };
  }
  // A null or empty token adds no header.
  const auth: Record<string, string> = token ? { [wire.token]: token } : {};
  if (method === 'GET') {
    const query = formOf(params);
    return { method, path: query ? `${path}?${query}` : path, headers: auth };
  }
  if (kind === 'chat') {
    return {
      method,
      path,
      headers: { ...auth, 'Content-Type': 'application/x-www-form-urlencoded' },
      body: formOf({ ...params, [wire.token]: token }),
    };
  }
  // The token is spread last, so a parameter of the same name cannot replace it. A null token is
  // written as null.
  return {
    method,
    path,
    headers: { ...auth, 'Content-Type': 'application/json' },
    body: JSON.stringify({ ...params, [wire.token]: token }),
  };
}

function buildSignedGatewayRequest(
  params: Parameters,
  path: string,
  token: string | null,
  signing: GatewaySigning,
): SignedRequest {
  return signGatewayRequest(signing, path, token ?? '', formOf(params));
}

/** Writes `key=value&…`. Leaves out missing values; lists and maps become JSON. */
function formOf(params: Parameters): string {
  // A list such as [1, 2] becomes the text "[1,2]". Null needs its own check because its typeof is
  // also 'object'.
  const entries = Object.entries(params).map(([key, value]): [string, QueryValue] => [
    key,
    value !== null && typeof value === 'object' ? JSON.stringify(value) : value,
  ]);
  return encodeQuery(Object.fromEntries(entries));
}
