import { roomDetailWire as detail } from '#data/wire.ts';
import { roomRequests as wire } from '#live_room/wire.ts';
import type { AnswerCall, AnswersOf } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import { pinnedGoalJson } from '../rooms/room_json.ts';
import { profileJson } from './profile_json.ts';

export const roomAnswers: AnswersOf = ({ world, rooms }) => {
  const roomOf = ({ params }: AnswerCall) => {
    const room = world.rooms.find(params.text(wire.roomId));
    if (!room) throw refuse(404, '直播已经结束');
    return room;
  };

  return {
    [wire.detailPath](call) {
      const room = roomOf(call);
      const [wish, otherWish] = world.rooms.gifts;
      return {
        ...profileJson(world, room.host, call.person),
        [detail.roomId]: room.id,
        [detail.host]: '127.0.0.1',
        [detail.port]: String(rooms.port),
        [detail.notices]: [{ [detail.id]: '1', [detail.title]: room.title, [detail.text]: room.notice }],
        [detail.wishes]: [wish, otherWish].map((gift, at) => ({
          [detail.name]: gift!.name,
          [detail.iconUrl]: gift!.iconUrl,
          [detail.count]: at + 1,
        })),
        [detail.qrText]: `live://room?id=${room.id}`,
        [detail.coverUrl]: room.cover.url,
      };
    },

    [wire.entryPath](call) {
      roomOf(call);
      return { [detail.lines]: [], [detail.effectsOff]: false, [detail.chatOff]: false };
    },

    [wire.goalPath]: (call) => ({ [detail.pinned]: pinnedGoalJson(roomOf(call)) }),

    [wire.callPath]: (call) => rooms.calls.snapshotOf(roomOf(call)),

    [wire.offerPath]: () => ({ [wire.offered]: false, [wire.seconds]: 300 }),
  };
};
