import { type ChatMessage, ChatMessageStatus, localFileOf } from './chat_message.ts';

/*
 * The order of a conversation's messages, for the database and for lists in memory. Both people see the same: what the
 * service has is sorted by its time, which is in seconds, and within a second by its ids. What it does not have comes
 * after all that was stored before it in the same second.
 */

/** Sorts stored messages, the latest first. */
export const latestFirst = `time desc, ifnull(server_id, (
    select max(server_id) from messages as earlier
    where owner = messages.owner and peer_id = messages.peer_id and time = messages.time and id < messages.id
      and removed = 0
  )) desc, id desc`;

/**
 * Merges incoming messages into a conversation's list, oldest first. An incoming message replaces one with the
 * same key or server id.
 */
export function mergeChatMessagesSorted(
  current: readonly ChatMessage[],
  incoming: readonly ChatMessage[],
): readonly ChatMessage[] {
  const keys = new Set<string>();
  const serverIds = new Set<number | null>();
  const fresh = incoming.toReversed().filter(({ messageKey, serverId }) => {
    const replaced = keys.has(messageKey) || serverIds.has(serverId); // a later message replaces it
    keys.add(messageKey);
    if (serverId !== null) serverIds.add(serverId);
    return !replaced;
  });
  const kept = current.filter(
    ({ messageKey, serverId }) => !keys.has(messageKey) && !serverIds.has(serverId),
  );
  return oldestFirst([...kept, ...fresh]);
}

/** Sorts messages, the oldest first. Those that are still being sent have no place yet and come last. */
function oldestFirst(messages: readonly ChatMessage[]): ChatMessage[] {
  const asStored = messages.toSorted(
    (one, other) => one.time - other.time || (one.localId ?? 0) - (other.localId ?? 0),
  );
  /** For messages without a server id: the largest one before them in the same second. */
  const earlier = new Map<ChatMessage, number>();
  let second: number | undefined;
  let largest = 0;
  for (const message of asStored) {
    if (message.time !== second) largest = 0;
    second = message.time;
    if (message.serverId === null) earlier.set(message, largest);
    else largest = Math.max(largest, message.serverId);
  }
  const arrival = (message: ChatMessage) => message.serverId ?? earlier.get(message)!;
  return asStored.sort(
    (one, other) =>
      underWaySince(one) - underWaySince(other) || one.time - other.time || arrival(one) - arrival(other),
  );
}

/** Since when a message is on its way to the service, in milliseconds; 0 for all others. */
function underWaySince(message: ChatMessage): number {
  if (message.status !== ChatMessageStatus.sending) return 0;
  if (localFileOf(message)) return Number.MAX_SAFE_INTEGER; // goes out after all that is written during the upload
  return message.statusTime?.getTime() ?? 1;
}
