/*
 * Runs the live rooms over HTTP polling. Changes in the world arrive as events in `note`, which
 * writes them to the log of their room, and `news` answers a poll with what the log and the room's
 * lines hold after the visitor's cursors. What visitors say takes the same way round: it goes into
 * the world and comes back with a later poll. `mount` wraps the handlers of all paths, so that
 * checks, refusals and lost connections are treated alike. The logs are the shared state, and
 * timers and helpers end with `scope`.
 */
import type { IncomingMessage } from 'node:http';
import { charactersOf } from '#core/characters.ts';
import { decodeJsonMap, type JsonMap } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { roomUserWire } from '#data/people/wire.ts';
import {
  roomEventPayloadWire as eventWire,
  roomEventWire,
  roomMessageWire,
  roomRecordEventWire,
} from '#data/rooms/wire.ts';
import { roomEventListWire, roomNoticeWire, talkRefusals, roomServerWire as wire } from '#live_room/wire.ts';
import { shownNameOf } from '../answers/profile_json.ts';
import { Refusal } from '../gateway/refusal.ts';
import type { Sessions } from '../gateway/sessions.ts';
import { type HttpServer, readBody, sendJson, startHttpServer } from '../http_server.ts';
import type { Switches } from '../switches.ts';
import type { Person } from '../world/people.ts';
import { seededRandom } from '../world/random.ts';
import type { Room, RoomEvent, RoomLine } from '../world/rooms.ts';
import type { World } from '../world/world.ts';
import { CallOffers } from './call_offers.ts';
import { GiftRuns } from './gift_runs.ts';
import { HostContests } from './host_contests.ts';
import { nextBoxesAt, RoomBoxes } from './room_boxes.ts';
import { RoomChallenges } from './room_challenges.ts';
import { reachedAims, roomEventItemJson, roomGiftJson, roomLineJson, roomPersonJson } from './room_json.ts';
import { RoomLog } from './room_log.ts';
import { RoomTasks } from './room_tasks.ts';

/** A visitor who has not polled for this long has left. */
const POLL_TIMEOUT_MS = 15_000;
const MAX_LINES = 100;
const HISTORY_LINES = 20;
/** In coins. */
const MIN_ANNOUNCED_COINS = 500;
const MAX_SMALL_GIFT_COINS = 20;
const MAX_TEXT_LENGTH = 100;

interface RoomServices {
  readonly world: World;
  readonly sessions: Sessions;
  readonly switches: Switches;
}

/**
 * Made by `open` after it has checked the session, the device and the room, so the handlers need
 * not check these again.
 */
interface Visit {
  readonly room: Room;
  readonly log: RoomLog;
  readonly person: Person;
  /** The parameters of the query and the body. */
  readonly params: JsonMap;
}

export async function startRoomServer(services: RoomServices) {
  return new RoomServer(await startHttpServer(), services);
}

/** The server of live rooms: sends visitors the events of their room, and accepts their lines. */
export class RoomServer {
  /**
   * Has to stay above `runs` and `tasks`, because their initializers use it.
   */
  private readonly scope = new Scope();
  /**
   * A closed room keeps its log, so that its visitors can still poll and learn that it is off the
   * air. A log holds the last 500 events of all kinds together; who falls further behind misses
   * the oldest.
   */
  private readonly logs = new Map<Room, RoomLog>();

  readonly contests: HostContests;
  readonly challenges: RoomChallenges;
  readonly boxes = new RoomBoxes();
  readonly offers: CallOffers;
  private readonly runs = this.scope.own(
    new GiftRuns((room, person, gift, count) =>
      this.tell(
        room,
        roomRecordEventWire.giftRun,
        roomGiftJson(this.services.world, room, person, gift, count),
      ),
    ),
  );
  private readonly tasks = this.scope.own(
    new RoomTasks((room, running, value) =>
      this.tell(room, roomEventWire.taskProgress, {
        [eventWire.running]: running,
        [eventWire.value]: value,
      }),
    ),
  );
  /** The people who may not speak in any room. */
  readonly muted = new Set<Person>();
  /** The interval between two polls of a visitor, in whole seconds. */
  delay = 1;

  constructor(
    private readonly http: HttpServer,
    private readonly services: RoomServices,
  ) {
    const { rooms } = services.world;
    this.contests = this.scope.own(
      new HostContests(services.world, (room, event, payload) => this.tell(room, event, payload)),
    );
    this.challenges = this.scope.own(
      new RoomChallenges(services.world, (room, event, payload) => this.tell(room, event, payload)),
    );
    this.offers = this.scope.own(
      new CallOffers(rooms, (room, event, payload) => this.tell(room, event, payload)),
    );
    // The logs have to exist before the first event, as `note` and `tell` silently pass over a
    // room without one.
    for (const room of rooms.all) this.logs.set(room, new RoomLog());
    this.scope.own(rooms.happened.listen((event) => this.note(event)));
    // With the limit of 15 seconds, a silent visitor leaves about 16 seconds after the last poll
    // at the latest.
    this.scope.every(1000, () => this.removeAbsentVisitors());
    this.mount(wire.pollPath, (visit) => this.news(visit));
    this.mount(wire.historyPath, (visit) => this.history(visit));
    this.mount(wire.leavePath, ({ log, room, person }) => {
      // Without this, the check for silent visitors would make the person leave a second time.
      log.visits.delete(person);
      rooms.leave(room, person);
    });
    this.mount(wire.talkPath, (visit) => this.hear(visit));
  }

  get port(): number {
    return this.http.port;
  }

  /** Sends an event to everyone in the room. `event` is its name in the application's `wire.ts`. */
  tell(room: Room, event: string, payload: object): void {
    this.logs.get(room)?.add('event', { [event]: payload });
  }

  /**
   * Every half a minute starts a contest of two hosts, every second time with two rounds, and a challenge in a third
   * room. The guests in these rooms give gifts.
   */
  startContests(): void {
    const { media, people, rooms } = this.services.world;
    const free = (room: Room) => !this.contests.isRunning(room) && !this.challenges.isRunning(room);
    const pair = (number: number) =>
      media.contests[number % media.contests.length]!.map((host) => rooms.hostedBy(people.all[host]!));
    let count = 0;
    this.scope.every(30_000, () => {
      const [one, other] = pair(count);
      const [, third] = pair(count + 2);
      count++;
      // `count` has already gone up, so the first run has 1 + 1 % 2 = 2 rounds and the second 1 +
      // 2 % 2 = 1.
      if (one && other && free(one) && free(other)) this.contests.begin(one, other, 60, 1 + (count % 2));
      if (third && free(third)) this.challenges.begin(third);
    });

    const random = seededRandom(47);
    const oneOf = <T>(items: readonly T[]) => items[Math.floor(random() * items.length)];
    const small = rooms.gifts.filter(({ price }) => price > 0 && price <= MAX_SMALL_GIFT_COINS);
    this.scope.every(1200, () => {
      const room = oneOf(rooms.all.filter((one) => !free(one)));
      const guest = oneOf([...(room?.audience ?? [])].filter((one) => !this.services.sessions.has(one)));
      const gift = oneOf(small);
      if (room && guest && gift) rooms.show(room, guest, gift, 1);
    });
  }

  /** Adds a box to every room at regular times, with a countdown to the next one. */
  startBoxes(): void {
    // The extra 100 ms put the clock past the time just reached, so that `nextBoxesAt` gives the
    // following one when it is called again below.
    this.scope.after(nextBoxesAt() - Date.now() + 100, () => {
      for (const room of this.services.world.rooms.all) {
        this.dropBox(room);
        this.tell(room, roomEventWire.countdown, { [eventWire.endsAt]: nextBoxesAt() });
      }
      this.startBoxes();
    });
  }

  /** Removes a person from the room, with a message for them. */
  remove(room: Room, person: Person, message: string): void {
    // Everyone in the room gets this event, and the id tells whom it concerns. The audience does
    // not change here.
    this.tell(room, roomEventWire.removal, {
      [eventWire.userId]: person.id,
      [eventWire.notice]: `${shownNameOf(person)}被请出了直播间`,
      [eventWire.message]: message,
    });
  }

  async release(): Promise<void> {
    this.scope.release();
    await this.http.release();
  }

  private note(event: RoomEvent): void {
    const { room } = event;
    // Comes before the lookup, so that a room that opens again starts with an empty log that
    // counts as open.
    if (event.kind === 'opened') this.logs.set(room, new RoomLog());
    const log = this.logs.get(room);
    if (!log) return;
    if (event.kind === 'arrived') log.add('arrival', roomPersonJson(this.services.world, event.person));
    if (event.kind === 'left') log.add('departure', { [roomUserWire.userId]: event.person.id });
    // Lines are not logged, because `news` and `history` read them from the room itself.
    if (event.kind === 'said') this.grantBox(room, event.line);
    if (event.kind === 'gift') {
      const { person, gift, count, combo } = event;
      const runId = combo ? this.runs.add(room, person, gift, count) : null;
      log.add('gift', {
        ...roomGiftJson(this.services.world, room, person, gift, count),
        [roomMessageWire.runId]: runId,
      });
      const lantern = this.services.world.media.giftUrl('lantern');
      this.tell(room, roomEventWire.activities, {
        [roomEventListWire.items]: [roomEventItemJson(room, lantern)],
      });
      const worth = gift.price * count;
      // The room's coins already include this gift. If an aim were 1,000, a gift worth 300 that
      // brings the room to 1,200 would compare 1,200 with 900 and so reach it. For the next gift
      // both sides would be past it.
      if (reachedAims(room.coins) > reachedAims(room.coins - worth)) {
        this.tell(room, roomEventWire.activitiesChanged, { [roomEventListWire.roomId]: room.id });
        this.praise(room);
      }
      // Gifts during a celebration add nothing to the task, and coins beyond its goal of 400 are
      // not carried over.
      this.tasks.add(room, worth);
      if (worth >= MIN_ANNOUNCED_COINS) {
        this.announce(person, room, gift.name);
        this.dropBox(room);
      }
    }
    if (event.kind === 'closed') log.open = false;
  }

  /** The host adds a box when a guest asks for one. */
  private grantBox(room: Room, { person, text }: RoomLine): void {
    if (person === room.host || !text.includes('福袋') || this.boxes.isWaiting(room)) return;
    this.dropBox(room);
    // This line comes back through `note` and ends at the check for the host above.
    this.scope.after(1500, () => this.services.world.rooms.say(room, room.host, '来啦，一起等它打开'));
  }

  /** Adds a box for everyone in the room, which opens after a while. */
  dropBox(room: Room): void {
    const box = this.boxes.drop(room);
    const [itemId, opensAt] = box;
    this.tell(room, roomRecordEventWire.claimable, boxJson(box));
    // Guests without a session claim one second after the opening, which leaves a user of the
    // application time to be first. The audience is read only then, so who has left gets nothing.
    this.scope.after(opensAt - Date.now() + 1000, () => {
      const guests = [...room.audience].filter((person) => !this.services.sessions.has(person));
      for (const guest of guests.slice(0, 6)) this.boxes.claim(guest, itemId);
    });
  }

  /** Announces a large gift in all rooms. */
  private announce(person: Person, room: Room, thing: string): void {
    this.tellAll({
      [roomNoticeWire.kind]: 1,
      [roomNoticeWire.name]: shownNameOf(person),
      [roomNoticeWire.action]: ' 在 ',
      [roomNoticeWire.otherName]: shownNameOf(room.host),
      [roomNoticeWire.thing]: ` 的直播间送出${thing}`,
    });
  }

  /** Announces in all rooms that a room has reached a goal. */
  private praise({ host, coins }: Room): void {
    const segments = [
      [shownNameOf(host), '#ffb3c7'],
      [' 的直播间完成了今天的', ''],
      [`第${reachedAims(coins)}个任务`, '#ff7fffe7'],
    ];
    this.tellAll({
      [roomNoticeWire.kind]: 2,
      [roomNoticeWire.segments]: segments.map(([text, color]) => ({
        [roomNoticeWire.text]: text,
        [roomNoticeWire.color]: color,
      })),
    });
  }

  private tellAll(notice: object): void {
    for (const room of this.services.world.rooms.all) this.tell(room, roomEventWire.notice, notice);
  }

  private news({ room, log, person, params }: Visit) {
    const { world } = this.services;
    const told = (key: string) => Number(params[key]) || 0;
    // The numbers sent to visitors start at 1, so a client that sends back the number it was given
    // is not taken for a new one.
    const isNew = told(wire.since) === 0;
    const here = new Set([...room.audience].map(({ id }) => id));
    /** False for people who have come back since. */
    const hasGone = (left: object) => !here.has(decodeJsonMap(left)[roomUserWire.userId] as string);
    log.visits.set(person, performance.now());
    // Runs on each poll, so that who was dropped for being silent comes back with the next one. It
    // stands before the answer is put together, so that a new visitor is already in the audience
    // they receive.
    world.rooms.arrive(room, person);
    // A visitor far behind gets the newest 100 and skips the rest: with the cursor at 40 and lines
    // numbered up to 200, that is 101 to 200, and the next cursor is 200.
    const lines = room.lines.filter(({ id }) => id > told(wire.lineCursor)).slice(-MAX_LINES);
    // A new visitor gets the present state instead of past events, and earlier lines come from
    // `history`. Others get what is newer than their cursors: arrivals, lines and gifts newest
    // first, departures and events oldest first.
    const people = isNew
      ? {
          [wire.audience]: [...room.audience].map((one) => roomPersonJson(world, one)),
          [wire.arrivals]: [roomPersonJson(world, person)],
          [wire.events]: this.boxes
            .leftFor(person, room)
            .map((box) => ({ [roomRecordEventWire.claimable]: boxJson(box) })),
        }
      : {
          [wire.arrivals]: log.after(told(wire.peopleCursor), 'arrival').reverse(),
          [wire.departures]: log.after(told(wire.peopleCursor), 'departure').filter(hasGone),
          [wire.lines]: lines.map((line) => roomLineJson(world, line)).reverse(),
          [wire.gifts]: log.after(told(wire.giftCursor), 'gift').reverse(),
          [wire.events]: log.after(told(wire.eventCursor), 'event'),
        };
    // One counter numbers all logged events, so their cursors share `log.latest`; lines have ids
    // of their own. Nothing in this method awaits, and it must stay so: an event added between
    // reading the log and taking the number would never be sent. The host's progress is the
    // percentage of the current thousand: 2,340 coins give 34.
    return {
      [wire.delay]: this.delay,
      [wire.roomStatus]: 1,
      [wire.now]: log.latest,
      [wire.lineCursor]: room.lines.at(-1)?.id ?? 0,
      [wire.giftCursor]: log.latest,
      [wire.peopleCursor]: log.latest,
      [wire.eventCursor]: log.latest,
      [wire.figures]: {
        [wire.heat]: room.coins,
        [wire.peakHeat]: room.coins,
        [wire.audienceCount]: room.audience.size,
        [wire.hostProgress]: Math.floor((room.coins % 1000) / 10),
        [wire.peakAudience]: room.audience.size,
        [wire.giverCount]: 0,
      },
      [wire.broadcast]: { [wire.onAir]: log.open ? 1 : 0 },
      ...people,
    };
  }

  /** The lines from before the visitor entered. */
  private history({ room, params }: Visit) {
    const { world } = this.services;
    // The line cursor of the first answer divides the two: lines up to it come from here and later
    // ones from `news`, so none comes twice. Without a valid number nothing matches.
    const before = room.lines.filter(({ id }) => id <= Number(params[wire.lineCursor]));
    return {
      [wire.lines]: before
        .slice(-HISTORY_LINES)
        .map((line) => roomLineJson(world, line))
        .reverse(),
    };
  }

  private hear({ room, person, params }: Visit): void {
    const text = String(params[wire.text] ?? '').trim();
    if (this.muted.has(person)) throw new RoomRefusal(talkRefusals.muted);
    if (text === '' || charactersOf(text).length > MAX_TEXT_LENGTH) {
      throw new RoomRefusal('wrong_text', `一次最多说${MAX_TEXT_LENGTH}个字`);
    }
    const to = this.services.world.people.find(String(params[wire.targetId] ?? ''));
    this.services.world.rooms.say(room, person, text, { to });
  }

  private mount(path: string, answer: (visit: Visit) => unknown): void {
    const { switches } = this.services;
    this.http.mount(path, async (request, response) => {
      let reply: object;
      try {
        switches.enter(path);
        reply = { [wire.status]: wire.ok, [wire.data]: answer(await this.open(request)) ?? {} };
      } catch (error) {
        if (!(error instanceof RoomRefusal || error instanceof Refusal)) throw error;
        const status = error instanceof RoomRefusal ? error.status : 'refused';
        reply = { [wire.status]: status, [wire.message]: error.message };
      }
      // Refusals go out with HTTP status 200 too. The connection is cut after the work is done, as
      // when a network fails on the way back, so the visitor's action may have taken effect.
      if (await switches.mayReply(path)) sendJson(response, 200, reply);
      else request.socket.destroy();
    });
  }

  private async open(request: IncomingMessage): Promise<Visit> {
    const person = this.services.sessions.personOf(String(request.headers[wire.token] ?? ''));
    if (!person || !request.headers[wire.device]) throw new RoomRefusal(talkRefusals.sessionEnded);
    const { searchParams } = new URL(request.url ?? '', 'http://room');
    // A parameter in the body wins over one of the same name in the query.
    const params = { ...Object.fromEntries(searchParams), ...decodeJsonMap(String(await readBody(request))) };
    const [room, log] = [...this.logs].find(([{ id }]) => id === params[wire.room]) ?? [];
    if (!room || !log) throw new RoomRefusal('no_such_room', '直播已经结束');
    return { room, log, person, params };
  }

  /**
   * Looks only at people who have polled, so guests who exist in the world alone are not removed
   * here.
   */
  private removeAbsentVisitors(): void {
    const before = performance.now() - POLL_TIMEOUT_MS;
    for (const [room, { visits }] of this.logs) {
      for (const [person, lastSeen] of visits) {
        if (lastSeen > before) continue;
        visits.delete(person);
        this.services.world.rooms.leave(room, person);
      }
    }
  }
}

const boxJson = ([itemId, opensAt]: readonly [id: string, opensAt: number]) => ({
  [eventWire.itemId]: itemId,
  [eventWire.opensAt]: opensAt,
});

/**
 * Thrown while a request is handled and turned into a reply by `mount`, with `status` as the
 * reason.
 */
class RoomRefusal extends Error {
  constructor(
    readonly status: string,
    message = '',
  ) {
    super(message);
  }
}
