/*
 * Joins voice channels with the Agora client library and translates its events into the platform's
 * own. joinChannel opens the microphone, creates a client and hands both to an AgoraVoiceChannel,
 * which registers its handlers before it joins. From then on the channel replaces a lost
 * microphone and decides which client events reach the caller. Its flags for joined and left keep
 * a failed join or a deliberate leave from looking like a lost connection.
 */
import type { IAgoraRTC, IAgoraRTCClient, IAgoraRTCRemoteUser, ILocalAudioTrack } from 'agora-rtc-sdk-ng';
import { unlessAborted } from '#core/unless_aborted.ts';
import {
  PlatformError,
  type VoiceChannel,
  type VoiceChannelEvents,
  type VoiceChannelPlace,
  type VoiceEngine,
} from './platform.ts';
import { MicrophoneRecovery } from './voice_microphone.ts';

/**
 * Limits joining and publishing together; opening the microphone is not included.
 */
const JOIN_TIMEOUT_MS = 10_000;
/** After this time without a connection the others are told that the person has left. */
const RECONNECT_TIMEOUT_MS = 20_000;
/** The log level that writes nothing to the console. */
const NO_LOG = 4;

type Library = Pick<
  IAgoraRTC,
  'createClient' | 'createMicrophoneAudioTrack' | 'disableLogUpload' | 'setLogLevel'
>;

/** Voice calls through Agora's servers and client library. */
export class AgoraVoiceEngine implements Pick<VoiceEngine, 'joinChannel'> {
  constructor(
    private readonly library: Library,
    private readonly timeoutMs = JOIN_TIMEOUT_MS,
  ) {
    library.setLogLevel(NO_LOG);
    library.disableLogUpload();
  }

  async joinChannel(
    place: VoiceChannelPlace,
    events: VoiceChannelEvents,
    signal: AbortSignal,
  ): Promise<VoiceChannel> {
    // Kept as a function because the channel calls it again to replace a lost microphone.
    const openMicrophone = () => this.library.createMicrophoneAudioTrack();
    // Comes first: a refusal here leaves no client or channel to clean up.
    const microphone = await openMicrophone().catch((cause) => {
      throw new PlatformError('the microphone cannot be used', { cause });
    });
    // In live mode only a host may publish sound.
    const client = this.library.createClient({ mode: 'live', codec: 'vp8', role: 'host' });
    const channel = new AgoraVoiceChannel(client, microphone, openMicrophone, events);
    try {
      // The client retries for ever when its servers do not answer.
      const limit = AbortSignal.any([signal, AbortSignal.timeout(this.timeoutMs)]);
      // The caller may have cancelled while the microphone was being opened; the join is then not
      // started.
      limit.throwIfAborted();
      // The limit ends only the wait, not the client's own attempt, so the code below has to leave
      // the channel.
      await unlessAborted(channel.join(place), limit);
    } catch (cause) {
      // An error on leaving is dropped, so that the caller sees why the join failed.
      await channel.leaveChannel().catch(() => {});
      // A cancelling caller gets its own reason back; a timeout or a refusal becomes a
      // PlatformError.
      throw signal.aborted ? cause : new PlatformError('joining the voice channel', { cause });
    }
    return channel;
  }
}

class AgoraVoiceChannel implements VoiceChannel {
  /** Users whose audio or video has been received. */
  private readonly heardUsers = new Set<number>();
  private readonly recovery = new MicrophoneRecovery(
    () => this.replaceMicrophone(),
    (works) => this.events.onMicrophoneChange(works),
  );
  /**
   * May still fire after leaving; reportLoss then does nothing.
   */
  private reconnectTimer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Remembered for a replacement microphone, which has to start in the same state.
   */
  private muted = false;
  private joined = false;
  private left = false;

  constructor(
    private readonly client: IAgoraRTCClient,
    private microphone: ILocalAudioTrack,
    private readonly openMicrophone: () => Promise<ILocalAudioTrack>,
    private readonly events: VoiceChannelEvents,
  ) {
    this.watchMicrophone();
    client.on('user-published', (user, kind) => {
      if (kind === 'datachannel') return;
      // Both branches make the same call; the condition only narrows the type of kind to a single
      // value.
      const subscribed = kind === 'video' ? client.subscribe(user, kind) : client.subscribe(user, kind);
      // The tracks can be read only once the subscription has succeeded.
      subscribed.then(
        () => this.reportMedia(user),
        () => {}, // they stopped sending or left meanwhile
      );
    });
    // The end of audio alone is not reported. Users never reported before are skipped too.
    client.on('user-unpublished', (user, kind) => {
      if (kind === 'video' && this.heardUsers.has(Number(user.uid))) this.reportMedia(user); // removes their last picture, which would stay
    });
    client.on('user-left', ({ uid }) => this.removeUser(Number(uid)));
    client.on('token-privilege-will-expire', () => events.onTokenExpiring());
    client.on('connection-state-change', (state) => {
      // Each change of state stops the countdown, so a connection that returns in time is not
      // reported as lost.
      clearTimeout(this.reconnectTimer);
      if (state === 'DISCONNECTED') this.reportLoss();
      // The client retries for as long as there is no network.
      if (state === 'RECONNECTING') {
        this.reconnectTimer = setTimeout(() => this.reportLoss(), RECONNECT_TIMEOUT_MS);
      }
    });
  }

  async join({ appId, channelId, token }: VoiceChannelPlace): Promise<void> {
    await this.client.join(appId, channelId, token, null);
    // Reads the field after the join, so a microphone replaced meanwhile is the one that gets
    // published.
    await this.client.publish(this.microphone);
    // Set last: until then reportLoss stays silent and replaceMicrophone publishes nothing.
    this.joined = true;
  }

  async enableLocalAudio(enabled: boolean): Promise<void> {
    await this.microphone.setMuted(!enabled);
    // Changes only after setMuted has succeeded, so a failure keeps the old value.
    this.muted = !enabled;
  }

  renewToken(token: string): Promise<void> {
    return this.client.renewToken(token);
  }

  async leaveChannel(): Promise<void> {
    if (this.left) return;
    // Set before anything is awaited, so a second call returns at once and the client's
    // DISCONNECTED is not taken for a loss.
    this.left = true;
    this.recovery.release();
    this.microphone.close();
    await this.client.leave();
  }

  private watchMicrophone(): void {
    const { microphone } = this;
    microphone.on('track-ended', () => {
      // A late event from a microphone already replaced must not start another recovery.
      if (microphone === this.microphone) this.recovery.recover();
    });
  }

  private async replaceMicrophone(): Promise<void> {
    const microphone = await this.openMicrophone();
    // The channel may have been left while the device was opening; nobody else would close the new
    // microphone.
    if (this.left) return microphone.close();
    const before = this.microphone;
    this.microphone = microphone;
    this.watchMicrophone();
    // Happens before publishing, so a muted person is not heard through the new microphone.
    if (this.muted) await microphone.setMuted(true);
    if (this.joined) await this.client.unpublish(before);
    before.close();
    if (this.joined) await this.client.publish(microphone);
  }

  /** Reports the user's current tracks: audio and video start and stop separately. */
  private reportMedia({ uid, hasAudio, audioTrack, hasVideo, videoTrack }: IAgoraRTCRemoteUser): void {
    // A subscription can finish after the channel has been left.
    if (this.left) return;
    // A track counts only if its flag is set as well. With neither, the stream is empty, which
    // clears the last picture.
    const tracks = [hasAudio && audioTrack, hasVideo && videoTrack].filter((track) => !!track);
    this.heardUsers.add(Number(uid));
    this.events.onFirstRemoteMedia(
      Number(uid),
      new MediaStream(tracks.map((track) => track.getMediaStreamTrack())),
    );
  }

  private reportLoss(): void {
    if (this.joined && !this.left) this.events.onDisconnected();
  }

  private removeUser(id: number): void {
    this.heardUsers.delete(id);
    if (!this.left) this.events.onUserOffline(id);
  }
}
