import { computed } from '@preact/signals-core';
import { afterFrame } from '#core/after_frame.ts';
import { ageFromNow } from '#core/age.ts';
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
/** More waiting lines are a burst. Only its last lines are rendered: nobody could read them all. */
const MAX_WAITING = 8;
const MIN_OF_BURST = 4;
/** Within this distance of the bottom, in pixels, the newest line counts as read. */
const NEAR_BOTTOM = 32;

/** The rendered part of a room's chat: the newest lines, and as many older ones as the person scrolls to. */
export class DrawnLines {
  private readonly stopListening: () => void;
  private defaultCount = DEFAULT_LINES;
  /** The number of rendered lines. */
  private readonly count = new ValueHolder(this.defaultCount);
  /** How many of the newest lines are still to be rendered. */
  private readonly pending = new ValueHolder(0);
  private readonly unseenHolder = new ValueHolder(false);
  private reading = false;
  private sinceBurst = ageFromNow();
  /** Cancels the next step of the pending lines. */
  private cancelStep = () => {};
  /** The lines of large bursts that were not rendered. Empty while the person reads older lines. */
  private readonly leftOut = new ValueHolder<ReadonlySet<RoomChatLine>>(new Set());

  /** The rendered lines, oldest first. */
  readonly lines = computed(() => {
    const leftOut = this.leftOut.value;
    const due = this.feed.messages.value.slice(this.pending.value);
    return due
      .filter((line) => !leftOut.has(line))
      .slice(0, this.count.value)
      .reverse();
  });

  /** There are new lines below those that the person is reading. */
  readonly unseen: ReadonlySignal<boolean> = this.unseenHolder;

  constructor(private readonly feed: Pick<RoomChatFeed, 'messages' | 'changes' | 'concernsPerson'>) {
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
    const fillsGaps = this.reading && this.leftOut.peek().size > 0;
    if (fillsGaps) this.leftOut.value = new Set();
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
    this.cancelStep();
  }

  private take(count: number): void {
    const waiting = this.pending.peek() + count;
    const fillsList = this.feed.messages.peek().length - waiting < this.defaultCount;
    const next = fillsList ? 0 : waiting > MAX_WAITING ? this.countOfBurst() : waiting;
    if (this.reading) this.unseenHolder.value = true;
    else this.leaveOut(next, waiting);
    this.show(waiting - next, next);
    this.cancelStep();
    // In a frame of their own: the rest of the room shows the same update in this one.
    if (next > 0) this.cancelStep = afterFrame(() => this.draw());
  }

  /** How many lines can appear before the next burst, which comes after about the same time as this one. */
  private countOfBurst(): number {
    const steps = Math.floor(this.sinceBurst() / PAUSE_MS);
    this.sinceBurst = ageFromNow();
    return Math.min(Math.max(steps - 1, MIN_OF_BURST), MAX_WAITING);
  }

  /**
   * Leaves out the lines between these two places if older ones fill the list. Those that concern the person stay:
   * somebody who misses their own line would send it again.
   */
  private leaveOut(from: number, to: number): void {
    if (from === to) return;
    const before = this.leftOut.peek();
    const messages = this.feed.messages.peek();
    const older = messages.slice(to);
    const unseen = older.filter((line) => before.has(line));
    if (older.length - unseen.length < this.defaultCount) return;
    const ignored = messages.slice(from, to).filter((line) => !this.feed.concernsPerson(line));
    this.leftOut.value = new Set([...ignored, ...unseen]);
  }

  /** Renders the next of the pending lines, and the others in steps. The person's own line does not wait. */
  private draw(): void {
    const pending = this.pending.peek();
    const own = this.feed.messages.peek().slice(0, pending).findIndex(this.feed.concernsPerson, this.feed);
    const left = own === -1 ? Math.max(0, pending - 1) : own;
    this.show(pending - left, left);
    if (left === 0) return;
    const timer = setTimeout(() => this.draw(), PAUSE_MS);
    this.cancelStep = () => clearTimeout(timer);
  }

  /** Renders `some` more lines and keeps `pending` ones back. Lines that the person is reading do not move. */
  private show(some: number, pending: number): void {
    if (this.reading) this.count.update((lines) => lines + some);
    this.pending.value = pending;
  }
}
