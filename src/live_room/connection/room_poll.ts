import {
  asIntOrNull,
  coerceToInt,
  decodeJsonMap,
  type JsonMap,
  optionalInt,
  requiredMap,
} from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { roomServerWire as wire } from '../wire.ts';
import { type RoomUpdate, readRoomHistory, readRoomUpdate } from './room_update.ts';

const DEFAULT_DELAY_S = 2;
/** The minimum delay, also when the server says 0: otherwise it would get thousands of requests a second. */
const MIN_DELAY_S = 1;
/** The maximum delay: one wrong answer must not stop the updates. */
const MAX_DELAY_S = 60;

/** The status of an open room. Answers with another status carry no updates. */
const OPEN = 1;

/**
 * The positions up to which updates were received, in the order of `cursorKeys`. Empty for a room just entered.
 */
export type RoomCursors = readonly number[];

const cursorKeys = [wire.now, wire.lineCursor, wire.giftCursor, wire.peopleCursor, wire.eventCursor];
/** The room server expects one more cursor, which never changes. */
const queryKeys = [wire.since, ...cursorKeys.slice(1), wire.spareCursor];

/** What the page does for the worker: it holds the room server's address and the session. */
export interface RoomPollPage {
  /** Returns the body of the server's answer. */
  ask(path: string, query: Readonly<Record<string, number>>): Promise<string>;
  /**
   * Receives an update, the cursors from which another poll can continue, and the time until the next update is due.
   */
  onUpdate(update: RoomUpdate, cursors: RoomCursors, nextInMs: number): void;
}

/**
 * Polls a room's server for updates at the interval that the server asks for. After a failure it continues from
 * the same cursors. Runs in the room's worker.
 */
export class RoomPoll {
  private readonly scope = new Scope();
  private cursors: RoomCursors = [];
  /** The cursors of the first answer, until the history is loaded. */
  private beginning: RoomCursors | undefined;
  /** Set while waiting between two requests. */
  private cancelWait: (() => void) | undefined;
  private delayMs = DEFAULT_DELAY_S * 1000;

  constructor(private readonly page: RoomPollPage) {}

  start(cursors: RoomCursors): void {
    this.cursors = cursors;
    void this.poll();
  }

  /** Polls at once, unless a request is running. */
  refresh(): void {
    if (!this.cancelWait) return;
    this.scope.drop(this.cancelWait);
    void this.poll();
  }

  release(): void {
    this.scope.release();
  }

  private async poll(): Promise<void> {
    this.cancelWait = undefined;
    try {
      const data = await this.ask(wire.pollPath).catch((error) => {
        this.delayMs = DEFAULT_DELAY_S * 1000;
        throw error;
      });
      const delay = asIntOrNull(data[wire.delay]) ?? DEFAULT_DELAY_S;
      this.delayMs = Math.min(Math.max(MIN_DELAY_S, delay), MAX_DELAY_S) * 1000;
      if (coerceToInt(data[wire.roomStatus]) === OPEN) this.take(data);
    } catch (error) {
      console.debug('a room server gave no news:', (error as Error).message);
    }
    if (!this.scope.released) this.cancelWait = this.scope.after(this.delayMs, () => void this.poll());
  }

  private take(data: JsonMap): void {
    if (this.scope.released) return;
    const isFirst = !this.cursors[0];
    this.cursors = cursorKeys.map((key, at) => optionalInt(data, key) ?? this.cursors[at] ?? 0);
    if (isFirst) this.beginning = this.cursors;
    if (this.beginning) void this.loadHistory(this.beginning);
    this.page.onUpdate(readRoomUpdate(data), this.cursors, this.delayMs);
  }

  /**
   * Loads the chat lines from before the first answer. That answer's cursors tell the server where to end, so
   * no line comes twice. After a failure, the next update tries again.
   */
  private async loadHistory(beginning: RoomCursors): Promise<void> {
    this.beginning = undefined;
    const data = await this.ask(wire.historyPath, beginning).catch(() => null);
    if (this.scope.released) return;
    if (data) this.page.onUpdate(readRoomHistory(data), this.cursors, this.delayMs);
    else this.beginning = beginning;
  }

  private async ask(path: string, cursors = this.cursors): Promise<JsonMap> {
    const query = Object.fromEntries(queryKeys.map((key, at) => [key, cursors[at] ?? 0]));
    const answer = decodeJsonMap(await this.page.ask(path, query));
    if (answer[wire.status] !== wire.ok) throw new Error(`the room server says "${answer[wire.status]}"`);
    return requiredMap(answer, wire.data);
  }
}
