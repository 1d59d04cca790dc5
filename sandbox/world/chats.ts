import { Emitter } from '#core/emitter.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { contentWire } from '#data/chat/wire.ts';
import type { MediaLibrary } from './media_library.ts';
import type { People, Person } from './people.ts';
import type { Rooms } from './rooms.ts';
import { type SeededCard, seededChats, smallTalk } from './seeds/chats.ts';

export interface Message {
  /** Increases with every message of the whole world. */
  readonly id: number;
  readonly from: Person;
  readonly to: Person;
  /** The code of a `MessageBodyKind`: 0 is plain text, all others are JSON. */
  readonly kind: number;
  readonly content: string;
  readonly at: Date;
}

/** One person's copy of a conversation. Deleting it does not affect the other person's copy. */
export interface Conversation {
  readonly peer: Person;
  /** The oldest first. */
  readonly messages: Message[];
  /** The id of the last message that the person has read. */
  readUpTo: number;
  /** The ids of removed messages, the latest last. */
  readonly removedIds: number[];
}

interface ChatSurroundings {
  readonly people: People;
  readonly media: MediaLibrary;
  readonly rooms: Pick<Rooms, 'hostedBy'>;
}

const MINUTE = 60_000;

export class Chats {
  readonly sent = new Emitter<Message>();
  /** People who accept messages only after a gift. They host no room: gifts given there do not open the chat. */
  private readonly wantGifts: ReadonlySet<Person>;
  private readonly sides = new Map<Person, Map<Person, Conversation>>();
  private lastId = 700_000;

  /** Creates the first conversations of the people with accounts. */
  constructor(surroundings: ChatSurroundings, now = new Date()) {
    const people = surroundings.people.all;
    this.wantGifts = new Set(people.slice(58, 59));
    for (const [number, person] of people.slice(0, 4).entries()) {
      for (let line = 0; line < 320; line++) {
        const peer = people[40 + number]!;
        const [from, to] = line % 2 ? [person, peer] : [peer, person];
        const at = new Date(now.getTime() - (340 - line) * 47 * MINUTE);
        this.send(from, to, smallTalk[line % smallTalk.length]!, 0, at);
      }
      this.markRead(person, people[40 + number]!);
      for (const { with: other, hoursAgo, unread, lines } of seededChats.toReversed()) {
        const peer = people[other]!;
        for (const [at, line] of lines.entries()) {
          const time = new Date(now.getTime() - (hoursAgo * 60 + (lines.length - at) * 2) * MINUTE);
          if (typeof line !== 'string') {
            const { kind, content } = cardOf(line, peer, surroundings);
            const [from, to] = 'mine' in line ? [person, peer] : [peer, person];
            this.send(from, to, JSON.stringify(content), kind.code, time);
            continue;
          }
          const mine = line.startsWith('>');
          this.send(mine ? person : peer, mine ? peer : person, line.replace('>', ''), 0, time);
        }
        const { messages } = this.conversation(person, peer);
        this.markRead(person, peer, messages.at(-1 - unread)?.id);
      }
    }
    this.lastId = now.getTime(); // above the ids of earlier runs, which a device may have stored
  }

  send(from: Person, to: Person, content: string, kind = 0, at = new Date()): Message {
    const message = { id: ++this.lastId, from, to, kind, content, at };
    this.conversation(to, from).messages.push(message);
    if (from !== to) this.conversation(from, to).messages.push(message);
    this.sent.emit(message);
    return message;
  }

  /** Whether the person must give the peer a gift before they can write. */
  waitsForGift(person: Person, peer: Person): boolean {
    return this.wantGifts.has(peer) && this.conversation(person, peer).messages.length === 0;
  }

  /** The person's copy of a conversation. Empty if the two have never written. */
  conversation(person: Person, peer: Person): Conversation {
    const side = this.sideOf(person);
    const conversation = side.get(peer) ?? { peer, messages: [], readUpTo: 0, removedIds: [] };
    side.set(peer, conversation);
    return conversation;
  }

  /** The conversations with messages, the latest first. */
  conversationsOf(person: Person): Conversation[] {
    const latest = ({ messages }: Conversation) => messages.at(-1)?.id ?? 0;
    return [...this.sideOf(person).values()]
      .filter(({ messages }) => messages.length > 0)
      .sort((one, other) => latest(other) - latest(one));
  }

  unreadCount({ peer, messages, readUpTo }: Conversation): number {
    return messages.filter(({ id, from }) => from === peer && id > readUpTo).length;
  }

  /** Marks messages as read up to an id, or all of them without one. */
  markRead(person: Person, peer: Person, upTo = this.lastId): void {
    const conversation = this.conversation(person, peer);
    conversation.readUpTo = Math.max(conversation.readUpTo, upTo);
  }

  /** Removes a message from both copies, as the service does with forbidden content. */
  remove({ id, from, to }: Message): void {
    for (const { messages, removedIds } of [this.conversation(from, to), this.conversation(to, from)]) {
      const at = messages.findIndex((message) => message.id === id);
      if (at < 0) continue;
      messages.splice(at, 1);
      removedIds.push(id);
    }
  }

  /** Deletes the person's copy. The peer keeps theirs. */
  forget(person: Person, peer: Person): void {
    this.sideOf(person).delete(peer);
  }

  private sideOf(person: Person): Map<Person, Conversation> {
    const side = this.sides.get(person) ?? new Map();
    this.sides.set(person, side);
    return side;
  }
}

function cardOf(card: SeededCard, from: Person, { media, rooms }: ChatSurroundings) {
  if ('photo' in card) {
    const { url, width, height } = media.photo(card.photo);
    const content = { [contentWire.imageUrl]: url, [contentWire.width]: width, [contentWire.height]: height };
    return { kind: MessageBodyKind.picture, content };
  }
  if ('video' in card) {
    return { kind: MessageBodyKind.video, content: { [contentWire.url]: media.video(card.video).url } };
  }
  if ('coins' in card) {
    return {
      kind: MessageBodyKind.coins,
      content: { [contentWire.count]: card.coins, [contentWire.unit]: 1 },
    };
  }
  if ('activity' in card) {
    const content = {
      [contentWire.title]: card.activity,
      [contentWire.subtitle]: card.about,
      [contentWire.imageUrl]: media.photo(card.picture).url,
    };
    return { kind: MessageBodyKind.activity, content };
  }
  const room = rooms.hostedBy(from);
  const content = {
    [contentWire.roomId]: room?.id,
    [contentWire.title]: room?.title,
    [contentWire.subtitle]: card.invitation,
    [contentWire.imageUrl]: room?.cover.url,
  };
  return { kind: MessageBodyKind.room, content };
}
