import type { AddressInfo } from 'node:net';
import { type WebSocket, WebSocketServer } from 'ws';
import type { FromVoiceServer, ToVoiceServer, VoiceUser } from '#platform/voice_messages.ts';

/** What a token permits. */
export interface VoicePass {
  readonly channelId: string;
  readonly personId: string;
  /** In milliseconds since 1970. */
  readonly expiresAt: number;
}

/** Who may enter a channel, and who else is in it. */
interface VoiceChannelRules {
  /** Null when the token is not for this channel, or the channel has closed. */
  passOf(channelId: string, token: string): VoicePass | null;
  /** The recording or video of a person without a session, if the channel has one. */
  residentOf(channelId: string): Pick<VoiceUser, 'media'> | null;
  /** Called when everyone has left or lost their connection. */
  emptied(channelId: string): void;
}

interface Member {
  readonly id: number;
  readonly personId: string;
  socket: WebSocket;
  /** The timer that first announces the end of the token, then disconnects the member. */
  expiry?: NodeJS.Timeout;
  /** The timer that removes a member whose connection broke. */
  absence?: NodeJS.Timeout;
}

const RESIDENT = 1;
/** How long a person without a session takes to join. */
const RESIDENT_DELAY_MS = 800;
/** How long a member with a broken connection may take to return. */
const RECONNECT_TIMEOUT_MS = 15_000;
const BROKEN = 1006;
const NOT_ALLOWED = 1008;

/** Connects the members of a channel. Their sound and video go directly from device to device. */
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

  /** Cuts all connections without closing them, as a network failure does. */
  breakConnections(): void {
    for (const socket of this.server.clients) socket.terminate();
  }

  async release(): Promise<void> {
    this.breakConnections();
    await new Promise((resolve) => this.server.close(resolve));
    for (const { absence, expiry } of [...this.channels.values()].flatMap((members) => [...members])) {
      clearTimeout(absence);
      clearTimeout(expiry);
    }
  }

  private welcome(socket: WebSocket, message: ToVoiceServer): void {
    const pass = 'join' in message ? this.validPass(message.join.channelId, message.join.token) : null;
    if (!pass) {
      socket.close(NOT_ALLOWED, 'no such channel, or the token has expired');
      return;
    }
    const { channelId, personId } = pass;
    const members = this.channels.get(channelId) ?? new Set<Member>();
    this.channels.set(channelId, members);
    const resident = this.rules.residentOf(channelId);
    const known = [...members].find((member) => member.personId === personId);
    const member: Member = known ?? { id: ++this.lastId, personId, socket };
    const others: VoiceUser[] = [...members].filter((one) => one !== member).map(({ id }) => ({ id }));
    if (known) {
      clearTimeout(known.absence);
      known.socket = socket;
      tell(known, { joined: resident ? [...others, { id: RESIDENT, ...resident }] : others });
    } else {
      tell(member, { joined: others });
      for (const other of members) tell(other, { userJoined: { id: member.id } });
      members.add(member);
      if (resident) {
        setTimeout(() => tell(member, { userJoined: { id: RESIDENT, ...resident } }), RESIDENT_DELAY_MS);
      }
    }
    watchToken(member, pass);
    socket.on('message', (frame) => {
      const next = JSON.parse(String(frame)) as ToVoiceServer;
      const renewed = 'newToken' in next ? this.validPass(channelId, next.newToken) : null;
      if (renewed) watchToken(member, renewed);
      if (!('signal' in next)) return;
      const receiver = [...members].find(({ id }) => id === next.to);
      if (receiver) tell(receiver, { from: member.id, signal: next.signal });
    });
    const leave = () => {
      clearTimeout(member.expiry);
      members.delete(member);
      for (const other of members) tell(other, { userLeft: member.id });
      if (members.size === 0) this.rules.emptied(channelId);
    };
    socket.on('close', (code) => {
      if (member.socket !== socket) return;
      if (code === BROKEN) member.absence = setTimeout(leave, RECONNECT_TIMEOUT_MS);
      else leave();
    });
  }

  private validPass(channelId: string, token: string): VoicePass | null {
    const pass = this.rules.passOf(channelId, token);
    return pass && pass.expiresAt > Date.now() ? pass : null;
  }
}

/** Asks for a new token after half of the time that is left, and disconnects the member at its end. */
function watchToken(member: Member, { expiresAt }: VoicePass): void {
  const half = (expiresAt - Date.now()) / 2;
  clearTimeout(member.expiry);
  member.expiry = setTimeout(() => {
    tell(member, { tokenExpiring: true });
    member.expiry = setTimeout(() => member.socket.close(NOT_ALLOWED, 'the token has expired'), half);
  }, half);
}

function tell({ socket }: Member, message: FromVoiceServer): void {
  if (socket.readyState === socket.OPEN) socket.send(JSON.stringify(message));
}
