import type { Scope } from '#core/scope.ts';
import { NodeHttpClient } from '#host/http_client.ts';

/** The host's HTTP client, released with the scope; it cannot send files. */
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
