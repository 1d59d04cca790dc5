import {
  asIntOrNull,
  coerceToInt,
  coerceToText,
  decodeJsonMap,
  type JsonMap,
  JsonReadError,
  optionalList,
  readJsonList,
  requiredList,
} from '#core/json.ts';
import type { EnvelopeKeys } from '#data/app_config.ts';
import type { ChatMessage } from '#data/chat/chat_message.ts';
import { type ConversationEntry, readConversationEntry } from '#data/chat/conversation.ts';
import type { ChatId, UserId } from '#data/ids.ts';
import { ask, askOnce, type Gateway, type GatewayCall } from '#net/gateway.ts';
import { buildSignedRequestEnvelope } from '#net/request_envelope.ts';
import { chatRequests as wire } from './wire.ts';

const PAGE_SIZE = 200;
const REMOVED_SIZE = 50;
/** The scene code of a private chat. */
const CHAT_SCENE = 2;

/** Whether the person may write to somebody. */
export interface ChatAccessInfo {
  readonly allowed: boolean;
  readonly message: string;
  readonly leastCoins: number | null;
}

/** Requests to the gateway about private chats. The signal cancels them. */
export class ChatRequests {
  constructor(
    private readonly gateway: Gateway,
    private readonly envelopeKeys: EnvelopeKeys,
    private readonly signal: AbortSignal,
  ) {}

  /** Loads all conversations, each with its last message. */
  requestEntryList(): Promise<ConversationEntry[]> {
    return this.get(wire.conversationsPath, {}, (data) =>
      readJsonList(optionalList(decodeJsonMap(data), wire.items), readConversationEntry),
    );
  }

  /** Loads the messages after the id `cursor`, oldest first. Without any, the list may be missing in the answer. */
  requestPagedList(peerId: ChatId, cursor: number | null, hasMessages: boolean): Promise<JsonMap[]> {
    const size = cursor ? PAGE_SIZE : undefined;
    const params = { [wire.peerId]: peerId, [wire.after]: cursor, [wire.size]: size };
    const readItems = hasMessages ? requiredList : optionalList;
    return this.get(wire.messagesPath, params, (data) =>
      readJsonList(readItems(decodeJsonMap(data), wire.items), decodeJsonMap),
    );
  }

  /** Loads the latest ids of removed messages, up to the id `cursor`. */
  fetchRemovedMessageIds(peerId: ChatId, cursor: number): Promise<number[]> {
    const params = { [wire.peerId]: peerId, [wire.upTo]: cursor, [wire.size]: REMOVED_SIZE };
    const call = { kind: 'chat', path: wire.removedPath, params, signal: this.signal } as const;
    return ask(this.gateway, call, (data) => readJsonList(decodeJsonMap(data)[wire.ids], asIntOrNull));
  }

  /** Marks the conversation as read up to this message. */
  requestWithIdAndCount(messageId: number, peerId: ChatId): Promise<void> {
    const params = { [wire.peerId]: peerId, [wire.messageId]: messageId };
    return ask(this.gateway, { kind: 'chat', path: wire.readPath, params, signal: this.signal });
  }

  /**
   * Deletes a conversation. Never retried: a message that arrives between two tries would be deleted unread.
   */
  deleteConversationOnServer(peerId: ChatId): Promise<void> {
    const call = { kind: 'chat', method: 'GET', path: wire.deletePath, signal: this.signal } as const;
    return askOnce(this.gateway, { ...call, params: { [wire.peerId]: peerId } });
  }

  fetchChatAccess(userId: UserId): Promise<ChatAccessInfo> {
    const params = { [wire.userId]: userId, [wire.scene]: CHAT_SCENE };
    return ask(this.gateway, { path: wire.accessPath, params, signal: this.signal }, (data) => {
      const map = decodeJsonMap(data);
      return {
        allowed: map[wire.allowed] === true,
        message: coerceToText(map[wire.reason]) ?? '',
        leastCoins: coerceToInt(map[wire.leastCoins]),
      };
    });
  }

  /** Sends a message and returns its id at the service. */
  async postChatMessage(message: ChatMessage, token: string): Promise<number> {
    const envelope = await buildSignedRequestEnvelope(
      {
        [wire.userId]: message.senderId,
        [wire.peerId]: message.peerId,
        [wire.category]: message.category,
        [wire.kind]: message.kind,
        [wire.content]: message.content,
        [wire.token]: token,
      },
      this.envelopeKeys,
    );
    const params = { [wire.envelope]: envelope };
    const call = { kind: 'chat', path: wire.sendPath, params, signal: this.signal } as const;
    return askOnce(this.gateway, call, (data) => {
      const messageId = coerceToInt(decodeJsonMap(data)[wire.messageId]);
      if (messageId === null) throw new JsonReadError(`${wire.messageId}: missing`);
      return messageId;
    });
  }

  private get<T>(path: string, params: GatewayCall['params'], read: (data: unknown) => T): Promise<T> {
    return ask(this.gateway, { kind: 'chat', method: 'GET', path, params, signal: this.signal }, read);
  }
}
