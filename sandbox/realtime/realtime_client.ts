/*
 * Runs one WebSocket connection: decodes each frame into commands, answers them in order and
 * forwards publications of the followed channels. A connect command has to come first, because it
 * sets the person against whom later tokens are checked. One timer ends the connection when its
 * token runs out, another sends pings. Both outlive the socket unless `release` is called, which
 * also removes the client from its channels.
 */
import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import type { Channels } from './channels.ts';
import { type Command, type Reply, readCommands, type SubscribeRequest, writeReply } from './frames.ts';
import type { RealtimeTokens } from './tokens.ts';

const PING_MS = 25_000;
/** How long a client may take to send its next token. */
const GRACE_MS = 25_000;
const PRIVATE = '$';

const closings = {
  expired: [3005, 'connection expired'],
  silent: [3012, 'no pong'],
  invalidToken: [3500, 'invalid token'],
  badRequest: [3501, 'bad request'],
} as const;

const errors = {
  denied: { code: 103, message: 'permission denied' },
  twice: { code: 105, message: 'already subscribed' },
  expired: { code: 109, message: 'token expired' },
};

/** The server's end of a connection. */
export class RealtimeClient {
  private personId: string | undefined;
  /** The subscribed channels. */
  readonly following = new Set<string>();
  private expiry: NodeJS.Timeout | undefined;
  private pinging: NodeJS.Timeout | undefined;
  private awaitsPong = false;

  constructor(
    private readonly socket: WebSocket,
    private readonly channels: Channels,
    private readonly tokens: RealtimeTokens,
  ) {
    socket.on('message', (frame: Buffer) => {
      try {
        for (const command of readCommands(frame)) this.take(command);
      } catch {
        this.close('badRequest');
      }
    });
  }

  release(): void {
    clearTimeout(this.expiry);
    clearInterval(this.pinging);
    for (const channel of this.following) this.channels.leave(channel, this.send);
  }

  private take({ id, ...command }: Command): void {
    // An id of 0 marks the answer to a ping, as a missing id is read as 0. It gets no reply.
    if (id === 0) this.awaitsPong = false;
    else this.send(writeReply({ id, ...this.answer(command) }));
  }

  private answer(command: Omit<Command, 'id'>): Reply {
    const { connect, refresh, subscribe, unsubscribe, publish, ping } = command;
    if (connect) return this.connect(connect.token);
    if (this.personId === undefined) throw new Error('nobody is connected');
    if (refresh) return this.enter(refresh.token, (expiry) => ({ refresh: expiry }));
    if (subscribe) return this.subscribe(subscribe);
    if (unsubscribe) {
      this.following.delete(unsubscribe.channel);
      this.channels.leave(unsubscribe.channel, this.send);
      return { unsubscribe: {} };
    }
    if (publish) {
      const { channel, data } = publish;
      // The sender must follow the channel, so it receives its own publication too, before the
      // reply to this command.
      if (channel.startsWith(PRIVATE) || !this.following.has(channel)) return { error: errors.denied };
      this.channels.publish(channel, data);
      return { publish: {} };
    }
    if (ping) return { ping: {} };
    throw new Error('an unknown command');
  }

  private connect(token: string): Reply {
    return this.enter(token, (expiry) => {
      // A repeated connect keeps the running interval, since `release` can clear just one.
      this.pinging ??= setInterval(() => this.ping(), PING_MS);
      return { connect: { ...expiry, client: randomUUID(), ping: PING_MS / 1000, pong: true } };
    });
  }

  /** Closes the connection when its token expires, unless the client sends a new one. */
  private enter(token: string, reply: (expiry: { expires: true; ttl: number }) => Reply): Reply {
    const grant = this.tokens.read(token);
    // A token for a channel can't open a connection. The first token decides the person, and later
    // ones must name the same person.
    if (!grant || grant.channel || (this.personId ?? grant.personId) !== grant.personId) {
      this.close('invalidToken');
      return { error: errors.denied };
    }
    const leftMs = grant.until - Date.now();
    // Returns before the timer is touched, so a late token leaves the earlier deadline in force.
    if (leftMs <= 0) return { error: errors.expired };
    this.personId = grant.personId;
    clearTimeout(this.expiry);
    // With an hour left, the client is told 3600 seconds but is cut off after 3625.
    this.expiry = setTimeout(() => this.close('expired'), leftMs + GRACE_MS);
    return reply({ expires: true, ttl: Math.ceil(leftMs / 1000) });
  }

  private subscribe(request: SubscribeRequest): Reply {
    const { channel, token } = request;
    if (channel.startsWith(PRIVATE)) {
      const grant = this.tokens.read(token);
      // An unreadable token gives no grant, so its channel is undefined and differs too.
      if (grant?.channel !== channel || grant.personId !== this.personId) return { error: errors.denied };
      if (grant.until <= Date.now()) return { error: errors.expired };
    }
    if (this.following.has(channel)) return { error: errors.twice };
    this.following.add(channel);
    return { subscribe: this.channels.follow(channel, this.send, request) };
  }

  private ping(): void {
    // The flag is still set if the previous ping got no answer, so a silent client is closed at
    // the next ping, 25 seconds later.
    if (this.awaitsPong) this.close('silent');
    this.awaitsPong = true;
    this.send(writeReply({}));
  }

  /**
   * A field rather than a method, because channels find a follower by identity: `leave` must get
   * the same function as `follow`.
   */
  private readonly send = (frame: Uint8Array) => this.socket.send(frame);

  private close(reason: keyof typeof closings): void {
    const [code, text] = closings[reason];
    this.socket.close(code, text);
  }
}
