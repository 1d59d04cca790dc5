import { batch, computed } from '@preact/signals-core';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { RoomChatLine } from '#data/rooms/room_messages.ts';
import type { RoomChatFeed } from './room_chat_feed.ts';

/** The number of rendered lines until the list's height is known. */
const DEFAULT_LINES = 30;
/** The height of the shortest line, in pixels. */
const LINE_HEIGHT = 33;
/** The number of rendered lines above the visible ones, so that the list can be scrolled. */
const SPARE_LINES = 3;
/** The lines of an update appear one by one, so that people can read them and no frame takes too long. */
const PAUSE_MS = 200;
/** Lines that would have to follow each other faster are a flood. */
const MIN_PAUSE_MS = 125;
/** Only some lines of a flood are rendered, and more slowly: nobody could read them all. */
const FLOOD_PAUSE_MS = 450;
/** The first line waits until the rest of the room has shown the update, which takes a slow phone some frames. */
const FIRST_PAUSE_MS = 100;
/** The next line is built this long before it appears: doing both in one frame would take too long. */
const BUILD_MS = 50;
/** Within this distance of the bottom, in pixels, the newest line counts as read. */
const NEAR_BOTTOM = 32;

type Feed = Pick<RoomChatFeed, 'messages' | 'changes' | 'concernsPerson' | 'isImportant' | 'nextInMs'>;

/** The rendered part of a room's chat: the newest lines, and as many older ones as the person scrolls to. */
export class DrawnLines {
  private readonly stopListening: () => void;
  private defaultCount = DEFAULT_LINES;
  /** The number of rendered lines. */
  private readonly count = new ValueHolder(this.defaultCount);
  /** How many of the newest lines are still to be rendered. */
  private readonly pending = new ValueHolder(0);
  private readonly nextHolder = new ValueHolder<RoomChatLine | null>(null);
  private readonly unseenHolder = new ValueHolder(false);
  private reading = false;
  private pause = PAUSE_MS;
  private nextStep: ReturnType<typeof setTimeout> | undefined;
  /** The lines of floods that are not rendered, until the person scrolls up. */
  private readonly leftOut = new ValueHolder<ReadonlySet<RoomChatLine>>(new Set());

  private lastLines: readonly RoomChatLine[] = [];

  /** The rendered lines, oldest first. The same array as long as the lines are the same. */
  readonly lines = computed(() => {
    const leftOut = this.leftOut.value;
    const due = this.feed.messages.value.slice(this.pending.value);
    const lines = due
      .filter((line) => !leftOut.has(line))
      .slice(0, this.count.value)
      .reverse();
    const last = this.lastLines;
    const same = lines.length === last.length && lines.every((line, at) => line === last[at]);
    if (!same) this.lastLines = lines;
    return this.lastLines;
  });

  /** The line that appears next, to be rendered out of sight. */
  readonly next: ReadonlySignal<RoomChatLine | null> = this.nextHolder;
  /** There are new lines below those that the person is reading. */
  readonly unseen: ReadonlySignal<boolean> = this.unseenHolder;

  constructor(private readonly feed: Feed) {
    this.stopListening = feed.changes.listen((change) => {
      if (change.kind === 'insert' && change.index === 0) this.take(change.count);
    });
  }

  /** Takes the height that the lines must fill. */
  fill(height: number): void {
    this.defaultCount = Math.ceil(height / LINE_HEIGHT) + SPARE_LINES;
    if (!this.reading) this.count.value = this.defaultCount;
  }

  /**
   * Takes the distance in pixels to the newest line and to the oldest rendered one. Returns true when lines appear
   * between the visible ones.
   */
  scrolled(toNewest: number, toOldest: number, height: number): boolean {
    this.reading = toNewest >= NEAR_BOTTOM;
    const fillsGaps = this.reading && this.fillGaps();
    if (!this.reading) {
      this.unseenHolder.value = false;
      this.count.value = this.defaultCount;
    } else if (toOldest < height) {
      this.count.value = Math.min(this.count.peek(), this.feed.messages.peek().length) + DEFAULT_LINES;
    }
    return fillsGaps;
  }

  release(): void {
    this.stopListening();
    clearTimeout(this.nextStep);
  }

  /** Renders the lines that were left out, except between those that are still to come. */
  private fillGaps(): boolean {
    const leftOut = this.leftOut.peek();
    if (leftOut.size === 0) return false;
    const waiting = this.feed.messages.peek().slice(0, this.pending.peek());
    const left = new Set(waiting.filter((line) => leftOut.has(line)));
    if (left.size === leftOut.size) return false;
    this.leftOut.value = left;
    return true;
  }

  private take(count: number): void {
    const messages = this.feed.messages.peek();
    const waiting = this.pending.peek() + count;
    const atOnce = this.reading || messages.length - waiting < this.defaultCount;
    clearTimeout(this.nextStep);
    if (atOnce) {
      this.show(waiting, 0);
      return;
    }
    this.pace(this.renderedOf(messages.slice(0, waiting)));
    this.show(0, waiting);
    this.drawIn(FIRST_PAUSE_MS);
  }

  private renderedOf(lines: readonly RoomChatLine[]): readonly RoomChatLine[] {
    const leftOut = this.leftOut.peek();
    return lines.filter((line) => !leftOut.has(line));
  }

  /** Spreads the waiting lines over the time until the next update. Leaves some out if there are too many. */
  private pace(waiting: readonly RoomChatLine[]): void {
    const time = this.feed.nextInMs;
    const isFlood = waiting.length * MIN_PAUSE_MS > time;
    const count = isFlood ? this.thinOut(waiting, Math.floor(time / FLOOD_PAUSE_MS)) : waiting.length;
    this.pause = Math.min(isFlood ? FLOOD_PAUSE_MS : PAUSE_MS, time / count);
  }

  /**
   * Keeps the important lines of a flood, and some others if there are `places` left. Those are evenly spread: an update
   * has first all gifts, then all messages. Returns how many lines it has kept.
   */
  private thinOut(flood: readonly RoomChatLine[], places: number): number {
    const chatter = flood.filter((line) => !this.feed.isImportant(line));
    const important = flood.length - chatter.length;
    const count = Math.max(0, places - important);
    const kept = new Set(
      Array.from({ length: count }, (_, at) => chatter[Math.floor((at * chatter.length) / count)]),
    );
    const before = this.leftOut.peek();
    this.leftOut.value = new Set([
      ...this.feed.messages.peek().filter((line) => before.has(line)),
      ...chatter.filter((line) => !kept.has(line)),
    ]);
    return important + kept.size;
  }

  private drawIn(ms: number): void {
    this.nextStep = setTimeout(() => {
      this.nextHolder.value = this.findNext();
      this.nextStep = setTimeout(() => this.draw(), BUILD_MS);
    }, ms - BUILD_MS);
  }

  /** Renders the next of the pending lines, and the others in steps. */
  private draw(): void {
    const next = this.findNext();
    const left = next ? this.feed.messages.peek().indexOf(next) : 0;
    this.show(this.pending.peek() - left, left);
    if (left > 0) this.drawIn(this.pause);
  }

  /** The person's own line does not wait for its turn. */
  private findNext(): RoomChatLine | null {
    const waiting = this.feed.messages.peek().slice(0, this.pending.peek());
    const own = waiting.find((line) => this.feed.concernsPerson(line));
    return own ?? this.renderedOf(waiting).at(-1) ?? null;
  }

  /** Renders `some` more lines and keeps `pending` ones back. Lines that the person is reading do not move. */
  private show(some: number, pending: number): void {
    batch(() => {
      if (this.reading && some > 0) {
        this.count.update((lines) => lines + some);
        this.unseenHolder.value = true;
      }
      this.pending.value = pending;
      this.nextHolder.value = null;
    });
  }
}
