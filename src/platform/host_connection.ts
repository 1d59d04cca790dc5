import { type BirpcReturn, createBirpc } from 'birpc';
import { Emitter } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import {
  CONNECTION_PROTOCOL,
  connectionFormat,
  type HostFunctions,
  type PageFunctions,
} from './host_protocol.ts';
import { PlatformError } from './platform.ts';

const RETRY_MS = 500;

type Host = BirpcReturn<HostFunctions, PageFunctions, false>;

/** The connection to the host broke before it answered. */
export class HostAwayError extends PlatformError {
  override readonly name = 'HostAwayError';

  /** False when the call was never sent, so that it can safely be repeated. */
  constructor(readonly maybeDone: boolean) {
    super('the host is away');
  }
}

/** Opens a socket to the host, which refuses a token of an earlier run. */
export type OpenSocket = (protocols: string[]) => WebSocket;

/**
 * The page's one connection to the host. The first call opens it, because opening takes longer than the first
 * screen should wait. It reconnects by itself.
 */
export class HostConnection {
  /** The connection broke: the host has closed everything it had open for the page. */
  readonly lost = new Emitter();
  /** The connection works again after calls have failed. */
  readonly returned = new Emitter();
  private readonly scope = new Scope();
  private host: Host | undefined;
  /** One attempt to connect, shared by all calls that wait for it. */
  private attempt = newAttempt();
  private begun = false;
  private away = false;

  constructor(
    private readonly firstToken: string,
    private readonly functions: PageFunctions,
    private readonly openSocket: OpenSocket,
    /** Reads the token of the host's current run. */
    private readonly readToken: () => Promise<string>,
  ) {}

  /** Resolves when connected; rejects when the current attempt fails. */
  async connected(): Promise<void> {
    if (!this.host) await this.reach();
  }

  /** While disconnected, calls wait for the next attempt and fail if it fails. */
  async call<K extends keyof HostFunctions>(
    name: K,
    ...values: Parameters<HostFunctions[K]>
  ): Promise<Awaited<ReturnType<HostFunctions[K]>>> {
    const host = this.host ?? (await this.reach());
    return host.$call(name, ...(values as never)) as Promise<Awaited<ReturnType<HostFunctions[K]>>>;
  }

  /** Sends a call that needs no answer and can be dropped while the host is away. */
  tell<K extends keyof HostFunctions>(name: K, ...values: Parameters<HostFunctions[K]>): void {
    void this.host?.$callEvent(name, ...(values as never));
  }

  release(): void {
    this.scope.release();
  }

  private reach(): Promise<Host> {
    if (!this.begun) {
      this.begun = true;
      this.connect(this.firstToken);
    }
    return this.attempt.promise;
  }

  private connect(token: string): void {
    const socket = this.openSocket([CONNECTION_PROTOCOL, token]);
    socket.binaryType = 'arraybuffer';
    const host: Host = createBirpc<HostFunctions, PageFunctions, false>(this.functions, {
      proxify: false,
      timeout: -1,
      post: (message) => socket.send(message),
      on: (listener) => socket.addEventListener('message', ({ data }) => listener(data)),
      ...connectionFormat,
    });
    const close = () => socket.close();
    this.scope.own(close);
    socket.addEventListener('open', () => {
      this.host = host;
      this.attempt.resolve(host);
      if (this.away) this.returned.emit();
      this.away = false;
    });
    socket.addEventListener('close', () => {
      this.scope.drop(close);
      host.$close(new HostAwayError(true));
      if (this.host === host) {
        this.host = undefined;
        this.attempt = newAttempt();
        this.away = true;
        this.lost.emit();
      } else {
        this.fail();
      }
      if (!this.scope.released) this.scope.after(RETRY_MS, () => this.reconnect());
    });
  }

  private async reconnect(): Promise<void> {
    try {
      const token = await this.readToken();
      if (!this.scope.released) this.connect(token);
    } catch {
      this.fail();
      if (!this.scope.released) this.scope.after(RETRY_MS, () => this.reconnect());
    }
  }

  private fail(): void {
    this.away = true;
    this.attempt.reject(new HostAwayError(false));
    this.attempt = newAttempt();
  }
}

function newAttempt(): PromiseWithResolvers<Host> {
  const attempt = Promise.withResolvers<Host>();
  attempt.promise.catch(() => {}); // there may be no call waiting
  return attempt;
}
