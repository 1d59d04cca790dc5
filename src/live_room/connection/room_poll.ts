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
/** Also when the server says 0: without a pause it would be asked thousands of times a second. */
const SHORTEST_DELAY_S = 1;

/** The room is open; in any other state its server tells nothing. */
const OPEN = 1;

/** How far a room has been heard, in the order of `heardKeys`; nothing yet for one that was just entered. */
export type RoomCursors = readonly number[];

const heardKeys = [wire.now, wire.lineCursor, wire.giftCursor, wire.peopleCursor, wire.eventCursor];
/** The room server expects one more, which nothing moves. */
const askedKeys = [wire.since, ...heardKeys.slice(1), wire.spareCursor];

/** What the page does for the worker: it knows the way to the room server, and who asks. */
export interface RoomPollPage {
  /** Gives the text of the server's answer. */
  ask(path: string, query: Readonly<Record<string, number>>): Promise<string>;
  /** The cursors are where another poll could go on. */
  heard(update: RoomUpdate, cursors: RoomCursors): void;
}

/**
 * Asks a room's server again and again what has happened, in the rhythm that the server wants. Without an
 * answer it keeps its place and goes on asking. It lives in the room's worker.
 */
export class RoomPoll {
  private readonly scope = new Scope();
  private cursors: RoomCursors = [];
  /** Of the first answer, while what was said before it has yet to be asked for. */
  private beginning: RoomCursors | undefined;
  /** While it waits between two questions. */
  private cancelWait: (() => void) | undefined;

  constructor(private readonly page: RoomPollPage) {}

  start(cursors: RoomCursors): void {
    this.cursors = cursors;
    void this.poll();
  }

  /** Asks now, unless it is asking already. */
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
    let delay = DEFAULT_DELAY_S;
    try {
      const data = await this.ask(wire.pollPath);
      delay = Math.max(SHORTEST_DELAY_S, asIntOrNull(data[wire.delay]) ?? DEFAULT_DELAY_S);
      if (coerceToInt(data[wire.roomStatus]) === OPEN) this.take(data);
    } catch (error) {
      console.debug('a room server gave no news:', (error as Error).message);
    }
    if (!this.scope.released) this.cancelWait = this.scope.after(delay * 1000, () => void this.poll());
  }

  private take(data: JsonMap): void {
    if (this.scope.released) return;
    const isFirst = !this.cursors[0];
    this.cursors = heardKeys.map((key, at) => optionalInt(data, key) ?? this.cursors[at] ?? 0);
    if (isFirst) this.beginning = this.cursors;
    if (this.beginning) void this.loadHistory(this.beginning);
    this.page.heard(readRoomUpdate(data), this.cursors);
  }

  /**
   * The cursors of the first answer tell the server where the news has begun: nothing comes twice. Without an
   * answer it is asked again with the next news.
   */
  private async loadHistory(beginning: RoomCursors): Promise<void> {
    this.beginning = undefined;
    const data = await this.ask(wire.historyPath, beginning).catch(() => null);
    if (this.scope.released) return;
    if (data) this.page.heard(readRoomHistory(data), this.cursors);
    else this.beginning = beginning;
  }

  private async ask(path: string, cursors = this.cursors): Promise<JsonMap> {
    const query = Object.fromEntries(askedKeys.map((key, at) => [key, cursors[at] ?? 0]));
    const answer = decodeJsonMap(await this.page.ask(path, query));
    if (answer[wire.status] !== wire.ok) throw new Error(`the room server says "${answer[wire.status]}"`);
    return requiredMap(answer, wire.data);
  }
}
