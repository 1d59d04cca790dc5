import { randomUUID } from 'node:crypto';
import type { Emitter } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { contentWire } from '#data/chat/wire.ts';
import { callWire as wire } from '#realtime/calls/wire.ts';
import { pushKinds } from '#realtime/pushed_messages.ts';
import { pushWire } from '#realtime/wire.ts';
import type { Sessions } from '../gateway/sessions.ts';
import type { Push } from '../switches.ts';
import type { Person } from '../world/people.ts';
import type { Room } from '../world/rooms.ts';
import type { World } from '../world/world.ts';
import { VoiceServer } from './voice_server.ts';

export interface Call {
  readonly caller: Person;
  readonly callee: Person;
  readonly room: Room;
  /** The caller wants to see the callee too. */
  readonly withVideo: boolean;
  /** When the first of them was there. */
  begunAt: number | null;
  /** How long it was, once it is over. */
  seconds: number | null;
}

interface CallRequest {
  readonly key: string;
  readonly from: Person;
  readonly to: Person;
  readonly withVideo: boolean;
}

interface DeskServices {
  readonly world: World;
  readonly sessions: Pick<Sessions, 'has'>;
  readonly pushes: Emitter<Push>;
}

/** So long a request waits for its answer, and a call for the first to join it. */
const WAIT_MS = 60_000;
/** Those without a device take so long to answer. */
const ANSWER_MS = 3000;

/** What those without a device write when the other has written something, one after the other. */
const answers = ['嗯嗯，我听着呢', '哈哈，真的吗？', '你接着说', '这个主意不错'];
const WRITE_MS = 2000;

/** By this number people are called; it is the same as their own. */
export const callIdOf = (person: Person) => Number(person.id);

export const priceOf = (person: Person) => 10 + (callIdOf(person) % 5) * 10;

/**
 * Lets people ask each other for a call. Who has no device answers by themselves, but a few never have time. Somebody signed in is
 * invited by a message: two people who ask for each other are connected.
 */
export class CallDesk {
  private readonly scope = new Scope();
  private readonly requests = new Map<string, CallRequest>();
  private readonly calls = new Set<Call>();
  private readonly tokens = new Map<string, Call>();
  private voices: VoiceServer | undefined;
  private answersGiven = 0;

  constructor(private readonly services: DeskServices) {}

  async start(): Promise<this> {
    const { world, sessions } = this.services;
    const callIn = (channelId: string) => [...this.calls].find(({ room }) => room.id === channelId);
    this.scope.own(
      world.rooms.happened.listen((event) => {
        const call = callIn(event.room.id);
        if (!call || sessions.has(call.callee)) return;
        if (event.kind === 'gift') this.write(call, `谢谢你的${event.gift.name}！`);
        if (event.kind === 'said' && event.line.person !== call.callee) {
          this.write(call, answers[this.answersGiven++ % answers.length]!);
        }
      }),
    );
    this.voices = await VoiceServer.start({
      allows: (channelId, token) => {
        const call = this.tokens.get(token);
        return call?.room.id === channelId && call.seconds === null;
      },
      residentOf: (channelId) => {
        const call = callIn(channelId);
        if (!call || sessions.has(call.callee)) return null;
        const { room, callee, withVideo } = call;
        return { media: withVideo ? room.stream.url : world.media.voiceOf(callee.level).url };
      },
      emptied: (channelId) => {
        const call = callIn(channelId);
        if (call) this.end(call, call.caller);
      },
    });
    return this;
  }

  get address(): string {
    return this.voices?.address ?? '';
  }

  /** Gives when the request ends, in milliseconds since 1970. */
  ask(request: CallRequest): number {
    const { sessions } = this.services;
    const { key, from, to } = request;
    this.requests.set(key, request);
    this.scope.after(WAIT_MS, () => this.requests.delete(key));
    const other = [...this.requests.values()].find((one) => one.from === to && one.to === from);
    const busy = [...this.calls].some(
      (call) => call.seconds === null && [call.caller, call.callee].includes(to),
    );
    const answer = (how: () => void) => this.scope.after(ANSWER_MS, () => this.requests.has(key) && how());
    if (busy) answer(() => this.decline(request, '对方正在通话中'));
    else if (other) this.scope.after(0, () => this.connect(other));
    else if (sessions.has(to)) this.invite(from, to);
    else if (callIdOf(to) % 16 === 0) answer(() => this.decline(request, '在忙，晚点再聊'));
    else answer(() => this.connect(request));
    return Date.now() + WAIT_MS;
  }

  /** A message that leads to a call with its sender. */
  invite(from: Person, to: Person): void {
    const card = { [contentWire.itemId]: callIdOf(from), [contentWire.title]: `${from.name}想和你通话` };
    this.services.world.chats.send(from, to, JSON.stringify(card), MessageBodyKind.call.code);
  }

  takeBack(key: string): void {
    this.requests.delete(key);
  }

  find(person: Person, callId: number): Call | undefined {
    return [...this.calls].findLast(
      (call) => [call.caller, call.callee].includes(person) && callIdOf(otherOf(call, person)) === callId,
    );
  }

  tokenFor(call: Call): string {
    const token = randomUUID();
    this.tokens.set(token, call);
    return token;
  }

  /** Gives how long it was, in seconds. */
  end(call: Call, person: Person): number {
    if (call.seconds !== null) return call.seconds;
    const seconds = call.begunAt ? Math.round((Date.now() - call.begunAt) / 1000) : 0;
    call.seconds = seconds;
    call.caller.coins -= Math.min(call.caller.coins, Math.ceil(seconds / 60) * priceOf(call.callee));
    this.services.world.rooms.endCall(call.room);
    this.tell(otherOf(call, person), { [wire.ended]: { [wire.id]: callIdOf(person) } });
    return seconds;
  }

  /** Devices lose the server that brings voices together, and may find it again. */
  breakConnections(): void {
    this.voices?.breakConnections();
  }

  async release(): Promise<void> {
    this.scope.release();
    await this.voices?.release();
  }

  /** Whoever asked first pays. */
  private connect({ from, to, withVideo }: CallRequest): void {
    for (const [key, request] of this.requests) {
      const people = [request.from, request.to];
      if (people.includes(from) && people.includes(to)) this.requests.delete(key);
    }
    const room = this.services.world.rooms.openForCall(to, [from, to]);
    const call: Call = { caller: from, callee: to, room, withVideo, begunAt: null, seconds: null };
    this.calls.add(call);
    this.scope.after(WAIT_MS, () => call.begunAt ?? this.end(call, to));
    this.answer(from, to);
    this.answer(to, from);
  }

  private write(call: Call, text: string): void {
    this.scope.after(WRITE_MS, () => {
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

export const otherOf = ({ caller, callee }: Call, person: Person) => (person === caller ? callee : caller);
