/*
 * Keeps the list of senders as one session record and derives the entries and the unread total
 * from it. Clearing a sender updates that record, so both derived signals follow by themselves.
 */
import { computed } from '@preact/signals-core';
import type { Events } from '#core/emitter.ts';
import { decodeJsonMap, readJsonList } from '#core/json.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { type InboxEntry, InboxEntryKind, readInboxEntry } from '#data/chat/inbox_entry.ts';
import type { Gateway } from '#net/gateway.ts';
import type { Session } from '../session/follow_session.ts';
import { SessionRecord } from '../session/session_record.ts';
import { inboxRequests as wire } from '../wire.ts';

/** The senders of notices to the signed-in person, each with the latest notice. */
export class InboxStore extends SessionRecord<readonly InboxEntry[]> {
  /**
   * A record without a value reads as an empty list, which makes the total 0.
   */
  readonly entries: ReadonlySignal<readonly InboxEntry[]> = computed(() => this.value.value ?? []);

  readonly unreadTotal = computed(() =>
    this.entries.value.reduce((sum, { unreadCount }) => sum + unreadCount, 0),
  );

  constructor(session: Session, gateway: Gateway, restored?: Events) {
    super(session, gateway, {
      path: wire.entriesPath,
      // The list sits under one key of the answer.
      read: (data) => readJsonList(decodeJsonMap(data)[wire.entries], readInboxEntry),
      restored,
      freshMs: 30_000, // nothing announces a new notice
    });
  }

  /** Marks a sender's notices as seen. */
  clearUnreadFor(senderId: number): void {
    // An announcement can have the same id as a sender, so the kind must match too.
    const isSeen = ({ id, kind }: InboxEntry) => id === senderId && kind === InboxEntryKind.sender;
    // An unknown id leaves the entries as they are.
    this.update((entries) => entries.map((entry) => (isSeen(entry) ? { ...entry, unreadCount: 0 } : entry)));
  }
}
