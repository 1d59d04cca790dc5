import type { Events } from '#core/emitter.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';

/**
 * The outside world, one small interface a service. A page alone cannot do most of it: the host
 * process beside it does, reached over one local connection. What neither can do says so with
 * `available: false`.
 *
 * Classes take only the services that they use: `constructor(private readonly http: HttpClient)`.
 */
export abstract class Platform {
  abstract readonly http: HttpClient;
  abstract readonly datagrams: Datagrams;
  abstract readonly webSocket: WebSockets;
  abstract readonly database: Databases;
  abstract readonly settings: SettingsStorage;
  abstract readonly secrets: SecretStorage;
  abstract readonly files: FileStorage;
  abstract readonly device: Device;
  abstract readonly lifecycle: Lifecycle;
  abstract readonly connectivity: Connectivity;
  abstract readonly launcher: Launcher;
  abstract readonly clipboard: Clipboard;
  abstract readonly share: ShareSheet;
  abstract readonly cameraRoll: CameraRoll;
  abstract readonly gallery: Gallery;
  abstract readonly voiceEngine: VoiceEngine;
  abstract readonly screenProtection: ScreenProtection;
  abstract readonly pictureInPicture: PictureInPicture;
}

/** A service call that could not be carried out. */
export class PlatformError extends Error {
  override readonly name: string = 'PlatformError';
}

// ---------------------------------------------------------------- http

export interface HttpRequest {
  url: string;
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE' | 'HEAD';
  /** Any header, `Host` and `User-Agent` included. */
  headers?: Record<string, string>;
  /** A stored file is sent from where it lies: nothing of it passes through the page. */
  body?: string | Uint8Array | StoredFile | StoredFilePiece;
  /** Connects to this IP address instead of looking the host name up. */
  address?: string;
  /** The name that the server's certificate must be for; the URL's host when absent. */
  certificateName?: string;
  /** For the whole exchange. */
  timeoutMs: number;
  signal?: AbortSignal;
  onSent?(sentBytes: number, totalBytes: number): void;
}

export interface HttpResponse {
  readonly status: number;
  /** Names in lower case. */
  readonly headers: Record<string, string>;
  readonly body: Uint8Array;
  text(): string;
}

export type HttpFailure = 'unreachable' | 'certificate' | 'noReply' | 'timeout' | 'aborted';

/** No answer came. `maybeReached` is false only when the server certainly did not get the request. */
export class HttpError extends PlatformError {
  override readonly name = 'HttpError';

  constructor(
    readonly kind: HttpFailure,
    readonly maybeReached: boolean,
    message: string,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}

export interface HttpClient {
  /** Every status is an answer; fails with an `HttpError` when none came. */
  send(request: HttpRequest): Promise<HttpResponse>;
}

// ---------------------------------------------------------------- sockets

export interface Datagram {
  readonly bytes: Uint8Array;
  readonly address: string;
  readonly port: number;
}

export interface DatagramSocket {
  readonly received: Events<Datagram>;
  send(datagram: Datagram): Promise<void>;
  release(): void;
}

export interface Datagrams {
  open(): Promise<DatagramSocket>;
  /** The first address of a host name, by the system's own look-up. */
  lookUp(hostName: string): Promise<string>;
}

export interface SocketClosed {
  readonly code: number;
  readonly reason: string;
}

export interface PlatformSocket {
  readonly opened: Events;
  readonly received: Events<Uint8Array | string>;
  /** Told once, also when the connection never opened. */
  readonly closed: Events<SocketClosed>;
  send(message: Uint8Array | string): void;
  close(code?: number, reason?: string): void;
}

export interface WebSockets {
  open(url: string, options?: { headers?: Record<string, string>; protocols?: string[] }): PlatformSocket;
}

// ---------------------------------------------------------------- storage

export type SqlValue = string | number | null | Uint8Array;
export type SqlRow = Readonly<Record<string, SqlValue>>;

export interface SqlChange {
  readonly changedRows: number;
  readonly lastRowId: number;
}

/** Statements take bound values: `where peer = ?`. */
export interface SqlExecutor {
  execute(statement: string): Promise<void>;
  query(statement: string, values?: readonly SqlValue[]): Promise<SqlRow[]>;
  change(statement: string, values?: readonly SqlValue[]): Promise<SqlChange>;
  /** Many changes in one trip, in order. Outside a transaction they are one of their own. */
  changeAll(changes: readonly { statement: string; values?: readonly SqlValue[] }[]): Promise<SqlChange[]>;
}

export interface DatabaseConnection extends SqlExecutor {
  /**
   * All of the action or nothing. Other statements of the connection wait for its end, so the action
   * uses the executor that it is given and nothing else.
   */
  transaction<T>(
    action: (executor: SqlExecutor) => Promise<T>,
    options?: { exclusive?: boolean },
  ): Promise<T>;
  close(): Promise<void>;
}

/** How the refusal of a file ends that a newer version has written. */
export const NEWER_FILE = 'was made by a newer version';

export interface DatabaseSchema {
  readonly version: number;
  create(executor: SqlExecutor): Promise<void>;
  upgrade(executor: SqlExecutor, fromVersion: number): Promise<void>;
  /** Told when the file could not be read any more: it was set aside, and another one created. */
  replaced?(): void;
}

export interface Databases {
  /**
   * Opens a file of the data folder. An empty file is created, an older one upgraded, each in one
   * exclusive transaction with its version; a file of a newer version is refused untouched. A damaged one is
   * set aside and created anew, whenever that comes out.
   * Openers of one file share its connection, which closes with the last of them.
   */
  open(name: string, schema: DatabaseSchema): Promise<DatabaseConnection>;
}

export type SettingValue = string | number | boolean | readonly string[];

/** Small values under names. All are in memory after `load`; writes are kept in the background. */
export interface SettingsStorage {
  load(): Promise<ReadonlyMap<string, SettingValue>>;
  /** Null removes the entry. */
  write(name: string, value: SettingValue | null): Promise<void>;
}

/** Tokens and passwords, protected at rest and apart from the settings. */
export interface SecretStorage {
  /** Known without asking the host. */
  has(name: string): boolean;
  read(name: string): Promise<string | null>;
  write(name: string, secret: string | null): Promise<void>;
}

export type FileFolder = 'documents' | 'cache' | 'temporary';

export interface StoredFile {
  readonly folder: FileFolder;
  readonly path: string;
}

/** The bytes of a file from `start` up to, and without, `end`. */
export interface StoredFilePiece extends StoredFile {
  readonly start: number;
  readonly end: number;
}

/** Files below the application's own folders; a path is a name with up to three folders before it. */
export interface FileStorage {
  /** Replaces the whole file, or leaves it as it was. What a person chose may be given as it is: a `File`. */
  write(folder: FileFolder, path: string, content: Uint8Array | Blob): Promise<void>;
  read(folder: FileFolder, path: string): Promise<Uint8Array | null>;
  size(folder: FileFolder, path: string): Promise<number | null>;
  list(folder: FileFolder, path?: string): Promise<string[]>;
  remove(folder: FileFolder, path: string): Promise<void>;
  /** An address under which the page can show the file. */
  url(folder: FileFolder, path: string): string;
}

// ---------------------------------------------------------------- the device

export interface DeviceFacts {
  readonly brand: string | null;
  readonly model: string | null;
  readonly systemName: string | null;
  readonly systemVersion: string | null;
}

export interface PackageFacts {
  readonly name: string;
  readonly version: string;
  readonly build: number;
}

export interface Device {
  readonly application: PackageFacts;
  readonly locale: string;
  facts(): Promise<DeviceFacts>;
}

export type LifecycleState = 'resumed' | 'inactive' | 'hidden' | 'paused' | 'detached';

export interface Lifecycle {
  readonly state: ReadonlySignal<LifecycleState>;
}

/** The person sees nothing of the application. */
export function isOutOfSight({ state }: Lifecycle): boolean {
  return state.value === 'hidden' || state.value === 'paused';
}

export type NetworkKind = 'none' | 'wifi' | 'mobile' | 'ethernet' | 'vpn' | 'unknown';

export interface Connectivity {
  readonly network: ReadonlySignal<NetworkKind>;
  /** Each time a connection returns. */
  readonly restored: Events;
}

export interface Launcher {
  /** Opens an address in another application or tab; false when nothing took it. */
  open(url: string): Promise<boolean>;
}

export interface Clipboard {
  write(text: string): Promise<void>;
}

export interface ShareSheet {
  readonly available: boolean;
  /** It opens for a few seconds after each tap. */
  readonly ready: boolean;
  /** False when the person dismissed the sheet. */
  share(content: { text?: string; file?: File }): Promise<boolean>;
}

export interface CameraRoll {
  /** Hands a picture to the person to keep. */
  save(picture: Blob, name: string): Promise<void>;
}

/** The person's own pictures and videos. */
export interface Gallery {
  /** Lets the person choose one, within a tap only; null when they chose none. */
  pick(kind: 'image' | 'video'): Promise<File | null>;
}

/** Where people hear each other, and what lets one in. */
export interface VoiceChannelPlace {
  readonly appId: string;
  readonly channelId: string;
  readonly token: string;
}

export interface VoiceChannelEvents {
  /** Somebody can be heard, or seen too when there is a picture among the tracks. */
  onFirstRemoteMedia(userId: number, media: MediaStream): void;
  onUserOffline(userId: number): void;
}

export interface VoiceChannel {
  /** Whether the others hear the person. */
  enableLocalAudio(enabled: boolean): Promise<void>;
  leaveChannel(): Promise<void>;
}

/** Brings people's voices to each other. */
export interface VoiceEngine {
  /** Whether the person lets the application hear them. They are asked if they never were. */
  requestMicrophone(): Promise<boolean>;
  /** Done when the person is in the channel and can be heard. Whoever aborts the signal before has never been in it. */
  joinChannel(
    place: VoiceChannelPlace,
    events: VoiceChannelEvents,
    signal: AbortSignal,
  ): Promise<VoiceChannel>;
}

export interface ScreenProtection {
  readonly available: boolean;
  preventCapture(): Promise<void>;
}

/** A small window in which a video goes on when the person leaves the application. */
export interface PictureInPicture {
  readonly available: boolean;
  /** The small window is open. */
  readonly shown: ReadonlySignal<boolean>;
  /** It opens by itself, in this shape where the system lets one choose, until the returned function is called. */
  openAutomatically(shape: { readonly width: number; readonly height: number }): () => void;
}
