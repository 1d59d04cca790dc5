import { roomMessageWire, roomUserWire as wire } from '#data/wire.ts';
import { roomEventListWire as eventWire } from '#live_room/wire.ts';
import { nameDecorationOf } from '../answers/profile_json.ts';
import type { Person } from '../world/people.ts';
import type { Gift, Room, RoomLine } from '../world/rooms.ts';

const EVENT_GOAL = 50_000;

/** How far the room has come in the fair. */
export function roomEventItemJson(room: Room, iconUrl: string) {
  return {
    [eventWire.eventId]: 1,
    [eventWire.visible]: true,
    [eventWire.eventType]: 1,
    [eventWire.title]: '点灯',
    [eventWire.iconUrl]: iconUrl,
    [eventWire.reached]: Math.min(EVENT_GOAL, room.coins),
    [eventWire.goal]: EVENT_GOAL,
    [eventWire.place]: 0,
    [eventWire.level]: 1,
    [eventWire.points]: room.coins,
  };
}

/** What every room is asked for today, in coins. */
const aims = [
  { name: '收到五千热度', goal: 5000 },
  { name: '收到一万热度', goal: 10_000 },
  { name: '收到三万热度', goal: 30_000 },
];

export const reachedAims = (coins: number) => aims.filter(({ goal }) => coins >= goal).length;

export const roomAimsJson = ({ coins }: Room) =>
  aims.map(({ name, goal }, at) => ({
    [eventWire.aimId]: at + 1,
    [eventWire.aimName]: name,
    [eventWire.aimState]: coins >= goal ? 2 : 1,
  }));

/** A person as a room server tells of one. */
export function roomPersonJson(person: Person) {
  return {
    [wire.userId]: person.id,
    [wire.avatarUrl]: person.avatarUrl,
    [wire.displayName]: person.name,
    [wire.nameDecorationId]: nameDecorationOf(person),
    [wire.level]: person.level,
    [wire.grade]: Math.floor(person.level / 8),
    [wire.vip]: person.level > 30,
    [wire.priorityScore]: person.level,
    [wire.listed]: true,
    [wire.rankLevel]: Math.max(0, person.level - 37),
    [wire.bubbleId]: person.level > 30 ? 1 : null,
    [wire.entranceEffectId]: person.level > 33 ? 1 : null,
  };
}

export function roomLineJson({ id, person, text, to }: RoomLine) {
  const { lineId, targetId, targetName } = roomMessageWire;
  return {
    ...roomPersonJson(person),
    [lineId]: id,
    [roomMessageWire.text]: text,
    ...(to && { [targetId]: to.id, [targetName]: to.name }),
  };
}

export function roomGiftJson(room: Room, person: Person, gift: Gift, count: number) {
  return {
    ...roomPersonJson(person),
    [roomMessageWire.giftId]: gift.id,
    [roomMessageWire.giftName]: gift.name,
    [roomMessageWire.giftCount]: count,
    [roomMessageWire.giftKind]: 0,
    [roomMessageWire.receiverId]: room.host.id,
  };
}
