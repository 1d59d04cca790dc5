/*
 * Lists the room topics and lets a person hide a host from their rooms.
 */
import { accountRequests } from '#account/wire.ts';
import { feedEntryWire } from '#data/rooms/wire.ts';
import { feedRequests as wire } from '#screens/feed/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';
import { roomTopics } from '../world/seeds/room_topics.ts';

export const feedAnswers: AnswersOf = ({ world }) => ({
  [accountRequests.roomTopicsPath]: () =>
    roomTopics.map(({ id, name }) => ({ [feedEntryWire.topicId]: id, [feedEntryWire.topicName]: name })),

  [wire.hidePath]({ params, person }) {
    const host = world.people.find(params.text(wire.userId));
    // An unknown id is ignored, so the request succeeds without hiding anybody.
    if (host) world.rooms.hide(person, host);
  },
});
