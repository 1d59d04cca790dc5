import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ChatMessage } from '#data/chat/chat_message.ts';

/** The drawn part of the list. */
interface DrawnPart {
  readonly messages: readonly ChatMessage[];
  /** Whether it includes the oldest message. */
  readonly hasOldest: boolean;
  /** Total height in pixels of the newer messages below it. */
  readonly below: number;
}

/** Rows within `NEAR` pixels of the visible part are drawn; they stay until they are beyond `FAR`. */
const NEAR = 1000;
const FAR = 1800;
/** Rows are added in groups, because each change of the page costs more than a row. */
const STEP = 2;
/** Estimated height of a row that was never drawn: a short text with its time. */
const USUAL_HEIGHT = 68;

/**
 * Chooses which rows of a chat are drawn. All positions count from the newest message up, where every height is
 * known. Estimated heights are only above the visible part, so a chat keeps its place while older messages come in
 * there. `react-virtuoso`, which draws the other long lists, counts from the top.
 */
export class DrawnRows {
  private messages: readonly ChatMessage[] = [];
  /** Row heights, the newest message first. */
  private heights: number[] = [];
  private readonly known = new Map<string, number>();
  private seen = { from: 0, to: 0 };
  /** Index of the newest drawn row. */
  private newest = 0;
  private oldest = 0;
  private readonly partHolder = new ValueHolder<DrawnPart>({ messages: [], hasOldest: true, below: 0 });

  readonly part: ReadonlySignal<DrawnPart> = this.partHolder;

  /** Pixels above the visible part. */
  get ahead(): number {
    return sum(this.heights, 0, this.heights.length) - this.seen.to;
  }

  setMessages(messages: readonly ChatMessage[]): void {
    if (messages === this.messages) return;
    const added = this.countAdded(messages);
    this.messages = messages;
    this.heights = messages.map(({ messageKey }) => this.known.get(messageKey) ?? USUAL_HEIGHT).reverse();
    // Who reads older messages keeps their place; who is at the end sees the new ones.
    if (this.seen.from > 1 && added > 0) {
      const height = sum(this.heights, 0, added);
      this.seen = { from: this.seen.from + height, to: this.seen.to + height };
      this.newest += added;
      this.oldest += added;
    }
    this.choose();
    this.draw();
  }

  /** Updates the drawn rows; `from` is in pixels above the list's end. Measures rows before dropping them. */
  look(from: number, height: number, measure: (drawnRow: number) => number): void {
    this.seen = { from, to: from + height };
    const { newest, oldest } = this;
    this.choose();
    if (newest === this.newest && oldest === this.oldest) return;
    for (let row = newest; row < oldest; row++) {
      if (row >= this.newest && row < this.oldest) continue;
      this.heights[row] = measure(oldest - 1 - row);
      this.known.set(this.messages.at(-1 - row)!.messageKey, this.heights[row]!);
    }
    this.draw();
  }

  /** How many messages have been added below the oldest drawn one. */
  private countAdded(messages: readonly ChatMessage[]): number {
    const oldest = this.messages.at(-this.oldest)?.messageKey;
    const at = messages.findLastIndex(({ messageKey }) => messageKey === oldest);
    return at < 0 ? 0 : messages.length - at - this.oldest;
  }

  private choose(): void {
    const { heights, seen } = this;
    let rows = 0;
    let height = 0;
    const rowsUpTo = (place: number) => {
      while (rows < heights.length && height + heights[rows]! <= place) height += heights[rows++]!;
      return rows;
    };
    const newer = { far: rowsUpTo(seen.from - FAR), near: rowsUpTo(seen.from - NEAR) };
    const older = { near: rowsUpTo(seen.to + NEAR) + 1, far: rowsUpTo(seen.to + FAR) + 1 };
    if (this.newest < newer.far) this.newest = newer.near;
    else if (this.newest > newer.near) this.newest = Math.max(0, newer.near + 1 - STEP);
    if (this.oldest > older.far) this.oldest = older.near;
    else if (this.oldest < older.near) this.oldest = older.near - 1 + STEP;
    this.oldest = Math.min(this.oldest, heights.length);
  }

  private draw(): void {
    const { heights, newest, oldest, messages } = this;
    this.partHolder.value = {
      messages: messages.slice(messages.length - oldest, messages.length - newest),
      hasOldest: oldest === messages.length,
      below: sum(heights, 0, newest),
    };
  }
}

function sum(heights: readonly number[], from: number, to: number): number {
  let whole = 0;
  for (let at = from; at < to; at++) whole += heights[at]!;
  return whole;
}
