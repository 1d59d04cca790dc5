import { followSession, type Session, type SessionFollower } from '#account/follow_session.ts';
import { TransferManager, type TransferServices } from './transfer_manager.ts';

/** What the signed-in person uploads, by the series that it is for. Uploads go on behind other pages. */
export class Transfers {
  private readonly managers = new Map<string, TransferManager>();
  private readonly follower: SessionFollower;

  constructor(
    session: Session,
    private readonly services: TransferServices,
  ) {
    // Nothing goes on in another person's name; it is taken up when its owner is back.
    this.follower = followSession(session, { onOut: () => this.end() });
  }

  managerOf(seriesId: string): TransferManager {
    const known = this.managers.get(seriesId);
    if (known) return known;
    const manager = new TransferManager(seriesId, this.services);
    this.managers.set(seriesId, manager);
    manager.restoreTasks().catch(() => {}); // what it has left waits for the next time
    return manager;
  }

  release(): void {
    this.follower.release();
    this.end();
  }

  private end(): void {
    for (const manager of this.managers.values()) manager.release();
    this.managers.clear();
  }
}
