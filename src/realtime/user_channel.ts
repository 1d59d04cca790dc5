/*
 * Joins the current connection and the current channel name into one lasting stream of messages.
 * Listeners attach to this object's own emitters, so they stay attached when the connection or the
 * name changes. Messages pass `take`, which drops unknown kinds, and then reach the listeners of
 * their kind.
 */
import { effect } from '@preact/signals-core';
import { Emitter } from '#core/emitter.ts';
import type { JsonMap } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { PushedMessages, type PushKind, pushKinds, subscribeJsonStream } from './pushed_messages.ts';
import type { RealtimeConnectionHolder } from './realtime_connection_holder.ts';
import type { RealtimeLog } from './realtime_log.ts';
import { pushWire } from './wire.ts';

/** Receives pushed messages from the signed-in person's own channel. */
export class UserChannel extends PushedMessages {
  private readonly scope = new Scope();
  private readonly messages = new Emitter<JsonMap>();
  override readonly missed = new Emitter();

  constructor(
    realtime: Pick<RealtimeConnectionHolder, 'connection'>,
    /** The channel's name, once known. */
    name: ReadonlySignal<string | null>,
    private readonly log: RealtimeLog,
  ) {
    super();
    const listener = {
      onMessage: (message: JsonMap) => this.take(message),
      onMissed: () => this.missed.emit(),
    };
    // Runs again when the connection or the name changes. The returned function leaves the
    // previous channel first, and also runs on release; with either value null there is nothing to
    // leave.
    this.scope.own(
      effect(() => {
        const connection = realtime.connection.value;
        return name.value ? connection?.subscribeChannel(name.value, listener) : undefined;
      }),
    );
  }

  override listen<T>(
    kind: PushKind,
    read: (message: JsonMap) => T,
    handle: (message: T) => void,
  ): () => void {
    const onUnreadable = () => this.log.drop(kind);
    return subscribeJsonStream(this.messages, { kind, read, handle, onUnreadable });
  }

  release(): void {
    this.scope.release();
    this.messages.release();
    this.missed.release();
  }

  private take(message: JsonMap): void {
    const kinds: readonly unknown[] = Object.values(pushKinds);
    // Unknown kinds are counted here, once per message, because each listener silently skips kinds
    // other than its own.
    if (kinds.includes(message[pushWire.kind])) this.messages.emit(message);
    else this.log.drop('unknown kind');
  }
}
