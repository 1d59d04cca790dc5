import type { ConversationEntry } from '#data/chat/conversation.ts';
import type { ChatId } from '#data/ids.ts';

/**
 * The newest message id of each conversation, as named by the service. Single messages may have a wrong id far
 * above all others, so cursors and read positions never go beyond these.
 */
export class NewestIds {
  private ids = new Map<ChatId, number>();
  /** Ids pushed since the list was requested, which may not include them. */
  private pushed = new Map<ChatId, number>();

  /** The newest id; infinite when the service has named none. */
  of(peerId: ChatId): number {
    return this.ids.get(peerId) ?? Number.POSITIVE_INFINITY;
  }

  takePushed(peerId: ChatId, id: number): void {
    raise(this.ids, peerId, id);
    raise(this.pushed, peerId, id);
  }

  /** The conversation was deleted: what is named from now on belongs to a new one. */
  forget(peerId: ChatId): void {
    this.ids.delete(peerId);
    this.pushed.delete(peerId);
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

function raise(ids: Map<ChatId, number>, peerId: ChatId, id: number): void {
  ids.set(peerId, Math.max(id, ids.get(peerId) ?? 0));
}
