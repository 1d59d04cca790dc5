import { delay } from '#core/delay.ts';
import type { ChatDatabase } from '#data/chat/chat_database.ts';
import { type ChatMessage, ChatMessageStatus } from '#data/chat/chat_message.ts';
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
      return this.inTurn(peerId, async () =>
        this.underWay.has(messageKey) ? requests.postChatMessage(current, token) : null,
      );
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
      if (receiver === peerId) this.underWay.delete(messageKey);
    }
  }

  /** Posts a conversation's messages one after the other: the peer sees them in the order of arrival. */
  private async inTurn<T>(peerId: ChatId, post: () => Promise<T>): Promise<T> {
    const before = this.lastPosts.get(peerId);
    const posted = before ? Promise.race([before, delay(TURN_TIMEOUT_MS)]).then(post) : post();
    const ended = posted.catch(() => {});
    this.lastPosts.set(peerId, ended);
    try {
      return await posted;
    } finally {
      if (this.lastPosts.get(peerId) === ended) this.lastPosts.delete(peerId);
    }
  }

  /** Uploads the message's picture and stores its address at once, so that a retry does not upload it again. */
  private async uploadPicture(message: ChatMessage): Promise<ChatMessage> {
    const { database, pictures, onSettled } = this.options;
    const content = await pictures.upload(message);
    if (content === message.content) return message;
    const uploaded = { ...message, content, statusTime: new Date(this.options.serverTime()) };
    if (!(await database.updateMessageContent(uploaded))) this.underWay.delete(message.messageKey);
    pictures.forget(message);
    if (this.underWay.has(message.messageKey)) onSettled(uploaded);
    return uploaded;
  }

  private async settle(
    message: ChatMessage,
    result: Pick<ChatMessage, 'status' | 'statusNote' | 'statusTime' | 'serverId'>,
  ): Promise<void> {
    const { database, serverTime, onSettled, onDeleted } = this.options;
    const outcome = { ...result, time: Math.floor(serverTime() / 1000) }; // until the service tells its own time
    const settled = await database
      .updateMessageDelivery(message, outcome)
      .catch(() => ({ ...message, ...outcome })); // the stored one remains `sending` until the host is back
    if (settled) onSettled(settled);
    else onDeleted(message);
  }
}

const isBlocked = (error: unknown) =>
  error instanceof GatewayError && error.kind === 'refused' && error.code === BLOCKED_CODE;
