import { TransferManager, type TransferServices } from './transfer_manager.ts';

/** What the signed-in person uploads, by the series that it is for. Uploads go on behind other pages. */
export class Transfers {
  private readonly managers = new Map<string, TransferManager>();

  constructor(private readonly services: TransferServices) {}

  managerOf(seriesId: string): TransferManager {
    const known = this.managers.get(seriesId);
    if (known) return known;
    const manager = new TransferManager(seriesId, this.services);
    this.managers.set(seriesId, manager);
    manager.restoreTasks().catch(() => {}); // what it has left waits for the next time
    return manager;
  }

  release(): void {
    for (const manager of this.managers.values()) manager.release();
  }
}
