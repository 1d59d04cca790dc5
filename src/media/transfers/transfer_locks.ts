/** Locks the transfers of one series, so that only one window works on each. */
export class TransferLocks {
  /** Transfers that this window has locked, by their ids; aborting the signal releases the lock. */
  private readonly held = new Map<string, AbortController>();

  constructor(
    private readonly ownerId: string,
    private readonly holdWindowLock: (name: string, signal: AbortSignal) => Promise<void>,
  ) {}

  has(id: string): boolean {
    return this.held.has(id);
  }

  /** Waits while another window holds the lock. */
  async hold(id: string): Promise<void> {
    const hold = new AbortController();
    this.held.set(id, hold);
    await this.holdWindowLock(`transfer ${this.ownerId} ${id}`, hold.signal);
  }

  letGo(id: string): void {
    this.held.get(id)?.abort();
    this.held.delete(id);
  }

  letGoAllExcept(ids: ReadonlySet<string>): void {
    for (const id of this.held.keys()) if (!ids.has(id)) this.letGo(id);
  }
}
