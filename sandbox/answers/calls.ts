import { voiceClipWire } from '#data/wire.ts';
import { callWire as wire } from '#realtime/calls/wire.ts';
import { callIdOf, otherOf, priceOf } from '../calls/call_desk.ts';
import { type AnswerCall, type AnswersOf, pageJson } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import type { VoiceRecording } from '../world/media_library.ts';
import type { Person } from '../world/people.ts';
import { profileJson } from './profile_json.ts';

const ALIVE_INTERVAL_S = 5;

const voiceClipJson = ({ url, seconds }: VoiceRecording) => ({
  [voiceClipWire.url]: url,
  [voiceClipWire.seconds]: seconds,
});

export const callAnswers: AnswersOf = ({ world, calls }) => {
  const entryJson = (person: Person, viewer: Person) => ({
    [wire.id]: callIdOf(person),
    [wire.owner]: profileJson(world, person, viewer),
    [wire.isLive]: world.rooms.hostedBy(person) !== undefined,
    [wire.price]: priceOf(person),
    [wire.caption]: person.signature,
    // Every other host shows their room instead.
    [wire.videoUrl]:
      callIdOf(person) % 2 || !world.rooms.hostedBy(person) ? world.rooms.streamOf(person).url : null,
    [wire.voiceClip]: voiceClipJson(world.media.voiceOf(person.level)),
  });
  const personOf = ({ params }: AnswerCall, key: string) => {
    const found = world.people.find(params.text(key));
    if (!found) throw refuse(404, '找不到这个人');
    return found;
  };
  const callOf = ({ person, params }: AnswerCall, key = wire.id) => {
    const found = calls.find(person, params.int(key));
    if (!found) throw refuse(404, '通话已经结束');
    return found;
  };

  return {
    [wire.entriesPath]({ params, person }) {
      const hosts = world.rooms.all.map(({ host }) => host);
      const others = world.people.all.filter((one) => one.online && callIdOf(one) % 4 === 0);
      const callees = [...new Set([...hosts, ...others])].filter((callee) => callee !== person);
      return pageJson(params, callees, (callee) => entryJson(callee, person));
    },

    [wire.somebodyPath]({ person }) {
      const hosts = world.rooms.all.map(({ host }) => host).filter((host) => host !== person);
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
      if (person.coins < priceOf(callee)) throw refuse(24003, '金币不够，先充值吧');
      const deadline = calls.ask({
        key: params.text(wire.key),
        from: person,
        to: callee,
        withVideo: params.flag(wire.withVideo),
      });
      return { [wire.deadline]: Math.floor(deadline / 1000), [wire.aliveInterval]: ALIVE_INTERVAL_S };
    },
    [wire.alivePath]: () => {},
    [wire.closePath]: ({ params }) => calls.takeBack(params.text(wire.key)),

    [wire.channelPath](call) {
      const found = callOf(call);
      return {
        ...profileJson(world, otherOf(found, call.person), call.person),
        [wire.roomId]: found.room.id,
        [wire.channelId]: found.room.id,
        [wire.address]: calls.address,
      };
    },
    [wire.tokenPath](call) {
      const found = calls.find(call.person, callIdOf(personOf(call, wire.userId)));
      if (!found) throw refuse(404, '通话已经结束');
      return { [wire.token]: calls.tokenFor(found) };
    },
    [wire.joinedPath](call) {
      callOf(call).begunAt ??= Date.now();
    },
    [wire.endPath](call) {
      const found = calls.find(call.person, call.params.int(wire.callId));
      return { [wire.seconds]: found ? calls.end(found, call.person) : call.params.int(wire.seconds) };
    },
  };
};
