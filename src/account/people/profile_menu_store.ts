/*
 * Keeps the menu configuration for the session's person by giving `SessionRecord` a path and a
 * reader; the rest is left to that base class.
 */
import type { Events } from '#core/emitter.ts';
import { type ProfileMenuConfig, readProfileMenuConfig } from '#data/people/profile_menu.ts';
import type { Gateway } from '#net/gateway.ts';
import type { Session } from '../session/follow_session.ts';
import { SessionRecord } from '../session/session_record.ts';
import { accountRequests as wire } from '../wire.ts';

/** The menu below the signed-in person's own profile. */
export class ProfileMenuStore extends SessionRecord<ProfileMenuConfig> {
  /**
   * Set after `super` returns, so `value` must exist by then.
   */
  readonly menu = this.value;

  constructor(session: Session, gateway: Gateway, restored?: Events) {
    super(session, gateway, { path: wire.menuPath, read: readProfileMenuConfig, restored });
  }
}
