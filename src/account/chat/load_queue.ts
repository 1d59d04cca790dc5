import type { ChatId } from '#data/ids.ts';

const MAX_QUEUED_LOADS = 2;

/** A target without limit. */
const NO_LIMIT = Number.POSITIVE_INFINITY;

/** Loads a conversation up to a message id. Calls `target` for each page, because the id may have risen. */
type LoadConversation = (peerId: ChatId, target: () => number) => Promise<void>;

/**
 * The queue of conversations to load: two at a time, and each only once at a time. `loadOncePerKey` skips the
 * queue.
 */
export class LoadQueue {
  /** For each peer, the message id to reach. */
  private readonly wantedTargets = new Map<ChatId, number>();
  /**
   * Peers requested since their load last read its target: the current page may not include the newest
   * messages.
   */
  private readonly askedAgain = new Set<ChatId>();
  private readonly inFlightLoads = new Map<ChatId, Promise<void>>();
  private readonly waiting = new Set<ChatId>();
  private runningLoads = 0;

  /** `onIdle` is called whenever a load has ended and no other runs or waits. */
  constructor(
    private readonly load: LoadConversation,
    private readonly onIdle = () => {},
  ) {}

  /** Queues a load up to the target. Failures are ignored: the next load continues. */
  queueLoadForKey(peerId: ChatId, target: number): void {
    this.raiseTarget(peerId, target);
    if (this.inFlightLoads.has(peerId)) return;
    this.waiting.add(peerId);
    this.pumpLoadQueue();
  }

  /** Loads at once, or joins the running load. */
  loadOncePerKey(peerId: ChatId, target = NO_LIMIT): Promise<void> {
    this.raiseTarget(peerId, target);
    const running = this.inFlightLoads.get(peerId);
    if (running) return running;
    this.waiting.delete(peerId);
    const load = this.loadToTarget(peerId);
    this.inFlightLoads.set(peerId, load);
    return load;
  }

  /** Resolves when the running load has ended, also after a failure. */
  async settled(peerId: ChatId): Promise<void> {
    await this.inFlightLoads.get(peerId)?.catch(() => {});
  }

  /** Drops the waiting loads. */
  release(): void {
    this.waiting.clear();
  }

  private pumpLoadQueue(): void {
    for (const peerId of this.waiting) {
      if (this.runningLoads >= MAX_QUEUED_LOADS) return;
      this.runningLoads++;
      this.loadOncePerKey(peerId, 0)
        .catch(() => {})
        .finally(() => {
          this.runningLoads--;
          this.pumpLoadQueue();
        });
    }
  }

  private raiseTarget(peerId: ChatId, target: number): void {
    this.wantedTargets.set(peerId, Math.max(target, this.wantedTarget(peerId)));
    this.askedAgain.add(peerId);
  }

  private wantedTarget(peerId: ChatId): number {
    return this.wantedTargets.get(peerId) ?? 0;
  }

  private async loadToTarget(peerId: ChatId): Promise<void> {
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
      if (this.inFlightLoads.size === 0 && this.waiting.size === 0) this.onIdle();
    }
  }
}
