/*
 * Answers calls about a live room: its details, entry, contest, givers, boxes and menus. Handlers
 * that need the room pass their whole call to `roomOf`, which reads the room id and ends the call
 * with 404 if the room is gone. The room and its givers come from `world.rooms`, while contests,
 * challenges, boxes and call offers come from the sandbox's `rooms`. Menus and rules are fixed
 * texts kept here.
 */
import { RoomMode } from '#data/rooms/room_lists.ts';
import {
  roomDetailWire as detail,
  roomListWire as listed,
  roomChallengeWire,
  roomContestWire,
} from '#data/rooms/wire.ts';
import {
  hostMenuWire,
  rankingWire,
  roomEventListWire,
  webEntryWire,
  roomRequests as wire,
} from '#live_room/wire.ts';
import { type AnswerCall, type AnswersOf, pageJson } from '../gateway/answers.ts';
import { refuse } from '../gateway/refusal.ts';
import { nextBoxesAt } from '../rooms/room_boxes.ts';
import { isChallengeId } from '../rooms/room_challenges.ts';
import { roomAimsJson, roomEventItemJson, roomFansJson } from '../rooms/room_json.ts';
import { roomLinksJson } from '../rooms/room_links.ts';
import { webPageUrl } from '../web_pages/addresses.ts';
import { profileJson, shownNameOf } from './profile_json.ts';

/** What a host does for which gift. */
const hostMenu = [['唱首歌', '廊灯'], ['讲个故事', '月饼'], ['念我名字', '玫瑰'], ['打个招呼']];

/**
 * Sent for any contest id that `isChallengeId` does not accept. `challengeRules` must keep the
 * same shape, because both go out in the same field.
 */
const contestRules = [
  {
    [roomContestWire.title]: '怎么算',
    [roomContestWire.lines]: ['连线时收到的礼物都算数', '时间到了，多的一方赢'],
  },
  { [roomContestWire.title]: '输的一方', [roomContestWire.lines]: ['唱一首对方点的歌'] },
];
const challengeRules = [
  {
    [roomContestWire.title]: '怎么驱雾',
    [roomContestWire.lines]: ['每份礼物都是一盏灯，越贵重越亮', '时间到之前把雾气照散就赢'],
  },
  { [roomContestWire.title]: '谁的功劳', [roomContestWire.lines]: ['出力最多的三个人会站在主播身边'] },
];

export const roomAnswers: AnswersOf = ({ world, rooms, deployment }) => {
  const roomOf = ({ params }: AnswerCall) => {
    const room = world.rooms.find(params.text(wire.roomId));
    if (!room) throw refuse(404, '直播已经结束');
    return room;
  };

  // Serves the podium directly and the ranking as its page. The place is the position `pageJson`
  // passes on, counted from 1.
  const topGivers = (call: AnswerCall) =>
    pageJson(call.params, roomOf(call).givers.ranked(), ({ person, coins }, at) => ({
      [listed.user]: profileJson(world, person, call.person),
      [listed.place]: at + 1,
      [listed.score]: coins,
    }));

  return {
    [wire.detailPath](call) {
      const room = roomOf(call);
      // The host's profile is spread first, so the room's own fields win wherever the keys
      // coincide.
      return {
        ...profileJson(world, room.host, call.person),
        [detail.roomId]: room.id,
        [detail.host]: '127.0.0.1',
        [detail.port]: String(rooms.port),
        ...roomLinksJson({ world, deployment }, room),
        [detail.boxes]: {
          [detail.id]: 1,
          [detail.title]: '福袋',
          [detail.opensAt]: nextBoxesAt(),
          [detail.count]: 3,
          [detail.coins]: 20,
        },
        [detail.qrText]: `${webPageUrl(deployment, 'room')}?id=${room.id}`,
        [detail.coverUrl]: room.cover.url,
        [detail.fans]: roomFansJson(world, room),
      };
    },

    [wire.entryPath](call) {
      const events = [roomEventItemJson(roomOf(call), world.media.giftUrl('lantern'))];
      return { [detail.lines]: events, [detail.effectsOff]: false, [detail.chatOff]: false };
    },

    [wire.callOfferPath]: (call) => ({ [detail.callOffer]: rooms.offers.of(roomOf(call)) }),

    // Contest and challenge are two separate snapshots merged into one answer, so a client learns
    // about both with a single call.
    [wire.contestPath](call) {
      const room = roomOf(call);
      return {
        ...rooms.contests.snapshotOf(room),
        [roomChallengeWire.challenge]: rooms.challenges.snapshotOf(room),
      };
    },

    // Needs no room: the contest id alone decides which rules are sent.
    [wire.contestRulesPath]: ({ params }) => ({
      [wire.contestRules]: isChallengeId(params.int(wire.contestId)) ? challengeRules : contestRules,
    }),

    [wire.rankingPath](call) {
      // The caller's place is taken from the full ranking and not from the page asked for, so
      // somebody in place 40 learns it with the first page too.
      const givers = roomOf(call).givers.ranked();
      // The index is -1 for a person who is not among the givers, which makes both the place and
      // the score 0. The second giver has index 1 and therefore place 2.
      const ownAt = givers.findIndex(({ person }) => person === call.person);
      return {
        [rankingWire.ownPlace]: ownAt + 1,
        [rankingWire.ownScore]: givers[ownAt]?.coins ?? 0,
        [rankingWire.page]: topGivers(call),
      };
    },
    [wire.podiumPath]: topGivers,

    [wire.modesPath]: () =>
      [RoomMode.tasks, RoomMode.boxes, RoomMode.finds].map(({ code }) => ({ [listed.mode]: code })),

    [wire.eventsPath]: (call) => ({
      [roomEventListWire.note]: '桂月灯会',
      [roomEventListWire.aims]: roomAimsJson(roomOf(call)),
    }),

    [wire.gamesPath]: () => [
      {
        [webEntryWire.title]: '猜灯谜',
        [webEntryWire.imageUrl]: world.media.photo('lantern_alley').url,
        [webEntryWire.width]: 375,
        [webEntryWire.height]: 260,
        [webEntryWire.link]: webPageUrl(deployment, 'riddles'),
      },
      {
        [webEntryWire.title]: '翻灯笼',
        [webEntryWire.imageUrl]: world.media.photo('moon_bridge').url,
        [webEntryWire.width]: 375,
        [webEntryWire.height]: 490,
        [webEntryWire.link]: webPageUrl(deployment, 'pairs'),
      },
    ],

    // An entry of `hostMenu` with a gift has kind 2 and the id of the gift of that name; one
    // without, such as the last, has kind 1 and no id. The names must match those in
    // `world.rooms.gifts` exactly, or the id is undefined.
    [wire.menuPath]: () => ({
      [hostMenuWire.wide]: false,
      [hostMenuWire.pictureName]: 'host_menu',
      [hostMenuWire.entries]: hostMenu.map(([name, gift]) => ({
        [hostMenuWire.name]: name,
        [hostMenuWire.id]: world.rooms.gifts.find((one) => one.name === gift)?.id,
        [hostMenuWire.kind]: gift ? 2 : 1,
      })),
    }),

    // Finders are sent by the name from `shownNameOf`, which takes masking into account, and not
    // by `person.name`.
    [wire.boxFindsPath]: (call) =>
      rooms.boxes.findsIn(roomOf(call)).map(({ person, coins }) => ({
        [listed.finder]: shownNameOf(person),
        [listed.thing]: '金币',
        [listed.count]: coins,
      })),

    [wire.claimPath](call) {
      // `claim` gives no reason when it fails, so the message names both possible ones.
      if (!rooms.boxes.claim(call.person, call.params.text(wire.itemId))) {
        throw refuse(409, '这个福袋你已经开过，或者还没到时间');
      }
    },

    // A fixed answer: no room is looked up, so an unknown room id is not refused here.
    [wire.offerPath]: () => ({ [wire.offered]: true, [wire.seconds]: 60 }),
  };
};
