import { effect } from '@preact/signals-core';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ChatMessage } from '#data/chat/chat_message.ts';

/** When more messages are added at once, they do not grow in: without heights they would leave the list empty. */
const MAX_GROWING = 10;

interface ShownRows {
  /** The oldest first. Includes removed messages until their rows have shrunk away. */
  readonly messages: readonly ChatMessage[];
  /** Keys of the messages whose rows grow in: those added by the last change, if they are few and the newest. */
  readonly coming: readonly string[];
  readonly going: readonly string[];
}

/** The messages that a list shows: rows grow in when a message is added and shrink when it is removed. */
export class ShownMessages {
  private readonly scope = new Scope();
  private readonly current: ValueHolder<ShownRows>;
  private present: readonly ChatMessage[];

  readonly rows: ReadonlySignal<ShownRows>;

  constructor(messages: ReadonlySignal<readonly ChatMessage[]>) {
    this.present = messages.peek();
    this.current = this.scope.own(new ValueHolder({ messages: this.present, coming: [], going: [] }));
    this.rows = this.current;
    this.scope.own(effect(() => this.show(messages.value)));
  }

  /** Removes messages whose rows have shrunk away. */
  drop(keys: readonly string[]): void {
    const here = new Set(this.present.map(({ messageKey }) => messageKey));
    const left = new Set(keys.filter((key) => !here.has(key))); // one may have returned meanwhile
    const messages = this.current.peek().messages.filter(({ messageKey }) => !left.has(messageKey));
    this.current.value = { messages, coming: [], going: [] };
  }

  release(): void {
    this.scope.release();
  }

  private show(next: readonly ChatMessage[]): void {
    const before = this.present;
    if (next === before) return;
    this.present = next;
    const shown = this.current.peek().messages;
    if (before.length > 0 && shown === before && endsWith(next, before)) {
      this.current.value = { messages: next, coming: [], going: [] };
      return;
    }
    const keysBefore = new Set(shown.map(({ messageKey }) => messageKey));
    const keys = new Set(next.map(({ messageKey }) => messageKey));
    const coming = [...keys].slice(-before.length).filter((key) => !keysBefore.has(key));
    const going = [...keysBefore].filter((key) => !keys.has(key));
    this.current.value = {
      messages: going.length > 0 ? withGone(next, keys, shown) : next,
      coming: coming.length > MAX_GROWING ? [] : coming,
      going,
    };
  }
}

/** Adds the removed messages, each behind the one that it followed. */
function withGone(
  next: readonly ChatMessage[],
  keys: ReadonlySet<string>,
  shown: readonly ChatMessage[],
): readonly ChatMessage[] {
  let followed = '';
  const groups = Map.groupBy(shown, ({ messageKey }) => {
    if (keys.has(messageKey)) followed = messageKey;
    return followed;
  });
  const behind = ({ messageKey }: ChatMessage) => groups.get(messageKey)?.slice(1) ?? [];
  return [...(groups.get('') ?? []), ...next.flatMap((message) => [message, ...behind(message)])];
}

/** Whether only older messages were added in front, the usual case while scrolling back. */
function endsWith(next: readonly ChatMessage[], before: readonly ChatMessage[]): boolean {
  const older = next.length - before.length;
  return older >= 0 && before.every((message, at) => message === next[older + at]);
}
