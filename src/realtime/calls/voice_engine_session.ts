import { decodeJsonMap } from '#core/json.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { ask, type Gateway, GatewayError } from '#net/gateway.ts';
import type { VoiceChannel, VoiceEngine } from '#platform/platform.ts';
import { errorName } from '#telemetry/clean_text.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { TrackRun } from '#telemetry/track_run.ts';
import { type PushedMessages, pushKinds } from '../pushed_messages.ts';
import {
  type CallChannelInfo,
  type CallResult,
  readCallChannelInfo,
  readCallResult,
} from './call_channel.ts';
import { type CallEntryRecord, requestCallEntry } from './call_entry.ts';
import type { CallService } from './call_service.ts';
import { keepAlive } from './keep_alive.ts';
import type { VoiceSettings } from './voice_readiness.ts';
import { callWire as wire } from './wire.ts';

interface VoiceSessionServices {
  readonly gateway: Gateway;
  readonly pushes: Pick<PushedMessages, 'listen'>;
  readonly calls: Pick<CallService, 'inform' | 'reportEnd' | 'answeredRequest'>;
  readonly engine: Pick<VoiceEngine, 'joinChannel'>;
  readonly settings: VoiceSettings;
  /** Learns from the service's answers whether the person follows somebody. */
  readonly relations: { beginRequest(): (answered: Iterable<UserProfile>) => void };
  readonly telemetry: Pick<Telemetry, 'reportEngineError'>;
}

interface VoiceSessionOptions {
  readonly callId: number;
  /** The other person, when already known. */
  readonly entry: CallEntryRecord | null;
  /** The telemetry run of the call, which began with the request. */
  readonly run: TrackRun<'call'>;
  /** Called after the call, which may have cost something. The session may have been released before. */
  readonly onPaid: () => void;
}

type EndReason = 'hangup' | 'offline' | 'remote' | 'failed';

interface CallEnd {
  /** Null when the service did not answer; absent until it has been asked. */
  readonly result?: CallResult | null;
}

const HEARTBEAT_MS = 5000;
/** Short, because a token expires half a minute after the engine asks for a new one. */
const RENEWAL_TIMEOUT_MS = 8000;
/** Tells the service which kind of token to return. */
const VOICE = 'rtc';

/** A running call, from the moment the other person has accepted it. */
export class VoiceEngineSession {
  private readonly scope = new Scope();
  private readonly entryHolder: ValueHolder<CallEntryRecord | null>;
  private readonly channelInfoHolder = this.holder<CallChannelInfo | null>(null);
  private readonly failureHolder = this.holder<unknown>(null);
  private readonly remoteMediaHolder = this.holder<MediaStream | null>(null);
  private readonly elapsedSecondsHolder = this.holder<number | null>(null);
  private readonly mutedHolder = this.holder(false);
  private readonly microphoneLostHolder = this.holder(false);
  private readonly endHolder = this.holder<CallEnd | null>(null);
  /** Aborted when the call ends, at any stage. */
  private readonly joining = new AbortController();
  private channel: Promise<VoiceChannel> | undefined;
  private stopHeartbeat = () => {};
  private stopSeconds = () => {};
  private connectedAt: number | undefined;

  readonly entry: ReadonlySignal<CallEntryRecord | null>;
  readonly channelInfo: ReadonlySignal<CallChannelInfo | null> = this.channelInfoHolder;
  /** Why the call could not begin. */
  readonly failure: ReadonlySignal<unknown> = this.failureHolder;
  /** The other person's audio and perhaps video. */
  readonly remoteMedia: ReadonlySignal<MediaStream | null> = this.remoteMediaHolder;
  /** Counts from the moment the other person has joined. */
  readonly elapsedSeconds: ReadonlySignal<number | null> = this.elapsedSecondsHolder;
  /** Whether the person's own microphone is muted. */
  readonly muted: ReadonlySignal<boolean> = this.mutedHolder;
  /** The other person cannot hear them: the microphone was unplugged or may no longer be used. */
  readonly microphoneLost: ReadonlySignal<boolean> = this.microphoneLostHolder;
  readonly end: ReadonlySignal<CallEnd | null> = this.endHolder;

  constructor(
    private readonly services: VoiceSessionServices,
    private readonly options: VoiceSessionOptions,
  ) {
    this.entryHolder = this.holder(options.entry);
    this.entry = this.entryHolder;
    this.stopHeartbeat = keepAlive(this.scope, services.gateway, HEARTBEAT_MS);
    this.scope.own(
      services.pushes.listen(
        pushKinds.callEnded,
        (message) => decodeJsonMap(message[wire.ended])[wire.id] === options.callId,
        (mine) => {
          if (mine) void this.endCall('remote');
        },
      ),
    );
    void this.begin();
  }

  async setMuted(muted: boolean): Promise<void> {
    await (await this.channel)?.enableLocalAudio(!muted);
    this.mutedHolder.value = muted;
  }

  /**
   * Leaves the channel and informs the service, once. The session stays until its release, so that a view can
   * show the result.
   */
  async endCall(reason: EndReason): Promise<void> {
    this.scope.drop(this.stopHeartbeat);
    this.scope.drop(this.stopSeconds);
    const channel = this.channel;
    this.channel = undefined;
    if (!channel) return;
    this.endHolder.value = {}; // ends the call on the screen at once, however slow the network is
    this.joining.abort();
    const { calls, gateway } = this.services;
    const { callId, run, onPaid } = this.options;
    const request = calls.answeredRequest(callId); // later it may be that of the next call
    const left = this.leave(channel).then((joined) => {
      if (!joined) request?.withdraw();
    });
    const seconds = this.elapsedSecondsHolder.peek() ?? 0;
    const params = { [wire.callId]: callId, [wire.seconds]: seconds, [wire.reason]: reason };
    // It names the person, not the call: a report that comes later would also end the next call with them.
    const report = async (signal: AbortSignal) => {
      await left;
      const changes = [`call ${callId}`]; // it may have cost something
      const result = await ask(gateway, { path: wire.endPath, params, signal, changes }, readCallResult);
      this.endHolder.value = { result };
      onPaid();
      return result;
    };
    const fields = { price: this.entryHolder.peek()?.price, endReason: reason };
    try {
      const result = await calls.reportEnd(callId, report);
      run.finish('success', { stage: 'leave', durationMs: result.durationSeconds * 1000, fields });
    } catch (error) {
      const failed = { ...fields, callFailure: errorName(error) };
      run.finish('failure', { stage: 'leave', durationMs: seconds * 1000, fields: failed });
      this.endHolder.value = { result: null };
      onPaid();
    }
  }

  /** Also ends a running call, without waiting for its result. */
  release(): void {
    if (this.scope.released) return;
    if (!this.endHolder.peek()) void this.endCall('hangup');
    this.scope.release();
  }

  private async begin(): Promise<void> {
    const channel = this.join();
    this.channel = channel;
    try {
      await channel;
    } catch (error) {
      if (this.endHolder.peek()) return; // the call ended meanwhile
      this.log('join', error);
      const fields = { callFailure: errorName(error), failure: codeOf(error) };
      this.options.run.finish('failure', { fields });
      this.failureHolder.value = error;
      await this.endCall('failed');
    }
  }

  private async join(): Promise<VoiceChannel> {
    const { calls, engine, settings } = this.services;
    const { callId } = this.options;
    const { signal } = this.joining;
    const entry = this.entryHolder.peek() ?? (await requestCallEntry(this.services.gateway, callId, signal));
    this.entryHolder.value = entry;
    const learn = this.services.relations.beginRequest();
    const info = await this.requestChannelInfo(entry, signal);
    signal.throwIfAborted();
    learn([info.peer]);
    this.channelInfoHolder.value = info;
    const { callAppId } = await settings.ready(signal);
    const channel = await engine.joinChannel(
      { channelId: info.channelId, token: info.token, appId: callAppId ?? '' },
      {
        onFirstRemoteMedia: (_, media) => this.showRemoteMedia(media),
        onUserOffline: () => void this.endCall('offline'),
        onTokenExpiring: () => void this.renewToken(entry),
        onDisconnected: () => void this.endCall('offline'),
        onMicrophoneChange: (works) => {
          this.microphoneLostHolder.value = !works;
        },
      },
      signal,
    );
    if (!signal.aborted) {
      // Without this message the service ends the call after a while.
      calls.inform({ path: wire.joinedPath, params: { [wire.id]: callId }, signal });
    }
    return channel;
  }

  private async requestChannelInfo(entry: CallEntryRecord, signal: AbortSignal): Promise<CallChannelInfo> {
    const { gateway } = this.services;
    const byId = { [wire.id]: this.options.callId };
    const toPeer = { [wire.userId]: entry.owner.id, [wire.use]: VOICE };
    const [place, token] = await Promise.all([
      ask(gateway, { path: wire.channelPath, params: byId, signal }, decodeJsonMap),
      ask(gateway, { path: wire.tokenPath, params: toPeer, signal }, decodeJsonMap),
    ]);
    return readCallChannelInfo({ ...place, ...token });
  }

  /** Tries until the call ends. If no try succeeds in time, the engine disconnects, which ends the call. */
  private async renewToken(entry: CallEntryRecord): Promise<void> {
    const renew = async (signal: AbortSignal) => {
      const limit = AbortSignal.any([signal, AbortSignal.timeout(RENEWAL_TIMEOUT_MS)]);
      const { token } = await this.requestChannelInfo(entry, limit);
      await (await this.channel)?.renewToken(token);
    };
    await retryLoad(renew, { signal: this.joining.signal }).catch(() => {});
  }

  /** Handles the other person's media, when they join or return after a broken connection. */
  private showRemoteMedia(media: MediaStream): void {
    if (this.scope.released || this.endHolder.peek()) return;
    if (this.remoteMediaHolder.peek() === null) {
      this.options.run.reportStep('connect', { price: this.entryHolder.peek()?.price });
    }
    this.remoteMediaHolder.value = media;
    this.connectedAt ??= performance.now();
    const since = this.connectedAt;
    this.scope.drop(this.stopSeconds);
    this.stopSeconds = this.scope.every(1000, () => {
      // By the clock: a hidden page misses ticks.
      this.elapsedSecondsHolder.value = Math.round((performance.now() - since) / 1000);
    });
  }

  /** Returns whether the channel was joined. A failure to leave it is ignored: the call ends anyway. */
  private async leave(channel: Promise<VoiceChannel>): Promise<boolean> {
    const joined = await channel.catch(() => null);
    await joined?.leaveChannel().catch((error) => this.log('leave', error));
    return joined !== null;
  }

  private log(step: string, error: unknown): void {
    const origin = `call ${this.options.callId} ${step}`;
    this.services.telemetry.reportEngineError(origin, codeOf(error) ?? '', error);
  }

  private holder<T>(value: T): ValueHolder<T> {
    return this.scope.own(new ValueHolder(value));
  }
}

const codeOf = (error: unknown) => (error instanceof GatewayError ? error.code : undefined);
