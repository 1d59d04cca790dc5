/*
 * Answers the chat requests from the world's conversations and pushes sent messages to the people
 * concerned. A message arrives in a sealed envelope, is checked against the session that sent it
 * and against the rules between the two people, and is then handed to the chats. Reading works in
 * pages by message id, so a client can ask for what came after the last one it has. Messages have
 * the same JSON shape in pushes, pages and conversation previews.
 */
import { BLOCKED_CODE, chatRequests as wire } from '#account/chat/wire.ts';
import { conversationWire, messageWire } from '#data/chat/wire.ts';
import { pushKinds } from '#realtime/pushed_messages.ts';
import { pushWire } from '#realtime/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';
import { openEnvelope } from '../gateway/open_envelope.ts';
import { refuse, WRONG_CALL } from '../gateway/refusal.ts';
import type { Message } from '../world/chats.ts';

const DEFAULT_SIZE = 100;

/**
 * The content pattern is the only one that lets an ampersand through, because message text may
 * contain one.
 */
const envelopeFields = {
  [wire.userId]: /[^&]+/,
  [wire.peerId]: /[^&]+/,
  [wire.category]: /\d+/,
  [wire.kind]: /\d+/,
  [wire.content]: /.+/,
  [wire.token]: /[^&]+/,
};

/**
 * People appear under their alias ids here, and the time is cut to whole seconds.
 */
const messageJson = ({ id, from, to, kind, content, at }: Message) => ({
  [messageWire.id]: id,
  [messageWire.sender]: from.aliasId,
  [messageWire.receiver]: to.aliasId,
  [messageWire.category]: 2,
  [messageWire.kind]: kind,
  [messageWire.content]: content,
  [messageWire.time]: Math.floor(at.getTime() / 1000),
});

export const chatAnswers: AnswersOf = ({ world: { people, chats }, pushes, deployment }) => {
  // Registered once, when the answers are built, and not per request.
  chats.sent.listen((message) => {
    const pushed = { [pushWire.kind]: pushKinds.chatMessage, [wire.message]: messageJson(message) };
    // The sender gets it too, for their other devices, and because the service writes some messages in their name.
    for (const { id } of new Set([message.to, message.from])) pushes.emit({ personId: id, message: pushed });
  });

  const personOf = (id: string) => {
    const found = people.find(id);
    if (!found) throw refuse(404, '找不到这个人');
    return found;
  };

  return {
    [wire.conversationsPath]: ({ person }) => ({
      [wire.items]: chats.conversationsOf(person).map(({ peer, messages, readUpTo }) => ({
        [conversationWire.peerId]: peer.aliasId,
        [conversationWire.lastMessage]: messageJson(messages.at(-1)!),
        [conversationWire.readUpTo]: readUpTo,
      })),
    }),

    [wire.messagesPath]({ params, person }) {
      const { messages } = chats.conversation(person, personOf(params.text(wire.peerId)));
      const after = params.optionalInt(wire.after) ?? 0;
      const size = params.optionalInt(wire.size) ?? DEFAULT_SIZE;
      // The bound is exclusive: with ids 3, 5 and 9, after 3 and size 1 give only 5. Without a
      // bound the page starts at the first id above 0.
      const page = messages.filter(({ id }) => id > after).slice(0, size);
      return { [wire.items]: page.map(messageJson) };
    },

    [wire.readPath]: ({ params, person }) =>
      chats.markRead(person, personOf(params.text(wire.peerId)), params.int(wire.messageId)),

    [wire.removedPath]({ params, person }) {
      const { removedIds } = chats.conversation(person, personOf(params.text(wire.peerId)));
      const upTo = params.int(wire.upTo);
      // Keeps the end of the list: removed ids 2, 4, 7 and 9 with upTo 8 and size 2 give 4 and 7.
      return { [wire.ids]: removedIds.filter((id) => id <= upTo).slice(-params.int(wire.size)) };
    },

    [wire.deletePath]: ({ params, person }) => chats.forget(person, personOf(params.text(wire.peerId))),

    [wire.accessPath]({ params, person }) {
      const peer = personOf(params.text(wire.userId));
      // A block is tested first, so a blocked person is not asked for a gift that would not help.
      // The send request tests the same two conditions itself, so a new rule belongs in both
      // places.
      if (people.blocks(peer, person)) {
        return { [wire.allowed]: false, [wire.reason]: '对方设置了不接收你的消息' };
      }
      if (chats.waitsForGift(person, peer)) {
        return { [wire.allowed]: false, [wire.reason]: '送一份礼物，就能开始聊天', [wire.leastCoins]: 1 };
      }
      return { [wire.allowed]: true, [wire.reason]: '' };
    },

    [wire.sendPath]({ params, person, token }) {
      const sealed = openEnvelope(params.text(wire.envelope), deployment.envelope, envelopeFields);
      // The token and user inside the envelope must match the session of the request; otherwise
      // one person could send in another's name. An unknown user id is refused with 404 by
      // personOf.
      if (sealed[wire.token] !== token || personOf(sealed[wire.userId]) !== person) {
        throw refuse(WRONG_CALL, '发送者不对');
      }
      const peer = personOf(sealed[wire.peerId]);
      if (people.blocks(peer, person) || chats.waitsForGift(person, peer)) {
        throw refuse(BLOCKED_CODE, '对方拒收了你的消息');
      }
      const { id } = chats.send(person, peer, sealed[wire.content], Number(sealed[wire.kind]));
      return { [wire.messageId]: id };
    },
  };
};
