import type { HttpClient } from '#platform/platform.ts';

const TIMEOUT_MS = 60_000;

/** The file behind an address; fails when the server has none. */
export async function downloadFile(http: HttpClient, url: string): Promise<Uint8Array> {
  const { status, body } = await http.send({ url, timeoutMs: TIMEOUT_MS });
  if (status < 200 || status > 299) throw new Error(`a file could not be had: ${status}`);
  return body;
}
