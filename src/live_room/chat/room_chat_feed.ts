import { batch, computed } from '@preact/signals-core';
import type { AccountStateStore } from '#account/account_state_store.ts';
import { ageFromNow, neverYet } from '#core/age.ts';
import { ChangingList, type ListChange } from '#core/changing_list.ts';
import { Emitter, type Events } from '#core/emitter.ts';
import { readOrNull } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { waitForValue } from '#core/wait_for_value.ts';
import { isNotableUser, newUserInfoFromProfile, type UserInfo } from '#data/people/user_info.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { type RoomEvent, readRemoval } from '#data/rooms/room_events.ts';
import { type GiftMessage, newRoomChatLine, type RoomChatLine } from '#data/rooms/room_messages.ts';
import { roomMessageWire } from '#data/rooms/wire.ts';
import { HttpError } from '#platform/platform.ts';
import { describeUserBadge } from '../audience/user_badge.ts';
import { RoomError } from '../connection/room_server.ts';
import type { RoomUpdate } from '../connection/room_update.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';
import { roomServerWire as wire } from '../wire.ts';

const MAX_LINES = 520;
const WELCOME_MS = 3000;
const FOLLOW_PROMPT_MS = 30_000;
/** If the room has a text whose answer was lost, the next two updates show it. */
const LOST_ANSWER_MS = 5000;

/**
 * How long each arrival stays visible. A new update, about every second, can replace it after the shorter time, so that
 * one frame draws both changes. When several arrivals wait, only the latest are shown.
 */
const ARRIVAL_MS = 1300;
const MIN_ARRIVAL_MS = 700;
const MAX_WAITING_ARRIVALS = 3;

/** The public chat of a room: its lines, the person's draft, and sending. */
export class RoomChatFeed {
  private readonly scope = new Scope();
  private readonly lines = this.scope.own(new ChangingList<RoomChatLine>());
  private readonly latestArrivalHolder = this.scope.own(new ValueHolder<RoomChatLine | null>(null));
  private readonly spokenEmitter = this.scope.own(new Emitter());
  private arrivals: readonly RoomChatLine[] = [];
  private sinceArrival = neverYet;
  private cancelNextArrival = () => {};
  private hasHistory = false;

  /** The text that the person is writing. */
  readonly draft = this.scope.own(new ValueHolder(''));
  /** Newest first. */
  readonly messages: ReadonlySignal<readonly RoomChatLine[]> = this.lines.items;
  readonly changes: Events<ListChange> = this.lines.changes;
  /** The latest arrival among guests who get no line of their own. */
  readonly latestArrival: ReadonlySignal<RoomChatLine | null> = this.latestArrivalHolder;
  /** The person has sent a text, which will soon be the newest line. */
  readonly spoken: Events = this.spokenEmitter;

  constructor(
    private readonly room: RoomStateHolder,
    private readonly account: Pick<AccountStateStore, 'accountRecord'>,
    /** A private call has only two people: nobody is announced or welcomed. */
    private readonly isCall = false,
  ) {
    this.scope.own(room.worker.updates.listen((update) => this.take(update)));
    this.scope.after(FOLLOW_PROMPT_MS, () => {
      if (isCall || room.host.peek().followed !== false) return;
      this.add([newRoomChatLine({ kind: 'followPrompt', text: texts.followPrompt, sender: this.hostInfo })]);
    });
  }

  /** Whether the line can be replied to: not one's own. */
  canAnswer({ sender }: RoomChatLine): boolean {
    return sender.id !== this.account.accountRecord.peek()?.id;
  }

  /** Whether the line is from the person or addresses them. */
  concernsPerson({ sender, target }: RoomChatLine): boolean {
    const person = this.account.accountRecord.peek();
    return person !== null && [sender.id, target?.id].includes(person.id);
  }

  /** Whether the line must be seen in the liveliest chat: it concerns the person or is from the host or the service. */
  isImportant(line: RoomChatLine): boolean {
    const { kind, sender } = line;
    const isNews = kind === 'official' || kind === 'notice' || kind === 'followPrompt';
    return isNews || sender.id === this.room.host.peek().id || this.concernsPerson(line);
  }

  /** The time from the latest lines to the next ones, in milliseconds. */
  get nextInMs(): number {
    return this.room.worker.nextInMs;
  }

  /** Sends a text to the room, or a reply to a line. Fails with a `RoomError`. */
  async sendRoomChatText(text: string, answered?: RoomChatLine): Promise<void> {
    if (text === '') return;
    const speaker = this.account.accountRecord.peek();
    if (!speaker) throw new RoomError(texts.signInFirst);
    const { worker } = this.room;
    if (!worker.server) throw new RoomError(texts.notConnected);
    const target = answered?.sender;
    const before = new Set(this.messages.peek());
    const saying = worker.server.say({
      [wire.speakerId]: speaker.id,
      [wire.text]: text,
      [wire.speakerMasked]: speaker.masked,
      [wire.speakerSkinId]: speaker.cardSkinId,
      [wire.answeredLine]: answered?.id ?? null,
      [wire.targetName]: target?.displayName ?? null,
      [wire.targetMasked]: target?.masked ?? null,
      [wire.targetSkinId]: target?.cardSkinId ?? null,
      [wire.targetId]: target?.id ?? null,
      [wire.scene]: 0,
    });
    const isSaid = (line: RoomChatLine) =>
      !before.has(line) && line.sender.id === speaker.id && line.text === text;
    await saying.catch(async (error: RoomError) => {
      const maybeSaid = error.cause instanceof HttpError && error.cause.maybeReached;
      if (!maybeSaid || !(await this.awaitLine(isSaid))) throw error;
    });
    worker.refresh();
    this.spokenEmitter.emit();
  }

  /** Sends a text and clears the draft, which is restored when the room refuses the text. */
  async speak(text: string, answered?: RoomChatLine): Promise<void> {
    const before = this.draft.peek();
    this.draft.value = '';
    try {
      await this.sendRoomChatText(text, answered);
    } catch (error) {
      this.draft.value ||= before;
      throw error;
    }
  }

  /** Adds a line that says that the person follows the host now. */
  addFollowLine(): void {
    const person = this.account.accountRecord.peek();
    if (!person) return;
    const sender = newUserInfoFromProfile(person);
    this.add([newRoomChatLine({ kind: 'chat', text: texts.hostFollowed, sender, target: this.hostInfo })]);
  }

  release(): void {
    this.scope.release();
  }

  /** Resolves to whether such a line is there, or comes with the next updates. */
  private awaitLine(isWanted: (line: RoomChatLine) => boolean): Promise<boolean> {
    this.room.worker.refresh();
    const line = computed(() => this.messages.value.find(isWanted));
    const patience = AbortSignal.any([this.scope.signal, AbortSignal.timeout(LOST_ANSWER_MS)]);
    return waitForValue(line, patience).then(
      () => true,
      () => false,
    );
  }

  private get hostInfo(): UserInfo {
    return newUserInfoFromProfile(this.room.host.peek());
  }

  private take({ history, lines = [], giftMessages = [], events = [], ...update }: RoomUpdate): void {
    const arrivals = (!this.isCall && update.arrivals) || [];
    if (history && !this.hasHistory) this.takeHistory(history);
    this.announce(
      arrivals
        .filter((user) => !isNotableUser(user))
        .map(arrivalLine)
        .reverse(),
    );
    this.add([
      ...events.flatMap(noticeOf).reverse(),
      ...giftMessages.map(giftLine),
      ...lines,
      ...arrivals.filter(isNotableUser).map(arrivalLine),
    ]);
  }

  /** Adds the history behind the newer lines that have already arrived. */
  private takeHistory(history: readonly RoomChatLine[]): void {
    this.hasHistory = true;
    const known = new Set(this.messages.peek().map(({ id }) => id));
    this.add(
      history.filter(({ id }) => !known.has(id)),
      this.messages.peek().length,
    );
    this.scope.after(WELCOME_MS, () => {
      const person = this.account.accountRecord.peek();
      if (!person || this.isCall) return;
      const target = newUserInfoFromProfile(person);
      this.add([newRoomChatLine({ kind: 'chat', text: texts.welcome, sender: this.hostInfo, target })]);
    });
  }

  private add(lines: readonly RoomChatLine[], index = 0): void {
    batch(() => {
      this.lines.insert(index, lines);
      this.lines.remove(MAX_LINES, this.messages.peek().length - MAX_LINES);
    });
  }

  private announce(arrivals: readonly RoomChatLine[]): void {
    this.arrivals = [...this.arrivals, ...arrivals].slice(-MAX_WAITING_ARRIVALS);
    if (this.sinceArrival() >= MIN_ARRIVAL_MS) this.announceNext();
  }

  private announceNext(): void {
    this.scope.drop(this.cancelNextArrival);
    const [next, ...others] = this.arrivals;
    if (!next) return;
    this.arrivals = others;
    this.latestArrivalHolder.value = next;
    this.sinceArrival = ageFromNow();
    this.cancelNextArrival = this.scope.after(ARRIVAL_MS, () => this.announceNext());
  }
}

const arrivalLine = (sender: UserInfo) =>
  newRoomChatLine({ kind: 'arrival', text: describeUserBadge(sender), sender });

const giftLine = ({ sender, note, ...gift }: GiftMessage) =>
  newRoomChatLine({ kind: 'gift', text: note ?? '', sender, gift });

function noticeLine(text: string): RoomChatLine {
  const sender = newUserProfile({ id: roomMessageWire.officialId, displayName: texts.system });
  return newRoomChatLine({ kind: 'official', text, sender: newUserInfoFromProfile(sender) });
}

/** Removals are the only room events that get a line. */
function noticeOf({ kind, payload }: RoomEvent): RoomChatLine[] {
  const removal = kind === 'removal' ? readOrNull(() => readRemoval(payload)) : null;
  return removal?.notice ? [noticeLine(removal.notice)] : [];
}
