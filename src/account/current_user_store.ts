/*
 * Loads the settings of whoever is signed in through the record it extends and derives from them a
 * map of name decorations that keeps its identity while its content is equal.
 */
import { computed } from '@preact/signals-core';
import type { Events } from '#core/emitter.ts';
import { sameValue } from '#core/same_value.ts';
import {
  type CurrentUserProfile,
  type DecorationStyle,
  readCurrentUserProfile,
} from '#data/people/current_user_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import type { Session } from './session/follow_session.ts';
import { SessionRecord } from './session/session_record.ts';
import { accountRequests as wire } from './wire.ts';

/** The service's settings for the signed-in person: quick phrases, gift counts, links and features. */
export class CurrentUserStore extends SessionRecord<CurrentUserProfile> {
  /**
   * Held outside the signals so that the next computation has the previous map to compare with.
   */
  private lastDecorations: ReadonlyMap<number, DecorationStyle> = new Map();

  readonly profile = this.value;

  /** Name decorations by id. Emits only real changes. */
  readonly decorationsById = computed(() => {
    const decorations = this.profile.value?.decorations ?? [];
    // When two decorations share an id, the later one wins.
    const byId = new Map(decorations.map((decoration) => [decoration.id, decoration]));
    // A computed signal notifies whenever its result is another object, so an equal new map is
    // dropped for the old one.
    if (!sameValue(byId, this.lastDecorations)) this.lastDecorations = byId;
    return this.lastDecorations;
  });

  constructor(session: Session, gateway: Gateway, restored?: Events) {
    super(session, gateway, { path: wire.settingsPath, read: readCurrentUserProfile, restored });
  }
}
