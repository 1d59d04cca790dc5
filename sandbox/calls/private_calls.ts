import { randomUUID } from 'node:crypto';
import type { Emitter } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { contentWire } from '#data/chat/wire.ts';
import { callWire as wire } from '#realtime/calls/wire.ts';
import { pushKinds } from '#realtime/pushed_messages.ts';
import { pushWire } from '#realtime/wire.ts';
import type { Sessions } from '../gateway/sessions.ts';
import type { Push, Switches } from '../switches.ts';
import type { Person } from '../world/people.ts';
import type { Room } from '../world/rooms.ts';
import type { World } from '../world/world.ts';
import { type VoicePass, VoiceServer } from './voice_server.ts';

export interface Call {
  readonly caller: Person;
  readonly callee: Person;
  readonly room: Room;
  /** A video call: the caller also sees the callee. */
  readonly withVideo: boolean;
  /** The requests of the two people that led to the call and were not taken back. */
  requests: readonly CallRequest[];
  /** The signed-in people who have not joined yet. */
  readonly awaited: Set<Person>;
  /** In coins per minute. */
  readonly price: number;
  /** The time when both had joined, from which the caller pays. */
  begunAt: number | null;
  /** The minutes that the caller has paid for. */
  paidMinutes: number;
  /** The length of the call, once it is over. */
  seconds: number | null;
  /** The timer of the thanks for a gift. */
  thanks: () => void;
}

interface CallRequest {
  readonly key: string;
  readonly from: Person;
  readonly to: Person;
  readonly withVideo: boolean;
}

interface PrivateCallServices {
  readonly world: World;
  readonly sessions: Pick<Sessions, 'has'>;
  readonly pushes: Emitter<Push>;
  readonly switches: Pick<Switches, 'presentPrice'>;
}

/** How long a request waits for an answer, and a call for both people to join. */
const REQUEST_TIMEOUT_MS = 60_000;
/** The interval at which devices report that they are still there. */
export const ALIVE_INTERVAL_S = 5;
/** After this many missed reports a person counts as gone. */
const MAX_MISSED_REPORTS = 4;
/** How long people without a session take to answer. */
const ANSWER_DELAY_MS = 3000;

/** The replies of people without a session to what the other person writes, in turn. */
const answers = ['嗯嗯，我听着呢', '哈哈，真的吗？', '你接着说', '这个主意不错'];
/** Longer than the line about a gift takes to appear, so that the thanks come below it. */
const WRITE_DELAY_MS = 3000;
/** A device that hangs up first leaves the channel, then reports how long the person has heard the other. */
const REPORT_DELAY_MS = 2000;

/** The number by which a person is called: their id. */
export const callIdOf = (person: Person) => Number(person.id);

/** What a minute with a person usually costs. */
export const priceOf = (person: Person) => 10 + (callIdOf(person) % 5) * 10;

/**
 * Connects private calls. A signed-in person is invited by a message, and the call starts when both have requested
 * each other. People without a session answer by themselves, but a few always decline.
 */
export class PrivateCalls {
  /** How long a new voice token is valid. Short, so that a call of a minute renews it. */
  tokenLifetimeMs = 60_000;
  private readonly scope = new Scope();
  private readonly requests = new Map<string, CallRequest>();
  private readonly calls = new Set<Call>();
  private readonly passes = new Map<string, VoicePass>();
  /** The number of reports that each person's device has missed in a row. */
  private readonly missed = new Map<Person, number>();
  private voices: VoiceServer | undefined;
  private answersGiven = 0;

  constructor(private readonly services: PrivateCallServices) {}

  async start(): Promise<this> {
    const { world, sessions } = this.services;
    const callIn = (channelId: string) => [...this.calls].find(({ room }) => room.id === channelId);
    this.scope.every(ALIVE_INTERVAL_S * 1000, () => this.endAbandonedCalls());
    this.scope.own(
      world.rooms.happened.listen((event) => {
        const call = callIn(event.room.id);
        if (!call || sessions.has(call.callee)) return;
        if (event.kind === 'gift' && event.to === call.callee) {
          this.scope.drop(call.thanks); // quick gifts are thanked for once
          call.thanks = this.write(call, `谢谢你的${event.gift.name}！`);
        }
        if (event.kind === 'said' && event.line.person !== call.callee) {
          this.write(call, answers[this.answersGiven++ % answers.length]!);
        }
      }),
    );
    this.voices = await VoiceServer.start({
      passOf: (channelId, token) => {
        const pass = this.passes.get(token);
        return pass?.channelId === channelId && callIn(channelId)?.seconds === null ? pass : null;
      },
      residentOf: (channelId) => {
        const call = callIn(channelId);
        if (!call || sessions.has(call.callee)) return null;
        const { callee, withVideo } = call;
        return { media: withVideo ? callee.filmUrl : world.media.voiceOf(callee.level).url };
      },
      emptied: (channelId) => {
        const call = callIn(channelId);
        if (!call) return;
        const seconds = secondsOf(call);
        this.scope.after(REPORT_DELAY_MS, () => this.end(call, call.caller, seconds));
      },
    });
    return this;
  }

  get address(): string {
    return this.voices?.address ?? '';
  }

  presentPriceOf(person: Person): number {
    return this.services.switches.presentPrice(priceOf(person));
  }

  /** Requests a call. Returns when the request expires, in milliseconds since 1970. */
  ask(request: CallRequest): number {
    const { sessions } = this.services;
    const { key, from, to } = request;
    this.requests.set(key, request);
    this.scope.after(REQUEST_TIMEOUT_MS, () => this.requests.delete(key));
    const other = this.requestOf(to, from);
    this.missed.set(from, 0);
    const busy = [...this.calls].some((call) => call.seconds === null && sidesOf(call).includes(to));
    const answer = (how: () => void) =>
      this.scope.after(ANSWER_DELAY_MS, () => this.requests.has(key) && how());
    if (busy) answer(() => this.decline(request, '对方正在通话中'));
    else if (other) this.scope.after(0, () => this.connect(other));
    else if (sessions.has(to)) this.invite(from, to);
    else if (callIdOf(to) % 16 === 0) answer(() => this.decline(request, '在忙，晚点再聊'));
    else answer(() => this.connect(request));
    return Date.now() + REQUEST_TIMEOUT_MS;
  }

  /** Sends a message that opens a call with its sender. */
  invite(from: Person, to: Person): void {
    const card = { [contentWire.itemId]: callIdOf(from), [contentWire.title]: `${from.name}想和你通话` };
    this.services.world.chats.send(from, to, JSON.stringify(card), MessageBodyKind.call.code);
  }

  /** Whether the person waits for the other to pick up. */
  asks(person: Person, other: Person): boolean {
    return this.requestOf(person, other) !== undefined;
  }

  /**
   * Withdraws a request. Also ends the call if the other has just picked up, unless the person has joined it or has sent
   * another request.
   */
  takeBack(key: string): void {
    this.requests.delete(key);
    for (const call of this.calls) {
      const request = call.requests.find((one) => one.key === key);
      if (!request) continue;
      call.requests = call.requests.filter((one) => one !== request);
      const waits = call.requests.some(({ from }) => from === request.from);
      if (!waits && call.awaited.has(request.from)) this.end(call, request.from);
    }
  }

  /** Tells everyone who waits for the person that they no longer accept calls. */
  turnAway(person: Person): void {
    for (const { key, from, to } of this.requests.values()) {
      if (to !== person) continue;
      this.requests.delete(key);
      this.tell(from, { [wire.unavailable]: String(callIdOf(person)) });
    }
  }

  /** Called when the person's device reports that it is still there. */
  hear(person: Person): void {
    this.missed.set(person, 0);
  }

  join(call: Call, person: Person): void {
    call.awaited.delete(person);
    if (call.awaited.size > 0 || call.begunAt !== null) return;
    call.begunAt = Date.now();
    this.payMinute(call);
  }

  find(person: Person, callId: number): Call | undefined {
    return [...this.calls].findLast(
      (call) => sidesOf(call).includes(person) && callIdOf(otherOf(call, person)) === callId,
    );
  }

  tokenFor({ room }: Call, person: Person): string {
    const token = randomUUID();
    const expiresAt = Date.now() + this.tokenLifetimeMs;
    this.passes.set(token, { channelId: room.id, personId: person.id, expiresAt });
    return token;
  }

  /**
   * Ends a call and returns its length in seconds: at most the length that the person's device reports, because that
   * report may have been delayed. Both people are told if neither has ended it.
   */
  end(call: Call, person: Person | null, secondsThere = Number.POSITIVE_INFINITY): number {
    if (call.seconds !== null) return call.seconds;
    const seconds = Math.min(secondsOf(call), secondsThere);
    call.seconds = seconds;
    call.caller.coins += Math.max(0, call.paidMinutes - Math.ceil(seconds / 60)) * call.price;
    this.services.world.rooms.endCall(call.room);
    for (const side of sidesOf(call)) {
      if (side !== person) this.tell(side, { [wire.ended]: { [wire.id]: callIdOf(otherOf(call, side)) } });
    }
    return seconds;
  }

  /** Breaks all connections to the voice server. Devices may reconnect. */
  breakConnections(): void {
    this.voices?.breakConnections();
  }

  async release(): Promise<void> {
    this.scope.release();
    await this.voices?.release();
  }

  private requestOf(from: Person, to: Person): CallRequest | undefined {
    return [...this.requests.values()].find((one) => one.from === from && one.to === to);
  }

  /** Starts a call. The sender of the request pays. */
  private connect({ from, to, withVideo }: CallRequest): void {
    const people = [from, to];
    const requests = [...this.requests.values()].filter(
      (request) => people.includes(request.from) && people.includes(request.to),
    );
    for (const { key } of requests) this.requests.delete(key);
    const call: Call = {
      caller: from,
      callee: to,
      room: this.services.world.rooms.openForCall(to, people),
      withVideo,
      requests,
      awaited: new Set(people.filter((person) => this.services.sessions.has(person))),
      price: this.presentPriceOf(to),
      begunAt: null,
      paidMinutes: 0,
      seconds: null,
      thanks: () => {},
    };
    this.calls.add(call);
    for (const person of people) this.missed.set(person, 0);
    this.scope.after(REQUEST_TIMEOUT_MS, () => {
      const [missing] = call.awaited;
      if (missing) this.end(call, missing);
    });
    this.answer(from, to);
    this.answer(to, from);
  }

  /** Takes the price of the next minute from the caller, or ends the call if they have too few coins. */
  private payMinute(call: Call): void {
    if (call.seconds !== null) return;
    const { price } = call;
    if (call.caller.coins < price) return void this.end(call, null);
    call.caller.coins -= price;
    call.paidMinutes++;
    this.scope.after(60_000, () => this.payMinute(call));
  }

  /** Ends the calls of people whose device no longer reports. */
  private endAbandonedCalls(): void {
    const { sessions } = this.services;
    for (const call of this.calls) {
      for (const person of call.seconds === null ? sidesOf(call) : []) {
        const missed = (this.missed.get(person) ?? 0) + 1;
        this.missed.set(person, missed);
        if (missed > MAX_MISSED_REPORTS && sessions.has(person)) this.end(call, person);
      }
    }
  }

  private write(call: Call, text: string): () => void {
    return this.scope.after(WRITE_DELAY_MS, () => {
      if (call.seconds === null) this.services.world.rooms.say(call.room, call.callee, text);
    });
  }

  private decline({ key, from, to }: CallRequest, reason: string): void {
    this.requests.delete(key);
    this.tell(from, { [wire.declined]: { [wire.id]: callIdOf(to), [wire.reason]: reason } });
  }

  private answer(person: Person, other: Person): void {
    this.tell(person, {
      [wire.answered]: {
        [wire.id]: callIdOf(other),
        [wire.userId]: other.id,
        [wire.userName]: other.name,
      },
    });
  }

  private tell(person: Person, message: object): void {
    const pushed = { [pushWire.kind]: pushKinds.callEnded, ...message };
    this.services.pushes.emit({ personId: person.id, message: pushed });
  }
}

/** How long both people have been in the call. */
const secondsOf = ({ begunAt }: Call) => (begunAt ? Math.round((Date.now() - begunAt) / 1000) : 0);

const sidesOf = ({ caller, callee }: Call) => [caller, callee];

export const otherOf = ({ caller, callee }: Call, person: Person) => (person === caller ? callee : caller);
