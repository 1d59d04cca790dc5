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

const LONGEST_WAIT_MS = 10_000;
/** Pauses between tries grow from the first to the second, each in part by chance. */
const SHORTEST_PAUSE_MS = 200;
const LONGEST_PAUSE_MS = 5000;
/** After so many tries in vain the server may have moved. */
const TRIES_BEFORE_ASKING = 5;
/** Only who has a token for it may follow such a channel. */
const PRIVATE_PREFIX = '$';

export interface RealtimeServices {
  readonly gateway: Pick<Gateway, 'request'>;
  readonly webSocket: WebSockets;
  readonly log: RealtimeLog;
}

export interface ChannelListener {
  onMessage(message: JsonMap): void;
  /** From here on every message comes; earlier ones may be lost. So it is at the start and after a long break. */
  onMissed(): void;
}

interface Channel {
  readonly subscription: Subscription;
  readonly messages: Emitter<JsonMap>;
  readonly missed: Emitter;
}

/**
 * One person's connection to the realtime server. After a break it returns by itself, with its channels
 * and with what was published meanwhile.
 */
export class RealtimeConnection {
  private readonly scope = new Scope();
  private readonly channels = new Map<string, Channel>();
  private readonly client: Centrifuge;
  private info: RealtimeConnectionInfo | undefined;
  private failures = 0;

  constructor(private readonly services: RealtimeServices) {
    this.client = new Centrifuge('the address comes with the token', {
      getToken: () => this.requestToken(),
      websocket: socketClass((protocol) => this.openSocket(protocol)),
      timeout: LONGEST_WAIT_MS,
      minReconnectDelay: SHORTEST_PAUSE_MS,
      maxReconnectDelay: LONGEST_PAUSE_MS,
    });
    const { log } = services;
    this.client.on('connected', () => {
      this.failures = 0;
      log.logRealtimeEvent({ message: 'connected' });
    });
    this.client.on('error', ({ type, error: { code } }) => {
      this.failures++;
      if (this.failures === 1) log.logRealtimeEvent({ message: type, code });
      if (this.failures % TRIES_BEFORE_ASKING === 0) this.client.setToken('');
    });
    this.client.on('disconnected', ({ code }) => {
      if (this.scope.released) return;
      log.logRealtimeEvent({ message: 'turned away', code });
      this.tryAgain(() => {
        this.client.setToken('');
        this.client.connect();
      });
    });
    this.scope.own(() => this.client.disconnect());
    this.client.connect();
  }

  /** Returns the function that leaves the channel. Several listeners share one subscription. */
  subscribeChannel(name: string, { onMessage, onMissed }: ChannelListener): () => void {
    const channel = this.channels.get(name) ?? this.openChannel(name);
    const stops = [channel.messages.listen(onMessage), channel.missed.listen(onMissed)];
    return () => {
      for (const stop of stops) stop();
      if (!channel.messages.listened) this.leaveRealtimeChannel(name, channel);
    };
  }

  release(): void {
    for (const [name, channel] of this.channels) this.leaveRealtimeChannel(name, channel);
    this.scope.release();
  }

  private openChannel(name: string): Channel {
    const { gateway, log } = this.services;
    const subscription = this.client.newSubscription(name, {
      getToken: name.startsWith(PRIVATE_PREFIX)
        ? () => requestChannelToken(gateway, name, this.scope.signal)
        : null,
      recoverable: true,
      minResubscribeDelay: SHORTEST_PAUSE_MS,
      maxResubscribeDelay: LONGEST_PAUSE_MS,
    });
    const channel = { subscription, messages: new Emitter<JsonMap>(), missed: new Emitter() };
    this.channels.set(name, channel);

    subscription.on('publication', ({ data }) => {
      const message = decodeChannelPayload(data);
      if (message) channel.messages.emit(message);
      else log.drop('no JSON object');
    });
    subscription.on('subscribed', ({ recovered }) => {
      if (!recovered) channel.missed.emit();
    });
    subscription.on('error', ({ type, error: { code } }) => {
      log.logRealtimeEvent({ message: type, channel: name, code });
    });
    subscription.on('unsubscribed', ({ code }) => {
      if (this.channels.get(name) !== channel) return;
      log.logRealtimeEvent({ message: 'refused', channel: name, code });
      this.tryAgain(() => this.channels.get(name) === channel && subscription.subscribe());
    });
    subscription.subscribe();
    return channel;
  }

  private leaveRealtimeChannel(name: string, channel: Channel): void {
    if (this.channels.get(name) !== channel) return;
    this.channels.delete(name);
    channel.messages.release();
    channel.missed.release();
    this.client.removeSubscription(channel.subscription);
  }

  /** The server said no for good. That may change, but nothing is won by haste. */
  private tryAgain(action: () => void): void {
    this.scope.after(LONGEST_PAUSE_MS * (1 + Math.random()), action);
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
