/*
 * Answers the requests around private calls: listing callees, showing one with a price, opening a
 * call, keeping it alive and ending it. The calls object holds the state of the calls, while this
 * code checks who may call and shapes the replies. Showing an entry and opening a call are linked
 * through toldFree, which remembers that a viewer last saw a price of 0. Opening then tells a
 * caller who has stopped waiting from an ordinary paid call.
 */
import { voiceClipWire } from '#data/wire.ts';
import { callWire as wire } from '#realtime/calls/wire.ts';
import { ALIVE_INTERVAL_S, callIdOf, otherOf } from '../calls/private_calls.ts';
import { type AnswerCall, type AnswersOf, pageJson } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import type { VoiceRecording } from '../world/media_library.ts';
import type { Person } from '../world/people.ts';
import { profileJson } from './profile_json.ts';

const voiceClipJson = ({ url, seconds }: VoiceRecording) => ({
  [voiceClipWire.url]: url,
  [voiceClipWire.seconds]: seconds,
});

export const callAnswers: AnswersOf = ({ world, calls, rooms, sessions }) => {
  /** The pairs of viewer and callee for whom the last price shown was 0. */
  const toldFree = new Set<string>();
  // The order matters: the viewer comes first, so the same two people in swapped roles make a
  // different key.
  const pairOf = (viewer: Person, person: Person) => `${viewer.id} ${person.id}`;
  /** The person who requested the call first pays for it. */
  const priceFor = (viewer: Person, person: Person) => {
    const free = calls.asks(person, viewer);
    // Runs for every price shown, so a later paid price removes the pair again.
    toldFree[free ? 'add' : 'delete'](pairOf(viewer, person));
    return free ? 0 : calls.presentPriceOf(person);
  };
  const entryJson = (person: Person, viewer: Person) => ({
    ...profileJson(world, person, viewer),
    ...voiceClipJson(world.media.voiceOf(person.level)),
    [wire.id]: callIdOf(person),
    [wire.isLive]: world.rooms.hostedBy(person) !== undefined,
    [wire.price]: priceFor(viewer, person),
    [wire.caption]: person.signature,
    // Every second host shows their room instead.
    [wire.videoUrl]: callIdOf(person) % 2 || !world.rooms.hostedBy(person) ? person.filmUrl : null,
  });
  const personOf = ({ params }: AnswerCall, key: string) => {
    const found = world.people.find(params.text(key));
    if (!found) throw refuse(404, '找不到这个人');
    return found;
  };
  // Looks the id up among the calls of the requesting person, so an id alone is not enough to
  // reach a call.
  const callOf = ({ person, params }: AnswerCall, key = wire.id) => {
    const found = calls.find(person, params.int(key));
    if (!found) throw refuse(404, '通话已经结束');
    return found;
  };

  return {
    [wire.entriesPath]({ params, person }) {
      const { all } = world.people;
      const signedIn = all.filter((one) => sessions.has(one)); // first, so that two developers find each other
      // Takes a quarter of the ids: an online person with call id 8 is listed, one with 10 is not.
      const others = all.filter((one) => one.online && callIdOf(one) % 4 === 0);
      // A Set keeps the first place of each person, so someone who is both signed in and listed as
      // a host stays at the front and appears once.
      const callees = [...new Set([...signedIn, ...rooms.offers.listed, ...others])].filter(
        (callee) => callee !== person,
      );
      return pageJson(params, callees, (callee) => entryJson(callee, person));
    },

    [wire.somebodyPath]({ person }) {
      const hosts = rooms.offers.listed.filter((host) => host !== person);
      // With no hosts the index is 0 and the element undefined, which leads to the refusal below.
      const somebody = hosts[Math.floor(Math.random() * hosts.length)];
      if (!somebody) throw refuse(404, '现在没有人接通话');
      return entryJson(somebody, person);
    },

    [wire.entryPath]: (call) => entryJson(personOf(call, wire.id), call.person),

    [wire.openPath](call) {
      const { person, params } = call;
      const callee = personOf(call, wire.id);
      if (callee === person) throw refuse(24001, '不能和自己通话');
      if (world.people.blocks(callee, person)) throw refuse(24002, '对方暂时不接通话');
      // True while the callee is asking this person. It waives the checks below, but not the block
      // above.
      const accepts = calls.asks(callee, person);
      // The delete both tests and clears the mark, so this refusal comes once per free price
      // shown. A second attempt goes on to the ordinary checks and may cost coins.
      if (!accepts && toldFree.delete(pairOf(person, callee))) throw refuse(24004, '对方已经没有在等了');
      // A callee with a session can be asked even when the offers refuse, since somebody is there
      // to answer.
      if (!accepts && rooms.offers.refuses(callee) && !sessions.has(callee)) {
        throw refuse(24002, '主播现在不接通话了');
      }
      if (!accepts && person.coins < calls.presentPriceOf(callee)) throw refuse(24003, '金币不够，先充值吧');
      const deadline = calls.ask({
        key: params.text(wire.key),
        from: person,
        to: callee,
        withVideo: params.flag(wire.withVideo),
      });
      // The deadline is sent in whole seconds, rounded down: 61,900 becomes 61.
      return { [wire.deadline]: Math.floor(deadline / 1000), [wire.aliveInterval]: ALIVE_INTERVAL_S };
    },
    [wire.alivePath]: ({ person }) => calls.hear(person),
    [wire.closePath]: ({ params }) => calls.takeBack(params.text(wire.key)),

    [wire.channelPath](call) {
      const found = callOf(call);
      return {
        ...profileJson(world, otherOf(found, call.person), call.person),
        [wire.roomId]: found.room.id,
        [wire.channelId]: found.room.id,
      };
    },
    [wire.tokenPath](call) {
      // This request names the other person instead of the call, so the call id is derived from
      // them.
      const found = calls.find(call.person, callIdOf(personOf(call, wire.userId)));
      if (!found) throw refuse(404, '通话已经结束');
      return { [wire.token]: calls.tokenFor(found, call.person) };
    },
    [wire.joinedPath](call) {
      calls.join(callOf(call), call.person);
    },
    [wire.endPath]({ params, person }) {
      const found = calls.find(person, params.int(wire.callId));
      const seconds = params.int(wire.seconds);
      // A call that is no longer found is not refused here: the client gets its own count of
      // seconds back.
      return { [wire.seconds]: found ? calls.end(found, person, seconds) : seconds };
    },
  };
};
