import { Scope } from '#core/scope.ts';
import { StoredTransfers } from './stored_transfers.ts';
import { TransferManager, type TransferServices } from './transfer_manager.ts';

/**
 * What the signed-in person uploads, by the series that it is for. Uploads go on behind other pages, and
 * after the application was closed or somebody else was signed in.
 */
export class Transfers {
  private readonly scope = new Scope();
  private readonly managers = new Map<string, TransferManager>();

  constructor(private readonly services: TransferServices) {
    this.takeUp().catch(() => {}); // what is left waits for the next time
  }

  managerOf(seriesId: string): TransferManager {
    const known = this.managers.get(seriesId);
    if (known) return known;
    const manager = this.scope.own(new TransferManager(seriesId, this.services));
    this.managers.set(seriesId, manager);
    manager.restoreTasks().catch(() => {}); // what it has left waits for the next time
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
