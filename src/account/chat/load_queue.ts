const MOST_AT_ONCE = 2;

/** What there is, however much. */
const EVERYTHING = Number.POSITIVE_INFINITY;

/**
 * Loads a conversation until it has reached a message id. It asks for the id on every pass, for it may
 * have grown meanwhile.
 */
type LoadConversation = (peerId: string, target: () => number) => Promise<void>;

/**
 * Decides which conversation is loaded when: two at a time, each only once at a time. Whoever cannot
 * wait for a turn asks for the load itself.
 */
export class LoadQueue {
  /** Per peer the message id that was asked for. */
  private readonly wantedTargets = new Map<string, number>();
  /** Asked for since their load last looked at its target: the page under way may not hold what is new. */
  private readonly askedAgain = new Set<string>();
  private readonly inFlightLoads = new Map<string, Promise<void>>();
  private readonly waiting = new Set<string>();
  private runningLoads = 0;

  constructor(private readonly load: LoadConversation) {}

  /** When its turn has come, up to the target. A failure is left to the load itself. */
  queueLoadForKey(peerId: string, target: number): void {
    this.raiseTarget(peerId, target);
    if (this.inFlightLoads.has(peerId)) return;
    this.waiting.add(peerId);
    this.pumpLoadQueue();
  }

  /** At once, or with the load that is under way. */
  loadOncePerKey(peerId: string, target = EVERYTHING): Promise<void> {
    this.raiseTarget(peerId, target);
    const running = this.inFlightLoads.get(peerId);
    if (running) return running;
    this.waiting.delete(peerId);
    const load = this.loadToTarget(peerId);
    this.inFlightLoads.set(peerId, load);
    return load;
  }

  /** Done when the conversation's running load has ended, whatever became of it. */
  async settled(peerId: string): Promise<void> {
    await this.inFlightLoads.get(peerId)?.catch(() => {});
  }

  /** What has not begun is not loaded. */
  release(): void {
    this.waiting.clear();
  }

  private pumpLoadQueue(): void {
    for (const peerId of this.waiting) {
      if (this.runningLoads >= MOST_AT_ONCE) return;
      this.runningLoads++;
      this.loadOncePerKey(peerId, 0)
        .catch(() => {})
        .finally(() => {
          this.runningLoads--;
          this.pumpLoadQueue();
        });
    }
  }

  private raiseTarget(peerId: string, target: number): void {
    this.wantedTargets.set(peerId, Math.max(target, this.wantedTarget(peerId)));
    this.askedAgain.add(peerId);
  }

  private wantedTarget(peerId: string): number {
    return this.wantedTargets.get(peerId) ?? 0;
  }

  private async loadToTarget(peerId: string): Promise<void> {
    const target = () => {
      this.askedAgain.delete(peerId);
      return this.wantedTarget(peerId);
    };
    try {
      do {
        this.askedAgain.delete(peerId);
        await this.load(peerId, target);
      } while (this.askedAgain.has(peerId));
    } finally {
      this.inFlightLoads.delete(peerId);
      this.wantedTargets.delete(peerId);
      this.askedAgain.delete(peerId);
    }
  }
}
