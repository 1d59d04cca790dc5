import type { ConversationEntry } from '#data/chat/conversation.ts';

/**
 * Per conversation the newest message id that the service has named. A message may carry a wrong one far
 * above all others: how far the device is, and what was read, is never told by an id beyond these.
 */
export class NewestIds {
  private ids = new Map<string, number>();
  /** Since the list was asked for, which may not know of them. */
  private pushed = new Map<string, number>();

  /** Without limit as long as the service has named none. */
  of(peerId: string): number {
    return this.ids.get(peerId) ?? Number.POSITIVE_INFINITY;
  }

  takePushed(peerId: string, id: number): void {
    raise(this.ids, peerId, id);
    raise(this.pushed, peerId, id);
  }

  listAsked(): void {
    this.pushed = new Map();
  }

  takeList(entries: readonly ConversationEntry[]): void {
    this.ids = new Map(this.pushed);
    for (const { peerId, lastServerId } of entries) {
      if (lastServerId !== null) raise(this.ids, peerId, lastServerId);
    }
  }
}

/**
 * Once a wrong id was reported as read, the service gives it back for ever, and all that is still to come would
 * count as read. Such an answer changes nothing in a conversation that is here; in a new one all that there is
 * counts as read.
 */
export function correctReadPositions(
  entries: readonly ConversationEntry[],
  isHere: (peerId: string) => boolean,
): readonly ConversationEntry[] {
  const newest = Math.max(...entries.map(({ lastServerId }) => lastServerId ?? 0));
  return entries.map((entry) => {
    const { peerId, readUpTo, lastServerId } = entry;
    if (readUpTo === null || readUpTo <= newest) return entry;
    return { ...entry, readUpTo: isHere(peerId) ? null : lastServerId };
  });
}

function raise(ids: Map<string, number>, peerId: string, id: number): void {
  ids.set(peerId, Math.max(id, ids.get(peerId) ?? 0));
}
