import { delay } from '#core/delay.ts';
import { unlessAborted } from '#core/unless_aborted.ts';
import {
  PlatformError,
  type PlatformSocket,
  type VoiceChannel,
  type VoiceChannelEvents,
  type VoiceChannelPlace,
  type VoiceEngine,
  type WebSockets,
} from './platform.ts';
import { readVoiceMessage, type ToVoiceServer, type VoiceSignal, type VoiceUser } from './voice_messages.ts';
import { MicrophoneRecovery } from './voice_microphone.ts';

const JOIN_TIMEOUT_MS = 10_000;
/** How long the server keeps a user's place after their connection breaks. */
const REJOIN_TIMEOUT_MS = 15_000;
const REJOIN_PAUSE_MS = 1000;
const RECONNECT_PAUSE_MS = 3000;
/** The close code for a channel that has ended or does not admit the user. */
const NOT_ALLOWED = 1008;

/** Voice calls over direct browser connections (WebRTC). The deployment's server only connects the users. */
export class PageVoiceEngine implements Pick<VoiceEngine, 'joinChannel'> {
  constructor(
    private readonly sockets: WebSockets,
    private readonly address: string,
  ) {}

  async joinChannel(
    place: VoiceChannelPlace,
    events: VoiceChannelEvents,
    signal: AbortSignal,
  ): Promise<VoiceChannel> {
    const microphone = await openMicrophone();
    const channel = new PageVoiceChannel(() => this.sockets.open(this.address), place, microphone, events);
    try {
      signal.throwIfAborted();
      await unlessAborted(channel.join(), signal);
    } catch (error) {
      await channel.leaveChannel();
      throw error;
    }
    return channel;
  }
}

const openMicrophone = () =>
  navigator.mediaDevices.getUserMedia({ audio: true }).catch((cause) => {
    throw new PlatformError('the microphone cannot be used', { cause });
  });

class JoinError extends PlatformError {
  constructor(
    readonly refused: boolean,
    reason: string,
  ) {
    super(`joining the voice channel: ${reason}`);
  }
}

class PageVoiceChannel implements VoiceChannel {
  private readonly others = new Map<number, RemoteUser>();
  private readonly recovery = new MicrophoneRecovery(
    () => this.replaceMicrophone(),
    (works) => this.events.onMicrophoneChange(works),
  );
  private server: PlatformSocket | undefined;
  private muted = false;
  private left = false;

  constructor(
    private readonly openServer: () => PlatformSocket,
    private place: VoiceChannelPlace,
    private microphone: MediaStream,
    private readonly events: VoiceChannelEvents,
  ) {
    this.watchMicrophone();
  }

  join(): Promise<void> {
    return new Promise((resolve, reject) => {
      const server = this.openServer();
      this.server = server;
      let joined = false;
      const timer = setTimeout(() => {
        reject(new PlatformError('joining the voice channel: no answer'));
        server.close();
      }, JOIN_TIMEOUT_MS);
      server.opened.listen(() => this.tell({ join: this.place }));
      server.closed.listen(({ code, reason }) => {
        clearTimeout(timer);
        reject(new JoinError(code === NOT_ALLOWED, reason));
        if (joined) void this.rejoin();
      });
      server.received.listen((frame) => {
        if (this.left) return;
        const message = readVoiceMessage(frame);
        if (!message) return;
        if ('joined' in message) {
          clearTimeout(timer);
          joined = true;
          resolve();
          this.updateUsers(message.joined);
        } else if ('userJoined' in message) this.addUser(message.userJoined);
        else if ('userLeft' in message) this.removeUser(message.userLeft);
        else if ('tokenExpiring' in message) this.events.onTokenExpiring();
        else this.others.get(message.from)?.take(message.signal);
      });
    });
  }

  async enableLocalAudio(enabled: boolean): Promise<void> {
    this.muted = !enabled;
    for (const track of this.microphone.getAudioTracks()) track.enabled = enabled;
  }

  async renewToken(token: string): Promise<void> {
    this.place = { ...this.place, token }; // also for joining again after a broken connection
    this.tell({ newToken: token });
  }

  async leaveChannel(): Promise<void> {
    if (this.left) return;
    this.left = true;
    this.server?.close();
    this.recovery.release();
    stop(this.microphone);
    for (const other of this.others.values()) other.release();
    this.others.clear();
  }

  private watchMicrophone(): void {
    // The browser sends no such event for a track that the application stops.
    for (const track of this.microphone.getTracks()) track.onended = () => this.recovery.recover();
  }

  private async replaceMicrophone(): Promise<void> {
    const microphone = await openMicrophone();
    if (this.left) return stop(microphone);
    this.microphone = microphone;
    this.watchMicrophone();
    await this.enableLocalAudio(!this.muted);
    await Promise.all([...this.others.values()].map((other) => other.hear(microphone)));
  }

  /** Reconnects to the server. Audio continues meanwhile: the server only reports who comes and goes. */
  private async rejoin(): Promise<void> {
    const since = performance.now();
    while (!this.left) {
      try {
        return await this.join();
      } catch (error) {
        const refused = error instanceof JoinError && error.refused;
        if (refused || performance.now() - since > REJOIN_TIMEOUT_MS) break;
        await delay(REJOIN_PAUSE_MS);
      }
    }
    if (!this.left) this.events.onDisconnected();
  }

  /** Brings the known users in line with those now in the channel, after the first or a renewed join. */
  private updateUsers(users: readonly VoiceUser[]): void {
    for (const known of [...this.others.keys()]) {
      if (!users.some(({ id }) => id === known)) this.removeUser(known);
    }
    for (const user of users) if (!this.others.has(user.id)) this.addUser(user).call();
  }

  private tell(message: ToVoiceServer): void {
    this.server?.send(JSON.stringify(message));
  }

  private addUser({ id, media }: VoiceUser): RemoteUser {
    const told = (stream: MediaStream) => {
      if (!this.left) this.events.onFirstRemoteMedia(id, stream);
    };
    const user = media
      ? new StreamedUser(media, told)
      : new ConnectedUser(this.microphone, {
          onMedia: told,
          onLost: () => this.removeUser(id),
          send: (signal) => this.tell({ to: id, signal }),
        });
    this.others.set(id, user);
    return user;
  }

  private removeUser(id: number): void {
    const user = this.others.get(id);
    if (!user || this.left) return;
    this.others.delete(id);
    user.release();
    this.events.onUserOffline(id);
  }
}

interface RemoteUser {
  /** Starts the connection. Only the user who joined later calls it. */
  call(): void;
  take(signal: VoiceSignal): void;
  /** Sends them the person's voice from another microphone. */
  hear(microphone: MediaStream): Promise<void>;
  release(): void;
}

interface ConnectionEvents {
  onMedia(media: MediaStream): void;
  onLost(): void;
  send(signal: VoiceSignal): void;
}

class ConnectedUser implements RemoteUser {
  private readonly connection = new RTCPeerConnection();
  private calls = false;
  /** Handles signals one after another: a candidate is useless before its description. */
  private handling = Promise.resolve();

  constructor(
    microphone: MediaStream,
    private readonly events: ConnectionEvents,
  ) {
    const { connection } = this;
    for (const track of microphone.getTracks()) connection.addTrack(track, microphone);
    let media: MediaStream | undefined;
    connection.ontrack = ({ streams }) => {
      media ??= streams[0];
    };
    connection.onicecandidate = ({ candidate }) => events.send({ candidate: candidate?.toJSON() ?? null });
    connection.onconnectionstatechange = () => {
      if (connection.connectionState === 'failed') events.onLost();
      if (connection.connectionState === 'disconnected' && this.calls) this.reconnect().catch(() => {});
      if (connection.connectionState !== 'connected' || !media) return;
      events.onMedia(media);
      media = undefined; // reported once, however often the connection changes
    };
  }

  call(): void {
    this.calls = true;
    void this.describe();
  }

  take(signal: VoiceSignal): void {
    this.handling = this.handling.then(() => this.follow(signal)).catch(() => {}); // a failure that matters reaches `onLost`
  }

  async hear(microphone: MediaStream): Promise<void> {
    const [track = null] = microphone.getAudioTracks();
    for (const sender of this.connection.getSenders()) await sender.replaceTrack(track);
  }

  release(): void {
    this.connection.close();
  }

  /** Restarts the connection, for example after a phone switched networks and has new addresses. */
  private async reconnect(): Promise<void> {
    const { connection } = this;
    this.calls = false; // one restart at a time
    while (connection.connectionState === 'disconnected' || connection.connectionState === 'connecting') {
      connection.restartIce();
      await this.describe();
      await delay(RECONNECT_PAUSE_MS);
    }
    this.calls = true;
  }

  private async follow(signal: VoiceSignal): Promise<void> {
    const { connection } = this;
    if ('candidate' in signal) return connection.addIceCandidate(signal.candidate ?? undefined);
    await connection.setRemoteDescription(signal.description);
    if (signal.description.type === 'offer') await this.describe();
  }

  /** Sends an offer, or the answer to one. */
  private async describe(): Promise<void> {
    await this.connection.setLocalDescription();
    const { localDescription } = this.connection;
    if (localDescription) this.events.send({ description: localDescription.toJSON() });
  }
}

/** A user whose audio the server provides as a file or stream. */
class StreamedUser implements RemoteUser {
  private readonly player = document.createElement('video');

  constructor(address: string, onMedia: (media: MediaStream) => void) {
    const { player } = this;
    player.crossOrigin = 'anonymous';
    player.muted = true; // their media is heard where it is shown
    player.loop = true;
    player.src = address;
    player.onplaying = () => {
      player.onplaying = null;
      onMedia((player as HTMLVideoElement & { captureStream(): MediaStream }).captureStream());
    };
    player.play().catch(() => {}); // then nothing of them is shown
  }

  call(): void {}

  take(): void {}

  async hear(): Promise<void> {}

  release(): void {
    this.player.removeAttribute('src');
    this.player.load();
  }
}

function stop(media: MediaStream): void {
  for (const track of media.getTracks()) track.stop();
}
