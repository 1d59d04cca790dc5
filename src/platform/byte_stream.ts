/**
 * Passes on a server's endless response as it arrives, in the form that media players read. What arrives while `take`
 * waits comes in one piece.
 */
export async function readByteStream(
  url: string,
  signal: AbortSignal,
  take: (bytes: Uint8Array<ArrayBuffer>) => Promise<void>,
): Promise<void> {
  const answer = await fetch(url, { signal, cache: 'no-store', referrerPolicy: 'no-referrer' });
  if (!answer.ok || !answer.body) throw new Error(`${answer.status} in place of a stream`);
  const reader = answer.body.getReader();
  for (;;) {
    const { done, value } = await reader.read();
    if (done) return;
    await take(value);
  }
}
