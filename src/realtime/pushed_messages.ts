import type { Events } from '#core/emitter.ts';
import type { JsonMap } from '#core/json.ts';
import { textTable } from '#core/text_table.ts';
import { pushWire } from './wire.ts';

/** The values of `kind` in messages that are pushed to the signed-in person. */
export const pushKinds = textTable({
  /** A call has ended, or a call request was answered. */
  callEnded: 'call_ended',
  chatMessage: 'chat_message',
  notice: 'notice',
});
export type PushKind = (typeof pushKinds)[keyof typeof pushKinds];

/** The messages that the service pushes to the signed-in person, in the order sent. */
export abstract class PushedMessages {
  /**
   * Listens to one kind of message. Drops messages that `read` refuses, and continues when `handle` throws.
   * Returns a function that stops listening.
   */
  abstract listen<T>(kind: PushKind, read: (message: JsonMap) => T, handle: (message: T) => void): () => void;

  /** Emits when pushed messages may have been lost. Listeners then load their data from the service. */
  abstract readonly missed: Events;
}

interface PushListener<T> {
  readonly kind: PushKind;
  read(message: JsonMap): T;
  handle(message: T): void;
  /** Called for each message that the reader refused. */
  onUnreadable?(): void;
}

/** Passes on the messages of one kind from a stream. */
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
