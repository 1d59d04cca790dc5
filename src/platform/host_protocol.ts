import { packMessage, unpackMessage } from './message_format.ts';
import type {
  Datagram,
  FileFolder,
  HttpRequest,
  NetworkKind,
  SettingChange,
  SettingValue,
  SocketClosed,
  SqlRow,
  SqlValue,
  StoredFile,
  StoredFilePiece,
} from './platform.ts';
import { HttpError, type HttpFailure, PlatformError } from './platform.ts';
import type { PackedChanges, PackedResult } from './sql_changes.ts';

/**
 * The calls between page and host, for both ends. The caller numbers what it opens. When the connection
 * breaks, the host closes everything that the page had opened.
 */
export interface HostFunctions {
  sendHttp(id: number, request: RemoteHttpRequest): Promise<RemoteHttpResponse>;
  abortHttp(id: number): void;

  openDatagrams(id: number): Promise<void>;
  sendDatagram(id: number, datagram: Datagram): Promise<void>;
  closeDatagrams(id: number): void;
  lookUp(hostName: string): Promise<string>;

  openSocket(id: number, url: string, options: SocketOptions): void;
  sendToSocket(id: number, message: Uint8Array | string): void;
  closeSocket(id: number, closing: Partial<SocketClosed>): void;

  /** Calls the page's `buildSchema` when the file is new or older. */
  openDatabase(name: string, version: number): Promise<void>;
  closeDatabase(name: string): Promise<void>;
  execute(on: SqlTarget, statement: string): Promise<void>;
  query(on: SqlTarget, statement: string, values: readonly SqlValue[]): Promise<SqlRow[]>;
  changeAll(on: SqlTarget, changes: readonly PackedChanges[]): Promise<PackedResult[]>;
  beginTransaction(name: string, exclusive: boolean): Promise<number>;
  endTransaction(transaction: number, commit: boolean): Promise<void>;

  writeSettings(changes: Readonly<Record<string, SettingValue | null>>): Promise<void>;
  readSecret(name: string): Promise<string | null>;
  writeSecrets(changes: Readonly<Record<string, string | null>>): Promise<void>;

  writeFile(folder: FileFolder, path: string, content: RemoteContent): Promise<void>;
  readFile(folder: FileFolder, path: string): Promise<Uint8Array | null>;
  fileSize(folder: FileFolder, path: string): Promise<number | null>;
  listFiles(folder: FileFolder, path: string | null): Promise<string[]>;
  removeFile(folder: FileFolder, path: string): Promise<void>;

  networkKind(): NetworkKind;
}

/** The size of one piece of lent content. */
export const PIECE_BYTES = 256 * 1024;

export interface PageFunctions {
  httpSent(id: number, sentBytes: number, totalBytes: number): void;
  /** Reads a piece of content that the page has lent; the last piece is shorter. */
  readContent(id: number, start: number): Promise<Uint8Array>;
  datagramReceived(id: number, datagram: Datagram): void;
  socketOpened(id: number): void;
  socketReceived(id: number, message: Uint8Array | string): void;
  socketClosed(id: number, closed: SocketClosed): void;
  /** Creates the schema when there is no earlier version, otherwise upgrades it. */
  buildSchema(name: string, transaction: number, fromVersion: number): Promise<void>;
  databaseReplaced(name: string): void;
  /** Another page has changed a setting. */
  settingChanged(change: SettingChange): void;
  /** Another page has changed a secret, or removed it if it is no longer `kept`. */
  secretChanged(name: string, kept: boolean): void;
}

/** Small content itself, or a reference to large content that the host reads from the page. */
export type RemoteContent = Uint8Array | { readonly id: number; readonly size: number };

export type RemoteHttpRequest = Omit<HttpRequest, 'body' | 'signal' | 'onSent'> & {
  body?: string | RemoteContent | StoredFile | StoredFilePiece;
  reportSent: boolean;
};

interface RemoteHttpResponse {
  readonly status: number;
  readonly headers: Record<string, string>;
  readonly body: Uint8Array;
}

export interface SocketOptions {
  readonly headers?: Record<string, string>;
  readonly protocols?: string[];
}

/** An open database's name, or the number of a transaction. */
export type SqlTarget = string | number;

/** The path and protocol of the connection between page and host. The run's token is sent as a second protocol. */
export const CONNECTION_PATH = '/connection';
export const CONNECTION_PROTOCOL = 'porchlight';

/** A call, or its answer, with the error in `e`. */
interface Message {
  e?: unknown;
}

interface RemoteFailure {
  readonly message: string;
  readonly http?: { kind: HttpFailure; maybeReached: boolean };
}

/** How both ends encode messages. An `HttpError` keeps its type, any other error only its message. */
export const connectionFormat = {
  serialize: (message: Message) =>
    packMessage(message.e === undefined ? message : { ...message, e: describeError(message.e) }),
  deserialize(frame: string | ArrayBuffer | Uint8Array): Message {
    const message = unpackMessage(frame) as Message;
    return message.e === undefined ? message : { ...message, e: restoreError(message.e as RemoteFailure) };
  },
};

function describeError(error: unknown): RemoteFailure {
  const message = error instanceof Error ? error.message : String(error);
  if (!(error instanceof HttpError)) return { message };
  return { message, http: { kind: error.kind, maybeReached: error.maybeReached } };
}

function restoreError({ message, http }: RemoteFailure): PlatformError {
  return http ? new HttpError(http.kind, http.maybeReached, message) : new PlatformError(message);
}
