import { computed } from '@preact/signals-core';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { RoomChatFeed } from './room_chat_feed.ts';

/** The number of rendered lines until the list's height is known. */
const DEFAULT_LINES = 30;
/** The height of the shortest line, in pixels. */
const LINE_HEIGHT = 33;
/**
 * A burst of lines is rendered a few at a time, so that people can read them and no frame takes too long. Each
 * step costs a slow phone some frames, however few lines it adds.
 */
const BATCH_SIZE = 4;
const PAUSE_MS = 400;
/** The first lines of a larger burst appear at once: nobody could read them. */
const MAX_PENDING = 4;
/** Within this distance of the bottom, in pixels, the newest line counts as read. */
const NEAR_BOTTOM = 32;

/** The rendered part of a room's chat: the newest lines, and as many older ones as the person scrolls to. */
export class DrawnLines {
  private readonly scope = new Scope();
  private defaultCount = DEFAULT_LINES;
  /** How many of the newest lines are in the window, pending ones included. */
  private readonly count = new ValueHolder(this.defaultCount);
  /** How many of the newest lines are still to be rendered. */
  private readonly pending = new ValueHolder(0);
  private readonly unseenHolder = new ValueHolder(false);
  private reading = false;
  private drawing = false;

  /** The rendered lines, oldest first. */
  readonly lines = computed(() =>
    this.feed.messages.value.slice(this.pending.value, this.count.value).reverse(),
  );

  /** There are new lines below those that the person is reading. */
  readonly unseen: ReadonlySignal<boolean> = this.unseenHolder;

  constructor(private readonly feed: Pick<RoomChatFeed, 'messages' | 'changes'>) {
    this.scope.own(
      feed.changes.listen((change) => {
        if (change.kind === 'insert' && change.index === 0) this.take(change.count);
      }),
    );
  }

  /** Sets the number of lines that fill this height, even while some are pending. */
  fill(height: number): void {
    this.defaultCount = Math.ceil(height / LINE_HEIGHT) + MAX_PENDING;
    if (!this.reading) this.count.value = this.defaultCount;
  }

  /** Takes the distance in pixels to the newest line and to the oldest rendered one. */
  scrolled(toNewest: number, toOldest: number, height: number): void {
    this.reading = toNewest >= NEAR_BOTTOM;
    if (!this.reading) {
      this.unseenHolder.value = false;
      this.count.value = this.defaultCount;
    } else if (toOldest < height) {
      this.count.value = Math.min(this.count.peek(), this.feed.messages.peek().length) + DEFAULT_LINES;
    }
  }

  release(): void {
    this.scope.release();
  }

  private take(count: number): void {
    if (this.reading) {
      this.unseenHolder.value = true;
      this.count.update((lines) => lines + count); // the lines being read do not move
    }
    this.draw(this.pending.peek() + count, this.drawing ? 0 : BATCH_SIZE);
  }

  /** Renders `some` of the pending lines now, and the others in steps. */
  private draw(pending: number, some: number): void {
    this.pending.value = Math.min(Math.max(0, pending - some), MAX_PENDING);
    if (this.drawing || this.pending.peek() === 0) return;
    this.drawing = true;
    this.scope.after(PAUSE_MS, () => {
      this.drawing = false;
      this.draw(this.pending.peek(), BATCH_SIZE);
    });
  }
}
