/*
 * Answers the inbox: one list of senders with their latest notice, and one list of the notices of
 * a single sender. Both pass a notice through describe, which turns its content into a body and
 * the two kind numbers, and each list uses its own number. Opening a sender's list also marks it
 * as read, which the unread count of the first list reflects.
 */
import { inboxRequests } from '#account/wire.ts';
import { InboxEntryKind } from '#data/chat/inbox_entry.ts';
import { inboxEntryWire as entryWire } from '#data/chat/wire.ts';
import { senderMessageWire as wire } from '#screens/inbox/wire.ts';
import { type AnswersOf, pageJson } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import { webPageUrl } from '../web_pages/addresses.ts';
import type { Notice } from '../world/notices.ts';

const entryKinds = { messages: InboxEntryKind.sender.code, help: InboxEntryKind.help.code };

export const inboxAnswers: AnswersOf = ({ world: { notices, media }, deployment }) => {
  /** The list of senders and the list of messages use different numbers for the same kind of content. */
  const describe = ({ content }: Notice) => {
    // Must be tested before the plain text case, because page content carries a text as well and
    // would otherwise lose its title and link.
    if ('page' in content) {
      const { title, text, page, label, when } = content;
      const link = webPageUrl(deployment, page);
      const body = {
        [wire.title]: title,
        [wire.text]: text,
        [wire.link]: link,
        [wire.label]: label,
        [wire.timeText]: when,
      };
      return { previewKind: 5, kind: 2, body };
    }
    if ('text' in content) return { previewKind: 0, kind: 1, body: { [wire.text]: content.text } };
    if ('photo' in content) {
      const { url, width, height } = media.photo(content.photo);
      return {
        previewKind: 1,
        kind: 3,
        body: { [wire.url]: url, [wire.width]: width, [wire.height]: height },
      };
    }
    if ('video' in content) {
      const { url, cover } = media.video(content.video);
      return { previewKind: 7, kind: 4, body: { [wire.url]: url, [wire.coverUrl]: cover.url } };
    }
    // Content of another shape still gets an entry, with an empty body, instead of failing the
    // whole list.
    return { previewKind: 90, kind: -1, body: {} };
  };

  return {
    [inboxRequests.entriesPath]: ({ person }) => ({
      [inboxRequests.entries]: notices.senders.map((sender) => {
        // Relies on each sender having at least one notice, the newest at the end.
        const latest = sender.notices.at(-1)!;
        const { previewKind, body } = describe(latest);
        return {
          [entryWire.id]: sender.id,
          [entryWire.kind]: entryKinds[sender.leadsTo],
          [entryWire.title]: sender.title,
          [entryWire.iconUrl]: sender.iconUrl,
          [entryWire.time]: latest.at.toISOString(),
          [entryWire.latest]: { [entryWire.kind]: previewKind, [entryWire.content]: body },
          [entryWire.unreadCount]: notices.unreadCount(person, sender),
        };
      }),
    }),

    [wire.path]({ params, person }) {
      const sender = notices.senders.find(({ id }) => id === params.int(wire.senderId));
      if (!sender) throw refuse(404, '找不到这个发送者');
      // Marks the sender as read whichever page is requested.
      notices.markRead(person, sender);
      // toReversed returns a copy, so the newest come first while the stored order, on which the
      // latest notice depends, stays as it is.
      return pageJson(params, sender.notices.toReversed(), (notice) => {
        const { kind, body } = describe(notice);
        const sentAt = Math.floor(notice.at.getTime() / 1000);
        // A notice with its own time text sends no timestamp; that text is already in the body.
        const time = 'when' in notice.content ? null : sentAt;
        return { [wire.id]: notice.id, [wire.kind]: kind, [wire.time]: time, ...body };
      });
    },
  };
};
