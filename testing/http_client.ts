import type { Scope } from '#core/scope.ts';
import { NodeHttpClient } from '#host/http_client.ts';

/** The host's own client, for as long as the scope; it sends no files. */
export function openHttpClient(scope: Scope, options?: { certificateAuthority?: string }): NodeHttpClient {
  const files = {
    locate(): never {
      throw new Error('no files here');
    },
  };
  const http = new NodeHttpClient(files, options);
  scope.own(() => void http.release());
  return http;
}
