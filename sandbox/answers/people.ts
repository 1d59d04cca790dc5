/*
 * Answers calls about people and the rooms they host: profiles, following, blocking, suggestions,
 * room lists, playback and payment for entry. The handlers share the world of one sandbox, and the
 * people who have paid for entry are remembered in the closure, so that memory lasts as long as
 * this set of answers. Paged lists go through `pageJson` with a function that turns one entry into
 * JSON for the calling person. `roomJson` and `suggestedTo` are exported because the search
 * answers build on them too.
 */
import { accountRequests as wire } from '#account/wire.ts';
import { listedProfileWire } from '#data/people/wire.ts';
import { playbackWire } from '#data/posts/wire.ts';
import { feedEntryWire } from '#data/rooms/wire.ts';
import { type AnswerCall, type AnswersOf, pageJson } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import type { Sandbox } from '../sandbox.ts';
import { streamAddress } from '../streams/live_streams.ts';
import type { Person } from '../world/people.ts';
import type { Room } from '../world/rooms.ts';
import { roomTopics } from '../world/seeds/room_topics.ts';
import type { World } from '../world/world.ts';
import { profileJson, profilePageJson } from './profile_json.ts';

/** In coins. */
const ENTRY_PRICE = 30;

/**
 * A room's position in this list is sent as its category index, so a new order changes what
 * clients receive. A category that is not listed gives -1.
 */
const categories = ['聊天', '音乐', '户外', '美食', '手艺'];

/** A room as an entry of the room lists. */
export const roomJson =
  ({ world, rooms }: Pick<Sandbox, 'world' | 'rooms'>, viewer: Person) =>
  (room: Room) => ({
    ...profileJson(world, room.host, viewer),
    [feedEntryWire.roomId]: room.id,
    // Chat rooms have sound only.
    [feedEntryWire.kind]: room.category === '聊天' ? 1 : 0,
    [feedEntryWire.title]: room.title,
    [feedEntryWire.coverUrl]: room.cover.url,
    [feedEntryWire.category]: room.category,
    [feedEntryWire.categoryIndex]: categories.indexOf(room.category),
    [feedEntryWire.topicId]: roomTopics.find(({ rooms }) => rooms.includes(Number(room.id) - 9001))?.id,
    [feedEntryWire.tagged]: room.audience.size > 18,
    [feedEntryWire.audienceCount]: room.audience.size,
    [feedEntryWire.inContest]: rooms.contests.isRunning(room),
    [feedEntryWire.hasBoxes]: rooms.boxes.isWaiting(room),
  });

export const peopleAnswers: AnswersOf = (sandbox) => {
  const { world, switches } = sandbox;
  const { people, rooms } = world;
  /** The last room in the lists has a price. */
  const paidRoom = rooms.all.at(-1);
  // Filled by the payment call and read by the playback call. It holds people and not pairs of
  // person and room, which is enough because a single room has a price.
  const admitted = new Set<Person>();
  // Computed at each use, so the price follows whatever `presentPrice` returns at that moment.
  const entryPrice = () => switches.presentPrice(ENTRY_PRICE);

  // Ends the call with 404 for an unknown id, so the handlers can use the result without a check.
  const personOf = (id: string) => {
    const found = people.find(id);
    if (!found) throw refuse(404, '找不到这个人');
    return found;
  };

  const listedJson = (other: Person, viewer: Person) => ({
    ...profileJson(world, other, viewer),
    [listedProfileWire.room]: { [listedProfileWire.roomId]: rooms.hostedBy(other)?.id },
  });

  /** Applies a change to one or several people. Refuses the call if it changed nothing. */
  const relate =
    (change: typeof people.follow, already: string) =>
    ({ params, person }: AnswerCall) => {
      // All ids are resolved before the first change, so one unknown id in the list means that
      // nobody is changed.
      const others = params.texts(wire.userId).map(personOf);
      // `change` is a method taken off `people`, so it needs `people` passed as `this`. The filter
      // runs it on each person for its effect and keeps those for whom it reported a change.
      const changed = others.filter((other) => change.call(people, person, other));
      // One real change is enough: of three ids, two may already be followed and the call still
      // succeeds. An empty list of ids is refused as well.
      if (changed.length === 0) throw refuse(13021, already);
    };

  return {
    [wire.profilePath]: ({ params, person }) =>
      profilePageJson(world, personOf(params.text(wire.userId)), person),

    [wire.profilesPath]({ params, person }) {
      // Unknown ids are dropped here instead of refused: three ids with one unknown give two
      // profiles.
      const found = params.texts(wire.aliasIds).flatMap((id) => people.find(id) ?? []);
      return found.map((other) => profileJson(world, other, person));
    },

    [wire.followPath]: relate(people.follow, '已经关注了'),
    [wire.unfollowPath]: relate(people.unfollow, '还没有关注'),

    [wire.followedPath]: ({ params, person }) =>
      pageJson(params, people.followedBy(person), (other) => listedJson(other, person)),

    [wire.followersPath]: ({ params, person }) =>
      pageJson(params, people.followersOf(person), (other) => profileJson(world, other, person)),

    [wire.blockPath]: ({ params, person }) => people.block(person, personOf(params.text(wire.userId))),
    [wire.unblockPath]: ({ params, person }) => people.unblock(person, personOf(params.text(wire.userId))),

    [wire.blockedPath]: ({ params, person }) =>
      pageJson(params, [...people.blockedBy(person)], (other) => profileJson(world, other, person)),

    [wire.suggestedPath]: ({ params, person }) =>
      pageJson(params, suggestedTo(world, person), (other) => listedJson(other, person)),

    [wire.roomsPath]: ({ params, person }) =>
      pageJson(params, rooms.shownTo(person), roomJson(sandbox, person)),

    [wire.followedRoomsPath]({ params, person }) {
      const followed = rooms.ofOthers(person).filter(({ host }) => people.follows(person, host));
      return pageJson(params, followed, roomJson(sandbox, person));
    },

    [wire.hostedRoomPath]: ({ params }) => ({
      [wire.roomId]: rooms.hostedBy(personOf(params.text(wire.userId)))?.id,
    }),

    [wire.removedRoomsPath]({ params }) {
      const since = params.int(wire.removedSince);
      // Each entry pairs a room's id with the time it closed. A room closed exactly at `since` is
      // included, so asking again with the same time leaves no gap.
      return [...rooms.closedAt].flatMap(([id, at]) => (at.getTime() >= since ? [id] : []));
    },

    [wire.playbackPath]({ params, person }) {
      const room = rooms.find(params.text(wire.roomId));
      if (!room) throw refuse(404, '直播已经结束');
      // The entry field carries a price only for the last room and only until the person has paid.
      // `paidRoom` was picked when the answers were created and is compared by identity, so a room
      // added later does not take over the price.
      return {
        [playbackWire.id]: room.id,
        [playbackWire.streamUrl]: streamAddress(room),
        [playbackWire.available]: true,
        [playbackWire.muted]: 0,
        [playbackWire.kind]: 0,
        [playbackWire.owner]: profileJson(world, room.host, person),
        [playbackWire.entry]:
          room === paidRoom && !admitted.has(person) ? { [playbackWire.price]: entryPrice() } : null,
      };
    },

    [wire.payEntryPath]({ person }) {
      // Paying again succeeds without taking any coins.
      if (admitted.has(person)) return;
      // At a present price of 30, a person with 30 coins gets in and keeps 0, while one with 29 is
      // refused before anything changes.
      if (person.coins < entryPrice()) throw refuse(16002, '余额不足');
      person.coins -= entryPrice();
      admitted.add(person);
    },
  };
};

/** People whom somebody does not follow yet, those with an open room first. */
export function suggestedTo({ people, rooms }: World, person: Person): Person[] {
  const strangers = people.all.filter((other) => other !== person && !people.follows(person, other));
  const isHost = (other: Person) => rooms.hostedBy(other) !== undefined;
  // Both filters keep the order of `people.all`. Of A, B and C, where only C has a room, this
  // gives C, A, B.
  return [...strangers.filter(isHost), ...strangers.filter((other) => !isHost(other))];
}
