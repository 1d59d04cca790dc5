import { type ChatMessage, ChatMessageStatus } from '#data/chat/chat_message.ts';

/** A message from the peer. The number is both its id and its time in seconds. */
export function chatMessage(number: number, other: Partial<ChatMessage> = {}): ChatMessage {
  return {
    localId: number,
    serverId: number,
    messageKey: `server_${number}`,
    peerId: 'peer',
    senderId: 'peer',
    receiverId: null,
    category: 2,
    kind: 0,
    content: `第${number}条`,
    time: number,
    read: true,
    status: ChatMessageStatus.sent,
    statusNote: null,
    statusTime: null,
    ...other,
  };
}

/** Messages from the first to the last number, including both. */
export function chatMessages(first: number, last: number): ChatMessage[] {
  return Array.from({ length: last - first + 1 }, (_, at) => chatMessage(first + at));
}
