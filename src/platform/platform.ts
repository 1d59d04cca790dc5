import type { Events } from '#core/emitter.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';

/**
 * The outside world as small interfaces, one per service. Most of them need the host process beside the page,
 * reached over one local connection. A service that neither can provide has `available: false`.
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

/** A call to a platform service failed. */
export class PlatformError extends Error {
  override readonly name: string = 'PlatformError';
}

// ---------------------------------------------------------------- http

export interface HttpRequest {
  url: string;
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE' | 'HEAD';
  /** May contain any header, including `Host` and `User-Agent`. */
  headers?: Record<string, string>;
  /** The host sends a stored file directly: its content does not pass through the page. */
  body?: string | Uint8Array | StoredFile | StoredFilePiece;
  /** Connects to this IP address instead of looking the host name up. */
  address?: string;
  /** The host name that the server's certificate must match; by default that of the URL. */
  certificateName?: string;
  /** For the whole request and response. */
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

/** No response came. `maybeReached` is false only when the server certainly did not get the request. */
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
  /** Resolves with any status; rejects with an `HttpError` when no response came. */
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
  /** The first address of a host name, from the system's resolver. */
  lookUp(hostName: string): Promise<string>;
}

export interface SocketClosed {
  readonly code: number;
  readonly reason: string;
}

export interface PlatformSocket {
  readonly opened: Events;
  readonly received: Events<Uint8Array | string>;
  /** Emitted once, also when the connection never opened. */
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
  /** Makes many changes in one call, in order. Outside a transaction they form one. */
  changeAll(changes: readonly { statement: string; values?: readonly SqlValue[] }[]): Promise<SqlChange[]>;
}

export interface DatabaseConnection extends SqlExecutor {
  /**
   * Applies all of the action's changes or none. Other statements of the connection wait for its end, so the
   * action must use only the executor that it is given.
   */
  transaction<T>(
    action: (executor: SqlExecutor) => Promise<T>,
    options?: { exclusive?: boolean },
  ): Promise<T>;
  close(): Promise<void>;
}

/** How the error message ends for a file written by a newer version. */
export const NEWER_FILE = 'was made by a newer version';

export interface DatabaseSchema {
  readonly version: number;
  create(executor: SqlExecutor): Promise<void>;
  upgrade(executor: SqlExecutor, fromVersion: number): Promise<void>;
  /** Called when the file was unreadable, so that it was set aside and a new one created. */
  replaced?(): void;
}

export interface Databases {
  /**
   * Opens a file of the data folder. Creates or upgrades its schema in one exclusive transaction, and refuses
   * a file of a newer version without changing it. Sets a damaged file aside and creates a new one, whenever
   * the damage is found. Openers of the same file share one connection, which closes with the last of them.
   */
  open(name: string, schema: DatabaseSchema): Promise<DatabaseConnection>;
}

export type SettingValue = string | number | boolean | readonly string[];

/** One setting's new value; null when it was removed. */
export interface SettingChange {
  readonly name: string;
  readonly value: SettingValue | null;
}

/** Small values by name. All are in memory after `load`; writes are stored in the background. */
export interface SettingsStorage {
  /** Changes made in another window. */
  readonly changedElsewhere?: Events<SettingChange>;
  load(): Promise<ReadonlyMap<string, SettingValue>>;
  /** Null removes the entry. */
  write(name: string, value: SettingValue | null): Promise<void>;
}

/** Tokens and passwords, encrypted at rest and apart from the settings. */
export interface SecretStorage {
  /** The names of secrets that another window has changed. */
  readonly changedElsewhere?: Events<string>;
  /** Answers without asking the host. */
  has(name: string): boolean;
  read(name: string): Promise<string | null>;
  write(name: string, secret: string | null): Promise<void>;
}

export type FileFolder = 'documents' | 'cache' | 'temporary';

export interface StoredFile {
  readonly folder: FileFolder;
  readonly path: string;
}

/** The bytes of a file from `start` up to, but not including, `end`. */
export interface StoredFilePiece extends StoredFile {
  readonly start: number;
  readonly end: number;
}

/** Files in the application's own folders. A path is a file name with up to three folders before it. */
export interface FileStorage {
  /**
   * Replaces the whole file, or leaves it unchanged on failure. Accepts a picked `File` directly; the signal ends its
   * copying.
   */
  write(folder: FileFolder, path: string, content: Uint8Array | Blob, signal?: AbortSignal): Promise<void>;
  read(folder: FileFolder, path: string): Promise<Uint8Array | null>;
  size(folder: FileFolder, path: string): Promise<number | null>;
  list(folder: FileFolder, path?: string): Promise<string[]>;
  remove(folder: FileFolder, path: string): Promise<void>;
  /** The address under which the page can show the file. */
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
  readonly facts: DeviceFacts;
  readonly locale: string;
}

export type LifecycleState = 'resumed' | 'inactive' | 'hidden' | 'paused' | 'detached';

export interface Lifecycle {
  readonly state: ReadonlySignal<LifecycleState>;
}

/** True when the person cannot see the application. */
export function isOutOfSight({ state }: Lifecycle): boolean {
  return state.value === 'hidden' || state.value === 'paused';
}

export type NetworkKind = 'none' | 'wifi' | 'mobile' | 'ethernet' | 'vpn' | 'unknown';

export interface Connectivity {
  readonly network: ReadonlySignal<NetworkKind>;
  /** Emitted each time a connection returns. */
  readonly restored: Events;
}

export interface Launcher {
  /** Opens an address in another application or tab; false when that failed. */
  open(url: string): Promise<boolean>;
}

export interface Clipboard {
  write(text: string): Promise<void>;
}

export interface ShareSheet {
  readonly available: boolean;
  /** True for a few seconds after each tap, while the browser allows sharing. */
  readonly ready: boolean;
  /** False when the person dismissed the sheet. */
  share(content: { text?: string; file?: File }): Promise<boolean>;
}

export interface CameraRoll {
  /** Saves a picture to the person's device. */
  save(picture: Blob, name: string): Promise<void>;
}

/** The person's own pictures and videos. */
export interface Gallery {
  /** Asks the person to choose a file. Works only during a tap; null when they chose none. */
  pick(kind: 'image' | 'video'): Promise<File | null>;
}

/** A voice channel and the credentials to join it. */
export interface VoiceChannelPlace {
  readonly appId: string;
  readonly channelId: string;
  readonly token: string;
}

export interface VoiceChannelEvents {
  /** Called when a user can be heard, or also seen if the stream has a video track. */
  onFirstRemoteMedia(userId: number, media: MediaStream): void;
  onUserOffline(userId: number): void;
  /** Called some time before the token expires. Without a new one the person is disconnected. */
  onTokenExpiring(): void;
  /** Called when the person has lost the channel for good, not when they leave it. */
  onDisconnected(): void;
  /** Called when the others can no longer hear the person, although not muted, and when they can again. */
  onMicrophoneChange(works: boolean): void;
}

export interface VoiceChannel {
  /** Mutes or unmutes the person's microphone. */
  enableLocalAudio(enabled: boolean): Promise<void>;
  renewToken(token: string): Promise<void>;
  leaveChannel(): Promise<void>;
}

/** `unusable` when there is no microphone, or another application holds it. */
export type MicrophoneState = 'ready' | 'forbidden' | 'unusable';

/** Joins voice channels. */
export interface VoiceEngine {
  /** Opens the microphone for a moment. Asks the person if they never decided. */
  requestMicrophone(): Promise<MicrophoneState>;
  /**
   * Resolves when the person is in the channel and can be heard. Aborting the signal earlier leaves no trace
   * of them there.
   */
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

/** A small window in which a video continues when the person leaves the application. */
export interface PictureInPicture {
  readonly available: boolean;
  readonly shown: ReadonlySignal<boolean>;
  /**
   * Opens the window automatically until the returned function is called, in this shape where the system
   * allows it.
   */
  openAutomatically(shape: { readonly width: number; readonly height: number }): () => void;
}
