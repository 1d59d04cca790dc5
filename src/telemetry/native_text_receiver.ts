import { Emitter } from '#core/emitter.ts';
import { decodeJsonMap, type JsonMap, optionalText } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { shellWire } from './wire.ts';

/**
 * Receives messages from the native shell around the page, which knows the channel that installed the
 * application. The shell posts `{ method: 'setChannel', arguments: { channel } }` to the page's window.
 */
export class NativeTextReceiver {
  private readonly scope = new Scope();
  readonly texts = new Emitter<string>();

  constructor(
    window: Pick<EventTarget, 'addEventListener' | 'removeEventListener'>,
    /** The page's own origin. Messages from other origins, such as frames, are ignored. */
    origin: string,
  ) {
    const hear = (event: Event) => {
      const { origin: sender, data } = event as MessageEvent;
      if (sender === origin) this.receive(decodeJsonMap(data));
    };
    window.addEventListener('message', hear);
    this.scope.own(() => window.removeEventListener('message', hear));
  }

  release(): void {
    this.scope.release();
    this.texts.release();
  }

  private receive(call: JsonMap): void {
    if (call[shellWire.method] !== shellWire.setChannel) return;
    const channel = optionalText(decodeJsonMap(call[shellWire.arguments]), shellWire.channel);
    if (channel === null) throw new TypeError(`${shellWire.channel}: Must not be null`);
    this.texts.emit(channel);
  }
}
