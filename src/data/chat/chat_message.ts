import { enumeration, type MemberOf } from '#core/enumeration.ts';

/** What became of a message. It is stored by its name. */
export const ChatMessageStatus = enumeration('ChatMessageStatus', {
  sending: {},
  sent: {},
  failed: {},
  /** Refused: the peer takes no messages from this person. */
  blocked: {},
});
export type ChatMessageStatus = MemberOf<typeof ChatMessageStatus>;

/** One message between the signed-in person and a peer. People go by their chat ids (`aliasId`). */
export interface ChatMessage {
  /** Its number on this device; null until it is stored. */
  readonly localId: number | null;
  /** Given by the service; null until it has the message. */
  readonly serverId: number | null;
  /** Tells messages apart for as long as they exist: the key for rows of a list. */
  readonly messageKey: string;
  readonly peerId: string;
  readonly senderId: string;
  readonly receiverId: string | null;
  readonly category: number;
  /** Hand it to `parseRouteLink` together with the content. */
  readonly kind: number;
  readonly content: string;
  /** Seconds since 1970. */
  readonly time: number;
  readonly read: boolean;
  readonly status: ChatMessageStatus;
  /** Why it was not sent, in words for the person. */
  readonly statusNote: string | null;
  /** When sending began. */
  readonly statusTime: Date | null;
}

/** What the service writes between the messages for its own purposes. */
const CONTROL_KINDS: readonly number[] = [2, 9, 11];

export const isSpecialEntryKind = (kind: number) => CONTROL_KINDS.includes(kind);

/** An incoming message has the peer as its sender. */
export const isOutgoing = ({ senderId, peerId }: ChatMessage) => senderId !== peerId;
