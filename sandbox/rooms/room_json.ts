/*
 * Builds the objects that describe rooms, their goals, fans, people, chat lines and gifts, under
 * the key names of the wire modules. The functions keep no state: they compute each value from the
 * room, person or world they are given, often by arithmetic on ids and levels, so that equal input
 * gives equal ranks and fans. `roomPersonJson` is the base for messages: chat lines and gifts
 * spread its fields and add their own.
 */
import { charactersOf } from '#core/characters.ts';
import { roomUserWire as wire } from '#data/people/wire.ts';
import { roomDetailWire as detail, roomMessageWire } from '#data/rooms/wire.ts';
import { roomEventListWire as eventWire } from '#live_room/wire.ts';
import {
  badgeOf,
  bubbleOf,
  cardSkinOf,
  frameOf,
  gradeOf,
  hostLevelOf,
  isMember,
  nameDecorationOf,
  nobleRankOf,
  vipLevelOf,
} from '../answers/profile_json.ts';
import type { Person } from '../world/people.ts';
import type { Gift, Room, RoomLine } from '../world/rooms.ts';
import type { World } from '../world/world.ts';

const EVENT_GOAL = 50_000;

/** The room's progress in the fair. */
export function roomEventItemJson(room: Room, iconUrl: string) {
  // Only the reached amount stops at the goal: a room with 62,000 coins reports 50,000 reached but
  // 62,000 points.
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

/** The daily goals of every room, in coins. */
const aims = [
  { name: '收到五千热度', goal: 5000 },
  { name: '收到一万热度', goal: 10_000 },
  { name: '收到三万热度', goal: 30_000 },
];

/**
 * A goal met exactly counts: 10,000 coins reach two aims, 9,999 only one.
 */
export const reachedAims = (coins: number) => aims.filter(({ goal }) => coins >= goal).length;

/**
 * With 12,000 coins the states are 2, 2 and 1. Ids follow the position in `aims`, so reordering
 * that list would change them.
 */
export const roomAimsJson = ({ coins }: Room) =>
  aims.map(({ name, goal }, at) => ({
    [eventWire.aimId]: at + 1,
    [eventWire.aimName]: name,
    [eventWire.aimState]: coins >= goal ? 2 : 1,
  }));

/** The badge of a room's fans, and the level of each: every third person is one. */
export function roomFansJson({ people }: World, { id, host }: Room) {
  // Room 4 and person 5 add up to 9, which makes that person a fan. Ids must be numeric strings:
  // another id would give NaN, which never equals 0. The host is left out even if the sum fits.
  const fans = people.all.filter((person) => person !== host && (Number(id) + Number(person.id)) % 3 === 0);
  // Fan levels run from 1 to 12 and wrap around: a person of level 23 gets 12, one of level 24
  // gets 1. The label uses the last two characters of the host's name, or the whole name if it is
  // shorter.
  return {
    [detail.label]: `${charactersOf(host.name).slice(-2).join('')}家`,
    [detail.tier]: 1 + (Number(id) % 3),
    [detail.levels]: Object.fromEntries(fans.map((fan) => [fan.id, 1 + (fan.level % 12)])),
  };
}

/** The ranks that a person has earned in rooms: few are knights, every third one is a friend. */
const ranksJson = ({ id, level }: Person) => ({
  [wire.rankLevel]: Math.min(3, Math.max(0, level - 35)),
  [wire.rankBonus]: level > 35 ? Number(id) % 3 : 0,
  [wire.rankPoints]: Number(id) % 3 === 0 ? level % 11 : 0,
  [wire.rankLasting]: level > 27,
  [wire.honorCount]: { 28: 1, 30: 2, 33: 3 }[level] ?? 0,
});

/** A person in the format of the room server. */
export function roomPersonJson(world: World, person: Person) {
  // Hosting a room is what sets both the certified mark and the title below.
  const hosts = world.rooms.hostedBy(person) !== undefined;
  return {
    ...ranksJson(person),
    [wire.userId]: person.id,
    [wire.avatarUrl]: person.avatarUrl,
    [wire.displayName]: person.name,
    [wire.nameDecorationId]: nameDecorationOf(person),
    [wire.level]: person.level,
    [wire.grade]: gradeOf(person),
    [wire.hostLevel]: hostLevelOf(world, person),
    [wire.nobleId]: nobleRankOf(person),
    [wire.cardSkinId]: cardSkinOf(person),
    [wire.badgeId]: badgeOf(person),
    [wire.worn]: [{ [wire.wornKind]: 1, [wire.wornId]: frameOf(person) }],
    [wire.vip]: isMember(person),
    [wire.vipLevel]: vipLevelOf(person),
    [wire.certified]: hosts,
    [wire.title]: hosts ? '掌灯人' : null,
    [wire.masked]: person.masked,
    [wire.priorityScore]: person.level,
    [wire.orderWeight]: Number(person.id) % 10,
    [wire.listed]: true,
    [wire.bubbleId]: bubbleOf(person),
    [wire.entrance]: { [wire.bannerId]: person.level > 35 ? 1 : null },
    [wire.entranceEffectId]: person.level > 33 ? 1 : null,
  };
}

export function roomLineJson(world: World, { id, person, text, to, link }: RoomLine) {
  const { lineId, targetId, targetName, targetMasked, targetSkinId } = roomMessageWire;
  const { officialId, noticeId, linkStart, linkEnd } = roomMessageWire;
  // The sender of lines without a person. Its id depends on whether the line carries a link.
  const service = { [wire.userId]: link ? officialId : noticeId, [wire.displayName]: '系统消息' };
  // The link is appended to the text between two markers. The target's fields appear only when the
  // line is addressed to someone; otherwise the keys are absent, not null.
  return {
    ...(person ? roomPersonJson(world, person) : service),
    [lineId]: id,
    [roomMessageWire.text]: link ? text + linkStart + link + linkEnd : text,
    ...(to && {
      [targetId]: to.id,
      [targetName]: to.name,
      [targetMasked]: to.masked,
      [targetSkinId]: cardSkinOf(to),
    }),
  };
}

/**
 * The sender's fields come first, so a gift field would win if two keys were equal. The receiver
 * is the room's host, whoever gives.
 */
export function roomGiftJson(world: World, room: Room, person: Person, gift: Gift, count: number) {
  return {
    ...roomPersonJson(world, person),
    [roomMessageWire.giftId]: gift.id,
    [roomMessageWire.giftName]: gift.name,
    [roomMessageWire.giftCount]: count,
    [roomMessageWire.giftKind]: 0,
    [roomMessageWire.receiverId]: room.host.id,
    [roomMessageWire.note]: gift.isTask ? '又一盏廊灯亮了，一起来点灯' : null,
  };
}
