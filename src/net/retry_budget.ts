const EARNED_BY_ANSWER = 0.2;
const MOST = 8;

/**
 * Pays for calls that are sent again: each answer earns a part of one. While the service answers, a
 * lost reply is made good; when it does not answer at all, repeats do not add to its load.
 */
export class RetryBudget {
  private left = MOST;

  earn(): void {
    this.left = Math.min(MOST, this.left + EARNED_BY_ANSWER);
  }

  take(): boolean {
    if (this.left < 1) return false;
    this.left--;
    return true;
  }
}
