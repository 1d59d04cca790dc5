/*
 * Keeps the service's notices by sender and works out how many a person has not read. The
 * constructor fills the senders from the seeds through `send`, as for later notices. What a person
 * has read is one id per sender, not a flag on each notice, so ids must rise in the order of
 * sending.
 */
import type { MediaLibrary } from './media_library.ts';
import type { Person } from './people.ts';
import { type NoticeContent, type SeededSender, seededSenders } from './seeds/notices.ts';

export interface Notice {
  /** Increases with every notice. */
  readonly id: number;
  readonly content: NoticeContent;
  readonly at: Date;
}

interface NoticeSender extends Pick<SeededSender, 'title' | 'leadsTo'> {
  readonly id: number;
  readonly iconUrl: string;
  /** The latest last. */
  readonly notices: Notice[];
}

const MINUTE = 60_000;

/** The service's notices to everybody, by sender. */
export class Notices {
  readonly senders: readonly NoticeSender[];
  private lastId = 0;
  /** The last notice of each sender that counts as read at the start. */
  private readonly readAtFirst = new Map<NoticeSender, number>();
  private readonly readBy = new Map<Person, Map<NoticeSender, number>>();

  constructor(media: MediaLibrary, now = Date.now()) {
    this.senders = seededSenders.map((seed, number) => {
      const sender: NoticeSender = {
        id: number + 1,
        title: seed.title,
        leadsTo: seed.leadsTo,
        iconUrl: media.senderUrl(seed.sign),
        notices: [],
      };
      for (const [at, content] of seed.notices.entries()) {
        // The last notice is the newest: with three notices, `minutesAgo` 10 and `every` 60, they
        // are 130, 70 and 10 minutes old.
        const minutes = seed.minutesAgo + (seed.notices.length - 1 - at) * seed.every;
        this.send(sender, content, new Date(now - minutes * MINUTE));
      }
      // With three notices and `unread` 1, `at(-2)` picks the second, so one stays unread. If
      // `unread` covers them all, the result is 0, below every id.
      this.readAtFirst.set(sender, sender.notices.at(-1 - seed.unread)?.id ?? 0);
      return sender;
    });
  }

  send(sender: NoticeSender, content: NoticeContent, at = new Date()): void {
    sender.notices.push({ id: ++this.lastId, content, at });
  }

  unreadCount(person: Person, sender: NoticeSender): number {
    const readUpTo = this.readBy.get(person)?.get(sender) ?? this.readAtFirst.get(sender) ?? 0;
    return sender.notices.filter(({ id }) => id > readUpTo).length;
  }

  markRead(person: Person, sender: NoticeSender): void {
    const read = this.readBy.get(person) ?? new Map<NoticeSender, number>();
    // `lastId` may belong to another sender's notice, but none of this sender's has a higher id.
    this.readBy.set(person, read.set(sender, this.lastId));
  }
}
