import type { Events } from '#core/emitter.ts';
import type { JsonMap } from '#core/json.ts';
import { textTable } from '#core/text_table.ts';
import { pushWire } from './wire.ts';

/** What a message pushed to the signed-in person is about, as its `kind` says. */
export const pushKinds = textTable({
  /** A call has ended, or a call request was answered. */
  callEnded: 'call_ended',
  chatMessage: 'chat_message',
  notice: 'notice',
});
export type PushKind = (typeof pushKinds)[keyof typeof pushKinds];

/** The messages pushed to whoever is signed in, in the order in which they were sent. */
export abstract class PushedMessages {
  /**
   * Hears one kind of message. One that the reader refuses is dropped, and a failing handler does not
   * end it. Returns the function that stops listening.
   */
  abstract listen<T>(kind: PushKind, read: (message: JsonMap) => T, handle: (message: T) => void): () => void;

  /** Messages may have been lost: whatever they would have told must be loaded again. */
  abstract readonly missed: Events;
}

interface PushListener<T> {
  readonly kind: PushKind;
  read(message: JsonMap): T;
  handle(message: T): void;
  /** Told of each message that the reader refused. */
  onUnreadable?(): void;
}

/** Picks the messages of one kind out of a stream. */
export function subscribeJsonStream<T>(
  messages: Events<JsonMap>,
  { kind, read, handle, onUnreadable }: PushListener<T>,
): () => void {
  return messages.listen((message) => {
    if (message[pushWire.kind] !== kind) return;
    let known: T;
    try {
      known = read(message);
    } catch {
      onUnreadable?.();
      return;
    }
    handle(known);
  });
}
