import type { HttpClient } from '#platform/platform.ts';

const TIMEOUT_MS = 60_000;

/** Downloads a file. Fails when the server does not have it. */
export async function downloadFile(http: HttpClient, url: string): Promise<Uint8Array> {
  const { status, body } = await http.send({ url, timeoutMs: TIMEOUT_MS });
  if (status < 200 || status > 299) throw new Error(`the download failed with status ${status}`);
  return body;
}
