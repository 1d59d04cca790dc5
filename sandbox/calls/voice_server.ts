import type { AddressInfo } from 'node:net';
import { type WebSocket, WebSocketServer } from 'ws';
import type { FromVoiceServer, ToVoiceServer, VoiceUser } from '#platform/voice_messages.ts';

/** Whoever has been given a token may enter its channel. */
export interface VoiceChannelRules {
  allows(channelId: string, token: string): boolean;
  /** Someone who speaks without a device: what is heard and seen of them. */
  residentOf(channelId: string): Pick<VoiceUser, 'media' | 'unseen'> | null;
  /** Everyone has left, perhaps without a word. */
  emptied(channelId: string): void;
}

interface Member {
  readonly id: number;
  readonly socket: WebSocket;
}

const RESIDENT = 1;
/** So long they take to come to their telephone. */
const RESIDENT_COMES_MS = 800;

/** Brings those together who speak in one channel; their voices go from device to device. */
export class VoiceServer {
  private readonly channels = new Map<string, Set<Member>>();
  private lastId = RESIDENT;

  private constructor(
    private readonly server: WebSocketServer,
    private readonly rules: VoiceChannelRules,
  ) {
    server.on('connection', (socket) => {
      socket.once('message', (frame) => this.welcome(socket, JSON.parse(String(frame))));
    });
  }

  static async start(rules: VoiceChannelRules): Promise<VoiceServer> {
    const server = new WebSocketServer({ host: '127.0.0.1', port: 0 });
    await new Promise((resolve, reject) => {
      server.once('listening', resolve).once('error', reject);
    });
    return new VoiceServer(server, rules);
  }

  get address(): string {
    return `ws://127.0.0.1:${(this.server.address() as AddressInfo).port}/voice`;
  }

  async release(): Promise<void> {
    for (const socket of this.server.clients) socket.terminate();
    await new Promise((resolve) => this.server.close(resolve));
  }

  private welcome(socket: WebSocket, message: ToVoiceServer): void {
    if (!('join' in message) || !this.rules.allows(message.join.channelId, message.join.token)) {
      socket.close(1008, 'no such channel');
      return;
    }
    const { channelId } = message.join;
    const members = this.channels.get(channelId) ?? new Set<Member>();
    this.channels.set(channelId, members);
    const member = { id: ++this.lastId, socket };
    tell(member, { joined: [...members].map(({ id }): VoiceUser => ({ id })) });
    for (const other of members) tell(other, { userJoined: { id: member.id } });
    members.add(member);

    const resident = this.rules.residentOf(channelId);
    if (resident)
      setTimeout(() => tell(member, { userJoined: { id: RESIDENT, ...resident } }), RESIDENT_COMES_MS);
    socket.on('message', (frame) => {
      const next = JSON.parse(String(frame)) as ToVoiceServer;
      if (!('signal' in next)) return;
      const receiver = [...members].find(({ id }) => id === next.to);
      if (receiver) tell(receiver, { from: member.id, signal: next.signal });
    });
    socket.on('close', () => {
      members.delete(member);
      for (const other of members) tell(other, { userLeft: member.id });
      if (members.size === 0) this.rules.emptied(channelId);
    });
  }
}

function tell({ socket }: Member, message: FromVoiceServer): void {
  if (socket.readyState === socket.OPEN) socket.send(JSON.stringify(message));
}
