import type { ChatMessage } from '#data/chat/chat_message.ts';

const PREFIX = 'chat message ';

/** Locks across the application's windows, as in `#core/window_lock.ts`. */
export interface WindowLocks {
  hold(name: string, signal: AbortSignal): Promise<void>;
  /** The names that any window holds. */
  find(): Promise<readonly string[]>;
}

/** Locks messages while they are being sent, so that only one window at a time sends each. */
export class MessageLocks {
  private readonly held = new Set<string>();

  constructor(private readonly locks: WindowLocks) {}

  /** Whether this window has locked the message, or waits for it. */
  has({ messageKey }: ChatMessage): boolean {
    return this.held.has(messageKey);
  }

  /** Locks the message until the action has ended. Waits while another window has locked it. */
  async hold({ messageKey }: ChatMessage, action: () => Promise<void>): Promise<void> {
    const hold = new AbortController();
    this.held.add(messageKey);
    try {
      await this.locks.hold(PREFIX + messageKey, hold.signal);
      await action();
    } finally {
      this.held.delete(messageKey);
      hold.abort();
    }
  }

  /** The keys of the messages that any window is sending. */
  async findKeys(): Promise<string[]> {
    const names = await this.locks.find();
    return names.filter((name) => name.startsWith(PREFIX)).map((name) => name.slice(PREFIX.length));
  }
}
