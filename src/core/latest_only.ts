/** One of several requests for the same thing. */
export interface Turn {
  /** False once a later turn has begun or all turns were cancelled. */
  readonly current: boolean;
  readonly signal: AbortSignal;
}

/**
 * Lets only the latest of several overlapping requests take effect:
 *
 *     const turn = this.search.begin();
 *     const found = await requests.find(text, turn.signal);
 *     if (turn.current) this.results.value = found;
 */
export class LatestOnly {
  private running: AbortController | undefined;
  private ended = false;

  begin(): Turn {
    this.cancel();
    const mine = new AbortController();
    if (this.ended) mine.abort();
    else this.running = mine;
    return {
      signal: mine.signal,
      get current() {
        return !mine.signal.aborted;
      },
    };
  }

  /** Cancels the current turn without beginning another. */
  cancel(): void {
    this.running?.abort();
    this.running = undefined;
  }

  release(): void {
    this.ended = true;
    this.cancel();
  }
}
