import { delay } from '#core/delay.ts';
import type { ChatDatabase } from '#data/chat/chat_database.ts';
import { type ChatMessage, ChatMessageStatus } from '#data/chat/chat_message.ts';
import { GatewayError } from '#net/gateway.ts';
import { logItemAction } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { Session } from '../follow_session.ts';
import type { ChatRequests } from './chat_requests.ts';
import type { UnsentPictures } from './unsent_pictures.ts';
import { BLOCKED_CODE } from './wire.ts';

interface MessageSenderOptions {
  readonly database: Pick<ChatDatabase, 'updateMessageDelivery' | 'updateMessageContent'>;
  readonly requests: Pick<ChatRequests, 'postChatMessage'>;
  readonly pictures: Pick<UnsentPictures, 'upload'>;
  readonly session: Pick<Session, 'session'>;
  readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>;
  /** Told of each message when its picture is uploaded, and when its fate is known. */
  onSettled(message: ChatMessage): void;
}

/** So long at most a message waits for the answer to the one before it. */
const LONGEST_TURN_MS = 10_000;

/** Posts stored messages and writes down what became of them. */
export class MessageSender {
  /** The peer of each message that is being sent, by its key. */
  private readonly underWay = new Map<string, string>();
  /** Per peer: done when the last message has been answered, or has failed. */
  private readonly lastPosts = new Map<string, Promise<unknown>>();

  constructor(private readonly options: MessageSenderOptions) {}

  get keysUnderWay(): string[] {
    return [...this.underWay.keys()];
  }

  isUnderWay({ messageKey }: ChatMessage): boolean {
    return this.underWay.has(messageKey);
  }

  /** Fails when the service does not take the message. Nothing else makes it a failed one. */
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
          statusTime: message.statusTime,
          serverId: null,
        });
        logItemAction(telemetry, report, 'fail', error instanceof GatewayError ? error.code : undefined);
        throw error;
      });
      if (serverId === null) return;
      const sent = { status: ChatMessageStatus.sent, statusNote: null, statusTime: null, serverId };
      await this.settle(current, sent);
      logItemAction(telemetry, report, 'success');
    } finally {
      this.underWay.delete(messageKey);
    }
  }

  /** The conversation has been deleted: what has not left yet is not sent any more. */
  dropUnsent(peerId: string): void {
    for (const [messageKey, receiver] of this.underWay) {
      if (receiver === peerId) this.underWay.delete(messageKey);
    }
  }

  /** The peer reads messages in the order in which they arrive at the service. */
  private async inTurn<T>(peerId: string, post: () => Promise<T>): Promise<T> {
    const before = this.lastPosts.get(peerId);
    const posted = before ? Promise.race([before, delay(LONGEST_TURN_MS)]).then(post) : post();
    const ended = posted.catch(() => {});
    this.lastPosts.set(peerId, ended);
    try {
      return await posted;
    } finally {
      if (this.lastPosts.get(peerId) === ended) this.lastPosts.delete(peerId);
    }
  }

  /** Kept at once: when the message itself cannot be sent, its picture need not go again. */
  private async uploadPicture(message: ChatMessage): Promise<ChatMessage> {
    const { database, pictures, onSettled } = this.options;
    const content = await pictures.upload(message);
    if (content === message.content) return message;
    const uploaded = { ...message, content };
    await database.updateMessageContent(uploaded);
    if (this.underWay.has(message.messageKey)) onSettled(uploaded);
    return uploaded;
  }

  private async settle(
    message: ChatMessage,
    outcome: Pick<ChatMessage, 'status' | 'statusNote' | 'statusTime' | 'serverId'>,
  ): Promise<void> {
    const settled = await this.options.database
      .updateMessageDelivery(message, outcome)
      .catch(() => ({ ...message, ...outcome })); // it is `sending` there until the host is back
    if (settled) this.options.onSettled(settled);
  }
}

const isBlocked = (error: unknown) =>
  error instanceof GatewayError && error.kind === 'refused' && error.code === BLOCKED_CODE;
