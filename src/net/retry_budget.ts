const REPEATS_PER_ANSWER = 0.2;
const MAX_REPEATS = 8;

/**
 * Limits repeated calls: each answer earns a fraction of one repeat. While the service answers, a lost reply
 * can be repeated; when it does not answer at all, repeats do not add to its load.
 */
export class RetryBudget {
  private left = MAX_REPEATS;

  earn(): void {
    this.left = Math.min(MAX_REPEATS, this.left + REPEATS_PER_ANSWER);
  }

  take(): boolean {
    if (this.left < 1) return false;
    this.left--;
    return true;
  }
}
