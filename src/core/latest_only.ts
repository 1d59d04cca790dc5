/** One of several answers to the same question. */
export interface Turn {
  /** False once a later turn has begun, or the questions have ended. */
  readonly current: boolean;
  readonly signal: AbortSignal;
}

/**
 * Of several answers to one question, the latest question wins:
 *
 *     const turn = this.search.begin();
 *     const found = await requests.find(text, turn.signal);
 *     if (turn.current) this.results.value = found;
 */
class LatestOnly {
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

  /** Outdates the running turn without beginning another. */
  cancel(): void {
    this.running?.abort();
    this.running = undefined;
  }

  release(): void {
    this.ended = true;
    this.cancel();
  }
}

export function latestOnly(): LatestOnly {
  return new LatestOnly();
}
