import { Scope } from '#core/scope.ts';
import { StoredTransfers } from './stored_transfers.ts';
import { TransferManager, type TransferServices } from './transfer_manager.ts';

/**
 * The signed-in person's uploads, by series. They continue while other pages are open. Uploads that a restart or
 * a sign-out has stopped are resumed.
 */
export class Transfers {
  private readonly scope = new Scope();
  private readonly managers = new Map<string, TransferManager>();

  constructor(private readonly services: TransferServices) {
    this.takeUp().catch(() => {}); // tried again the next time
  }

  managerOf(seriesId: string): TransferManager {
    const known = this.managers.get(seriesId);
    if (known) return known;
    const manager = this.scope.own(new TransferManager(seriesId, this.services));
    this.managers.set(seriesId, manager);
    manager.restoreTasks().catch(() => {}); // tried again the next time
    return manager;
  }

  release(): void {
    this.scope.release();
  }

  private async takeUp(): Promise<void> {
    const { files, userId } = this.services;
    for await (const { ownerId } of new StoredTransfers(files).madeBy(userId)) {
      if (this.scope.released) return;
      this.managerOf(ownerId);
    }
  }
}
