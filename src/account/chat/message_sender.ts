import { delay } from '#core/delay.ts';
import type { ChatDatabase } from '#data/chat/chat_database.ts';
import {
  type ChatMessage,
  ChatMessageStatus,
  compareMessages,
  MAX_TIME_DIFFERENCE_S,
} from '#data/chat/chat_message.ts';
import type { ChatId } from '#data/ids.ts';
import { GatewayError } from '#net/gateway.ts';
import { logItemAction } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { Session } from '../session/follow_session.ts';
import type { ChatRequests } from './chat_requests.ts';
import type { UnsentPictures } from './unsent_pictures.ts';
import { BLOCKED_CODE } from './wire.ts';

interface MessageSenderOptions {
  readonly database: Pick<ChatDatabase, 'updateMessageDelivery' | 'updateMessageContent'>;
  readonly requests: Pick<ChatRequests, 'postChatMessage'>;
  readonly pictures: Pick<UnsentPictures, 'upload' | 'forget'>;
  readonly session: Pick<Session, 'session'>;
  readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>;
  /** Server time in milliseconds since the epoch. */
  serverTime(): number;
  /** Called when a message's picture is uploaded, and when the message was sent or has failed. */
  onSettled(message: ChatMessage): void;
  /** Receives messages that have not gone out yet, with a later time. */
  onMoved(messages: readonly ChatMessage[]): void;
  /** Called in place of `onSettled` when the conversation was deleted meanwhile, perhaps in another window. */
  onDeleted(message: ChatMessage): void;
}

/** The longest time that a message waits for the previous one. */
const TURN_TIMEOUT_MS = 10_000;

/** Sends stored messages and stores their outcome. */
export class MessageSender {
  /** The peers of messages being sent, by message key. */
  private readonly underWay = new Map<string, string>();
  /** For each peer, resolves when the last message was sent or has failed. */
  private readonly lastPosts = new Map<ChatId, Promise<unknown>>();
  /** Messages that wait for the previous one, by message key. */
  private readonly waiting = new Map<string, ChatMessage>();
  /** The message that went out last, to whomever. */
  private latest: ChatMessage | undefined;

  constructor(private readonly options: MessageSenderOptions) {}

  isUnderWay({ messageKey }: ChatMessage): boolean {
    return this.underWay.has(messageKey);
  }

  /** Sends a message. On failure it becomes `failed` or `blocked`, and the error is thrown. */
  async sendStoredMessage(message: ChatMessage): Promise<void> {
    const { requests, session, telemetry } = this.options;
    const token = session.session.peek()?.token;
    const { messageKey, peerId } = message;
    if (!token || this.underWay.has(messageKey)) return;
    this.underWay.set(messageKey, peerId);
    const report = { kind: message.category, number: message.kind };
    let current = message;
    const post = async () => {
      current = await this.uploadPicture(message);
      return this.inTurn(current, async (waited) => {
        current = await this.putLast(waited);
        return this.underWay.has(messageKey) ? requests.postChatMessage(current, token) : null;
      });
    };
    try {
      const serverId = await post().catch(async (error: unknown) => {
        await this.settle(current, {
          status: isBlocked(error) ? ChatMessageStatus.blocked : ChatMessageStatus.failed,
          statusNote: error instanceof Error ? error.message : String(error),
          statusTime: current.statusTime,
          serverId: null,
        });
        logItemAction(telemetry, report, 'fail', error instanceof GatewayError ? error.code : undefined);
        throw error;
      });
      if (serverId === null) {
        this.options.onDeleted(message);
        return;
      }
      const sent = { status: ChatMessageStatus.sent, statusNote: null, statusTime: null, serverId };
      await this.settle(current, sent);
      logItemAction(telemetry, report, 'success');
    } finally {
      this.underWay.delete(messageKey);
    }
  }

  /** Cancels unsent messages of a deleted conversation. */
  dropUnsent(peerId: ChatId): void {
    for (const [messageKey, receiver] of this.underWay) {
      if (receiver !== peerId) continue;
      this.underWay.delete(messageKey);
      this.waiting.delete(messageKey);
    }
  }

  /**
   * Moves messages that have not gone out yet behind what the peer has written meanwhile: there the peer sees them. They get
   * the next second, and do not go out before it.
   */
  follow(received: readonly ChatMessage[]): void {
    if (this.waiting.size === 0) return;
    const soon = this.options.serverTime() / 1000 + MAX_TIME_DIFFERENCE_S; // a time beyond it is wrong
    for (const { peerId, time, ...one } of received) {
      if (one.senderId === peerId && time < soon) this.moveWaiting(peerId, time + 1);
    }
  }

  /** The time of the last message to a peer that has not gone out yet; 0 if there is none. A new one stands after it. */
  latestWaitingTime(peerId: ChatId): number {
    return Math.max(
      0,
      ...[...this.waiting.values()].flatMap((one) => (one.peerId === peerId ? one.time : [])),
    );
  }

  /** Gives this time to the waiting messages of a conversation that have an earlier one. They keep their order. */
  private moveWaiting(peerId: ChatId, time: number): void {
    const moved = [...this.waiting.values()]
      .filter((message) => message.peerId === peerId && message.time < time)
      .map((message) => ({ ...message, time }));
    for (const message of moved) this.waiting.set(message.messageKey, message);
    this.options.onMoved(moved);
  }

  /** Posts a conversation's messages one after the other: the peer sees them in the order of arrival. */
  private async inTurn<T>(message: ChatMessage, post: (message: ChatMessage) => Promise<T>): Promise<T> {
    const { messageKey, peerId } = message;
    const before = this.lastPosts.get(peerId);
    const go = () => {
      this.moveWaiting(peerId, Math.floor(this.options.serverTime() / 1000));
      return post(this.waiting.get(messageKey) ?? message);
    };
    if (before) this.waiting.set(messageKey, message);
    const posted = before ? Promise.race([before, delay(TURN_TIMEOUT_MS)]).then(go) : go();
    const ended = posted.catch(() => {});
    this.lastPosts.set(peerId, ended);
    try {
      return await posted;
    } finally {
      if (this.lastPosts.get(peerId) === ended) this.lastPosts.delete(peerId);
    }
  }

  /**
   * The peer sees messages in the order in which they go out: one that others have overtaken gets the present time. Times
   * are whole seconds, and within one the message that was written first comes first: if another one has gone out in this
   * second, an earlier one waits for the next.
   */
  private async putLast(message: ChatMessage): Promise<ChatMessage> {
    const { latest } = this;
    let last = message;
    if (latest && compareMessages(latest, last) > 0) {
      const now = this.options.serverTime();
      last = { ...message, time: Math.floor(now / 1000) };
      if (latest.time === last.time && compareMessages(latest, last) > 0) {
        await delay(1000 - (now % 1000));
        last = { ...last, time: last.time + 1 };
      }
    }
    const early = last.time * 1000 - this.options.serverTime();
    if (early > 0 && early <= 1000) await delay(early); // see `follow`
    this.waiting.delete(message.messageKey);
    this.latest = last;
    return last;
  }

  /** Uploads the message's picture and stores its address at once, so that a retry does not upload it again. */
  private async uploadPicture(message: ChatMessage): Promise<ChatMessage> {
    const { database, pictures, onSettled } = this.options;
    const content = await pictures.upload(message);
    if (content === message.content) return message;
    const now = this.options.serverTime();
    const time = Math.floor(now / 1000); // the peer sees it after all that both have written during the upload
    const uploaded = { ...message, content, time, statusTime: new Date(now) };
    if (!(await database.updateMessageContent(uploaded))) this.underWay.delete(message.messageKey);
    pictures.forget(message);
    if (this.underWay.has(message.messageKey)) onSettled(uploaded);
    return uploaded;
  }

  private async settle(
    message: ChatMessage,
    outcome: Pick<ChatMessage, 'status' | 'statusNote' | 'statusTime' | 'serverId'>,
  ): Promise<void> {
    const settled = await this.options.database
      .updateMessageDelivery(message, outcome)
      .catch(() => ({ ...message, ...outcome })); // the stored one remains `sending` until the host is back
    if (settled) this.options.onSettled(settled);
    else this.options.onDeleted(message);
  }
}

const isBlocked = (error: unknown) =>
  error instanceof GatewayError && error.kind === 'refused' && error.code === BLOCKED_CODE;
