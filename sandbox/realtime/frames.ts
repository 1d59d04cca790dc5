import protobuf from 'protobufjs';

/** The part of the realtime protocol that the sandbox supports. Other fields are ignored. */
const schema = protobuf.parse(
  `syntax = "proto3";

  message Command {
    uint32 id = 1;
    ConnectRequest connect = 4;
    SubscribeRequest subscribe = 5;
    ChannelRequest unsubscribe = 6;
    PublishRequest publish = 7;
    Nothing ping = 11;
    ConnectRequest refresh = 14;
  }
  message ConnectRequest { string token = 1; }
  message ChannelRequest { string channel = 1; }
  message SubscribeRequest {
    string channel = 1; string token = 2; bool recover = 3; string epoch = 6; uint64 offset = 7;
  }
  message PublishRequest { string channel = 1; bytes data = 2; }

  message Reply {
    uint32 id = 1;
    Error error = 2;
    Push push = 4;
    ConnectResult connect = 5;
    SubscribeResult subscribe = 6;
    Nothing unsubscribe = 7;
    Nothing publish = 8;
    Nothing ping = 12;
    ConnectResult refresh = 14;
  }
  message Error { uint32 code = 1; string message = 2; }
  message Push { string channel = 2; Publication pub = 4; }
  message Publication { bytes data = 4; uint64 offset = 6; }
  message ConnectResult { string client = 1; bool expires = 3; uint32 ttl = 4; uint32 ping = 7; bool pong = 8; }
  message SubscribeResult {
    bool recoverable = 3; string epoch = 6; repeated Publication publications = 7;
    bool recovered = 8; uint64 offset = 9; bool positioned = 10; bool was_recovering = 12;
  }
  message Nothing {}`,
  { keepCase: true },
).root;

const commandType = schema.lookupType('Command');
const replyType = schema.lookupType('Reply');

export interface SubscribeRequest {
  readonly channel: string;
  readonly token: string;
  /** The client reconnects and has all publications up to the offset. */
  readonly recover: boolean;
  readonly epoch: string;
  readonly offset: number;
}

/** A command has one member besides the id. Without id and member it answers a ping. */
export interface Command {
  readonly id: number;
  readonly connect: { readonly token: string } | null;
  readonly subscribe: SubscribeRequest | null;
  readonly unsubscribe: { readonly channel: string } | null;
  readonly publish: { readonly channel: string; readonly data: Uint8Array } | null;
  readonly ping: object | null;
  readonly refresh: { readonly token: string } | null;
}

export interface Publication {
  readonly data: Uint8Array;
  /** The number of the publication in its channel. */
  readonly offset: number;
}

interface Expiry {
  readonly expires: boolean;
  /** The remaining lifetime of the token, in seconds. */
  readonly ttl: number;
}

/** A reply without members is a ping. */
export interface Reply {
  readonly id?: number;
  readonly error?: { readonly code: number; readonly message: string };
  readonly push?: { readonly channel: string; readonly pub: Publication };
  readonly connect?: Expiry & { readonly client: string; readonly ping: number; readonly pong: boolean };
  readonly subscribe?: {
    readonly recoverable: boolean;
    readonly positioned: boolean;
    readonly epoch: string;
    readonly offset: number;
    readonly was_recovering: boolean;
    readonly recovered: boolean;
    readonly publications: readonly Publication[];
  };
  readonly unsubscribe?: object;
  readonly publish?: object;
  readonly ping?: object;
  readonly refresh?: Expiry;
}

/** Reads the commands of a frame, each of which is preceded by its length. */
export function readCommands(frame: Uint8Array): Command[] {
  const reader = protobuf.Reader.create(frame);
  const commands: Command[] = [];
  while (reader.pos < reader.len) {
    const command = commandType.decodeDelimited(reader);
    commands.push(commandType.toObject(command, { longs: Number, defaults: true }) as Command);
  }
  return commands;
}

export function writeReply(reply: Reply): Uint8Array {
  return replyType.encodeDelimited(reply).finish();
}
