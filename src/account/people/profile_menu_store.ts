import type { Events } from '#core/emitter.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { type ProfileMenuConfig, readProfileMenuConfig } from '#data/people/profile_menu.ts';
import type { Gateway } from '#net/gateway.ts';
import type { Session } from '../session/follow_session.ts';
import { SessionRecord } from '../session/session_record.ts';
import { accountRequests as wire } from '../wire.ts';

/** The menu below the signed-in person's own profile. */
export class ProfileMenuStore {
  private readonly record: SessionRecord<ProfileMenuConfig>;

  readonly menu: ReadonlySignal<ProfileMenuConfig | null>;

  constructor(session: Session, gateway: Pick<Gateway, 'request'>, restored?: Events) {
    const options = { path: wire.menuPath, read: readProfileMenuConfig, restored };
    this.record = new SessionRecord(session, gateway, options);
    this.menu = this.record.value;
  }

  refresh(): Promise<void> {
    return this.record.refresh();
  }

  release(): void {
    this.record.release();
  }
}
