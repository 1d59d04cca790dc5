import { computed } from '@preact/signals-core';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { RoomChatFeed } from './room_chat_feed.ts';

/** Until it is known how many fill the list. */
const AT_REST = 30;
/** Pixels of the shortest line. */
const LINE_HEIGHT = 33;
/**
 * A burst of lines is drawn a few at a time: so they can be read, and no frame takes too long. Each time costs a
 * slow phone some frames, however few lines there are.
 */
const AT_ONCE = 4;
const PAUSE_MS = 400;
/** Of a larger burst the first lines would only fly past. */
const MOST_DUE = 4;
/** Pixels up to which the newest line still counts as seen. */
const NEAR = 32;

/** Which lines of a room are in the page: the newest, and as many older ones as the person looks at. */
export class DrawnLines {
  private readonly scope = new Scope();
  private atRest = AT_REST;
  /** Of the newest lines, with those that have yet to be drawn. */
  private readonly count = new ValueHolder(this.atRest);
  /** How many of the newest lines have yet to be drawn. */
  private readonly due = new ValueHolder(0);
  private readonly unread = new ValueHolder(false);
  private reading = false;
  private drawing = false;

  /** The oldest first. */
  readonly lines = computed(() => this.feed.messages.value.slice(this.due.value, this.count.value).reverse());

  /** Something was said below the lines that the person is reading. */
  readonly unseen: ReadonlySignal<boolean> = this.unread;

  constructor(private readonly feed: Pick<RoomChatFeed, 'messages' | 'changes'>) {
    this.scope.own(
      feed.changes.listen((change) => {
        if (change.kind === 'insert' && change.index === 0) this.take(change.count);
      }),
    );
  }

  /** The list is this high: it is to be full, also while some lines are due. */
  fill(height: number): void {
    this.atRest = Math.ceil(height / LINE_HEIGHT) + MOST_DUE;
    if (!this.reading) this.count.value = this.atRest;
  }

  /** Pixels from what is seen to the newest line, and to the oldest one that is drawn. */
  scrolled(toNewest: number, toOldest: number, height: number): void {
    this.reading = toNewest >= NEAR;
    if (!this.reading) {
      this.unread.value = false;
      this.count.value = this.atRest;
    } else if (toOldest < height) {
      this.count.value = Math.min(this.count.peek(), this.feed.messages.peek().length) + AT_REST;
    }
  }

  release(): void {
    this.scope.release();
  }

  private take(count: number): void {
    if (this.reading) {
      this.unread.value = true;
      this.count.update((lines) => lines + count); // what is being read stays where it is
    }
    this.draw(this.due.peek() + count, this.drawing ? 0 : AT_ONCE);
  }

  /** Draws some of the lines that are due, and soon the others. */
  private draw(due: number, some: number): void {
    this.due.value = Math.min(Math.max(0, due - some), MOST_DUE);
    if (this.drawing || this.due.peek() === 0) return;
    this.drawing = true;
    this.scope.after(PAUSE_MS, () => {
      this.drawing = false;
      this.draw(this.due.peek(), AT_ONCE);
    });
  }
}
