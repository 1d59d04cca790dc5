/*
 * Delivers test messages without a connection: `push` decodes a message and emits it, and `listen`
 * subscribes to that same emitter through the real `subscribeJsonStream`.
 */
import { Emitter } from '#core/emitter.ts';
import { decodeJsonMap, type JsonMap } from '#core/json.ts';
import { PushedMessages, type PushKind, subscribeJsonStream } from '#realtime/pushed_messages.ts';

/** Pushed messages for tests: `push` delivers one at once, `missed` reports lost ones. */
export class FakePushes extends PushedMessages {
  override readonly missed = new Emitter();
  private readonly pushed = new Emitter<JsonMap>();

  override listen<T>(
    kind: PushKind,
    read: (message: JsonMap) => T,
    handle: (message: T) => void,
  ): () => void {
    return subscribeJsonStream(this.pushed, { kind, read, handle });
  }

  push(message: unknown): void {
    // Decoding comes first, so a message that fails to decode throws at the caller and reaches no
    // listener.
    this.pushed.emit(decodeJsonMap(message));
  }
}
