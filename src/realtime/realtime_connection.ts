import { Centrifuge, type Subscription } from 'centrifuge/build/protobuf';
import { Emitter } from '#core/emitter.ts';
import type { JsonMap } from '#core/json.ts';
import { withExtraQueryParameters } from '#core/query.ts';
import { Scope } from '#core/scope.ts';
import type { Gateway } from '#net/gateway.ts';
import type { PlatformSocket, WebSockets } from '#platform/platform.ts';
import { decodeChannelPayload } from './channel_payload.ts';
import {
  type RealtimeConnectionInfo,
  requestChannelToken,
  requestRealtimeConnectionInfo,
} from './realtime_connection_info.ts';
import type { RealtimeLog } from './realtime_log.ts';
import { socketClass } from './socket_class.ts';
import { connectionWire as wire } from './wire.ts';

const REPLY_TIMEOUT_MS = 10_000;
/** Pauses between attempts grow from the minimum to the maximum and are partly random. */
const MIN_PAUSE_MS = 200;
const MAX_PAUSE_MS = 5000;
/** After this many failed attempts, requests the server's address again. */
const MAX_TRIES_PER_ADDRESS = 3;
/** The code of all failed subscriptions in the log. The server's own code is part of the message. */
const SUBSCRIPTION_FAILED = -999;
/** Channels with this prefix need a token of their own. */
const PRIVATE_PREFIX = '$';

export interface RealtimeServices {
  readonly gateway: Gateway;
  readonly webSocket: WebSockets;
  readonly log: RealtimeLog;
}

interface ChannelListener {
  onMessage(message: JsonMap): void;
  /** Called when the channel opens and after a long break: earlier messages may be lost, all later ones arrive. */
  onMissed(): void;
}

interface Channel {
  readonly name: string;
  readonly messages: Emitter<JsonMap>;
  readonly missed: Emitter;
  subscription?: Subscription;
}

/**
 * One person's connection to the realtime server. Reconnects by itself, restores its channels and delivers
 * what was published meanwhile.
 */
export class RealtimeConnection {
  private readonly scope = new Scope();
  private readonly channels = new Map<string, Channel>();
  private readonly client: Centrifuge;
  private info: RealtimeConnectionInfo | undefined;
  /** Failed attempts since the connection was last open. */
  private failures = 0;
  /** How often the server has refused the connection or a channel. */
  private refusals = 0;

  constructor(private readonly services: RealtimeServices) {
    this.client = new Centrifuge('the address comes with the token', {
      getToken: () => this.requestToken(),
      websocket: socketClass((protocol) => this.openSocket(protocol)),
      timeout: REPLY_TIMEOUT_MS,
      minReconnectDelay: MIN_PAUSE_MS,
      maxReconnectDelay: MAX_PAUSE_MS,
    });
    const { log } = services;
    this.client.on('connected', () => {
      this.failures = 0;
      log.logRealtimeEvent({ message: 'connected' });
    });
    this.client.on('error', ({ type, error: { code } }) => {
      this.failures++;
      if (this.failures === 1) log.logRealtimeEvent({ message: type, code });
      if (this.failures % MAX_TRIES_PER_ADDRESS === 0) this.client.setToken('');
    });
    this.client.on('disconnected', ({ code }) => {
      if (this.scope.released) return;
      log.logRealtimeEvent({ message: 'turned away', code });
      this.retryAfterRefusal(() => {
        this.client.setToken('');
        this.client.connect();
      });
    });
    this.scope.own(() => this.client.disconnect());
    this.client.connect();
  }

  /** Listens to a channel; returns a function that stops. Several listeners share one subscription. */
  subscribeChannel(name: string, { onMessage, onMissed }: ChannelListener): () => void {
    const channel = this.channels.get(name) ?? this.openChannel(name);
    const stops = [channel.messages.listen(onMessage), channel.missed.listen(onMissed)];
    return () => {
      for (const stop of stops) stop();
      if (!channel.messages.listened) this.leaveRealtimeChannel(channel);
    };
  }

  release(): void {
    for (const channel of this.channels.values()) this.leaveRealtimeChannel(channel);
    this.scope.release();
  }

  private openChannel(name: string): Channel {
    const channel: Channel = { name, messages: new Emitter(), missed: new Emitter() };
    this.channels.set(name, channel);
    this.subscribe(channel);
    return channel;
  }

  private subscribe(channel: Channel): void {
    const { name, messages, missed } = channel;
    const { gateway, log } = this.services;
    const subscription = this.client.newSubscription(name, {
      getToken: name.startsWith(PRIVATE_PREFIX)
        ? () => requestChannelToken(gateway, name, this.scope.signal)
        : null,
      recoverable: true,
      minResubscribeDelay: MIN_PAUSE_MS,
      maxResubscribeDelay: MAX_PAUSE_MS,
    });
    channel.subscription = subscription;
    subscription.on('publication', ({ data }) => {
      const message = decodeChannelPayload(data);
      if (message) messages.emit(message);
      else log.drop('no JSON object');
    });
    subscription.on('subscribed', ({ recovered }) => {
      if (!recovered) missed.emit();
    });
    const logFailure = (what: string, code: number) =>
      log.logRealtimeEvent({ message: `${what}: ${code}`, channel: name, code: SUBSCRIPTION_FAILED });
    subscription.on('error', ({ type, error }) => logFailure(type, error.code));
    subscription.on('unsubscribed', ({ code }) => {
      if (this.channels.get(name) !== channel) return;
      logFailure('refused', code);
      // Only a new subscription requests a new token, which may be accepted.
      this.client.removeSubscription(subscription);
      this.retryAfterRefusal(() => {
        if (this.channels.get(name) === channel) this.subscribe(channel);
      });
    });
    subscription.subscribe();
  }

  private leaveRealtimeChannel(channel: Channel): void {
    if (this.channels.get(channel.name) !== channel) return;
    this.channels.delete(channel.name);
    channel.messages.release();
    channel.missed.release();
    this.client.removeSubscription(channel.subscription ?? null);
  }

  /** Retries after a refusal, because the server may allow it later. */
  private retryAfterRefusal(action: () => void): void {
    const pause = Math.min(MAX_PAUSE_MS, MIN_PAUSE_MS * 2 ** ++this.refusals);
    this.scope.after(pause * (0.5 + Math.random() / 2), action);
  }

  private async requestToken(): Promise<string> {
    this.info = await requestRealtimeConnectionInfo(this.services.gateway, this.scope.signal);
    return this.info.token;
  }

  private openSocket(protocol: string): PlatformSocket {
    const { address, headerValue } = this.info!;
    const url = withExtraQueryParameters(new URL(address), { [wire.format]: wire.protobuf });
    return this.services.webSocket.open(url.href, {
      protocols: [protocol],
      headers: headerValue === null ? {} : { [wire.header]: headerValue },
    });
  }
}
