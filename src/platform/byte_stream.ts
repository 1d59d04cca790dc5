/** Passes on a server's endless response as it arrives, in the form that media players read. */
export async function readByteStream(
  url: string,
  signal: AbortSignal,
  take: (bytes: Uint8Array<ArrayBuffer>) => void,
): Promise<void> {
  const answer = await fetch(url, { signal, cache: 'no-store', referrerPolicy: 'no-referrer' });
  if (!answer.ok || !answer.body) throw new Error(`${answer.status} in place of a stream`);
  const reader = answer.body.getReader();
  for (;;) {
    const { done, value } = await reader.read();
    if (done) return;
    take(value);
  }
}
