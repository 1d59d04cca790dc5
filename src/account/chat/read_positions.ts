import type { ChatDatabase } from '#data/chat/chat_database.ts';
import type { ConversationEntry } from '#data/chat/conversation.ts';
import type { ChatId } from '#data/ids.ts';
import type { ChatRequests } from './chat_requests.ts';

/** How far each conversation was read on any device, and the reports of it to the service. */
export class ReadPositions {
  /** For each peer, the last message read on any device. */
  private readonly positions = new Map<ChatId, number>();
  /** Peers whose last report of a read position failed. */
  private readonly unreported = new Set<ChatId>();

  constructor(
    private readonly database: Pick<ChatDatabase, 'loadReadPositions'>,
    private readonly requests: Pick<ChatRequests, 'requestWithIdAndCount'>,
  ) {}

  /** The id of the last message that was read on any device, as named by the service; 0 when unknown. */
  of(peerId: ChatId): number {
    return this.positions.get(peerId) ?? 0;
  }

  takeList(entries: readonly ConversationEntry[]): void {
    for (const { peerId, readUpTo } of entries) this.positions.set(peerId, readUpTo ?? 0);
  }

  /** Reports to the service that the conversation was read up to a message. */
  report(messageId: number, peerId: ChatId): void {
    this.unreported.delete(peerId);
    this.requests.requestWithIdAndCount(messageId, peerId).catch(() => this.unreported.add(peerId));
  }

  /**
   * The service may have missed what was read while the network was away. If it does not say how far a
   * conversation was read, only a failed report is repeated.
   */
  async reportMissed(entries: readonly ConversationEntry[]): Promise<void> {
    const behind = entries.filter(({ peerId, lastServerId, readUpTo }) =>
      readUpTo === null ? this.unreported.has(peerId) : (lastServerId ?? 0) > readUpTo,
    );
    const positions = await this.database.loadReadPositions(behind.map(({ peerId }) => peerId));
    for (const { peerId, lastServerId, readUpTo } of behind) {
      const position = positions.get(peerId) ?? 0;
      if (position <= (readUpTo ?? 0) || position > (lastServerId ?? 0)) continue;
      this.report(position, peerId);
    }
  }
}

/**
 * Corrects read positions beyond the newest message. If a wrong id was once reported as read, the service
 * returns it for ever, and all future messages would count as read. In a known conversation such a position
 * is ignored; in a new one all current messages count as read.
 */
export function correctReadPositions(
  entries: readonly ConversationEntry[],
  isHere: (peerId: ChatId) => boolean,
): readonly ConversationEntry[] {
  const newest = Math.max(...entries.map(({ lastServerId }) => lastServerId ?? 0));
  return entries.map((entry) => {
    const { peerId, readUpTo, lastServerId } = entry;
    if (readUpTo === null || readUpTo <= newest) return entry;
    return { ...entry, readUpTo: isHere(peerId) ? null : lastServerId };
  });
}
