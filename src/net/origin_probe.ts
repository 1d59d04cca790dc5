import { delay } from '#core/delay.ts';
import type { HttpClient } from '#platform/platform.ts';
import { hostOf, type Origin, withPath } from './endpoint.ts';

const ALIVE = 'IAMOK';
const ATTEMPT_TIMEOUT_MS = 10_000;
const MAX_PAUSE_S = 30;

/** Probes an origin until it replies, with growing pauses. */
export class OriginProbe {
  private readonly ending = new AbortController();
  private pause = new AbortController();

  constructor(
    private readonly http: HttpClient,
    private readonly origin: Origin,
    private readonly onAlive: () => void,
  ) {
    void this.run();
  }

  /** Ends the current pause, for example after the network changed. */
  wake(): void {
    this.pause.abort();
  }

  release(): void {
    this.ending.abort();
    this.wake();
  }

  private async run(): Promise<void> {
    const ended = this.ending.signal;
    for (let pauseS = 2; ; pauseS = Math.min(pauseS + 1, MAX_PAUSE_S)) {
      this.pause = new AbortController(); // created first, so that a wake during the attempt counts too
      if (await this.isAlive()) break;
      await delay(pauseS * 1000, this.pause.signal).catch(() => {});
      if (ended.aborted) return;
    }
    if (!ended.aborted) this.onAlive();
  }

  private async isAlive(): Promise<boolean> {
    try {
      const answer = await this.http.send({
        url: withPath(this.origin.url, 'auok'),
        method: 'GET',
        ...hostOf(this.origin),
        timeoutMs: ATTEMPT_TIMEOUT_MS,
        signal: this.ending.signal,
      });
      return answer.status === 200 && answer.text() === ALIVE;
    } catch {
      return false;
    }
  }
}
