/*
 * Stores settings, secrets and files through the host. Settings and the names of secrets are also
 * held in memory: a write updates them first and then enters `PendingChanges`, which gathers
 * writes into calls and repeats them after the host was away. Until a write is stored, it takes
 * precedence over changes reported from elsewhere and over the host's answer to a read. File
 * operations go straight to the host, without this queue.
 */
import { Emitter } from '#core/emitter.ts';
import type { Boot } from './boot.ts';
import { HostAwayError, type HostConnection } from './host_connection.ts';
import type { RemoteContent } from './host_protocol.ts';
import type { PageContent } from './page_content.ts';
import type {
  FileFolder,
  FileStorage,
  SecretStorage,
  SettingChange,
  SettingsStorage,
  SettingValue,
} from './platform.ts';

/**
 * The wrapper gives each write its own identity, and lets `get` tell a waiting removal (null) from
 * nothing waiting (undefined).
 */
interface Change<T> {
  readonly value: T | null;
}

/**
 * Changes on their way to the host. Those of one moment go out in one call, and again after the host was away. None waits
 * until an earlier one is stored: the page may close before that.
 */
class PendingChanges<T> {
  private readonly waiting = new Map<string, Change<T>>();
  private next: Map<string, Change<T>> | undefined;
  private sending = Promise.resolve();

  constructor(private readonly send: (changes: Record<string, T | null>) => Promise<void>) {}

  get(name: string): T | null | undefined {
    return this.waiting.get(name)?.value;
  }

  /** Resolves when the host has stored the value. */
  add(name: string, value: T | null): Promise<void> {
    // A new object even for an equal value, because `isLatest` compares identity to find out
    // whether a later write has replaced this one.
    const change = { value };
    this.waiting.set(name, change);
    if (!this.next) {
      const changes = new Map<string, Change<T>>();
      this.next = changes;
      // Runs once the current synchronous code has finished. Writing a=1, b=2, a=3 in a row thus
      // makes one call with a=3 and b=2, and all three writers get the same promise.
      this.sending = Promise.resolve().then(() => {
        // Cleared before sending, so that a write made during the call starts a new batch instead
        // of joining one that has already left.
        this.next = undefined;
        return this.sendAll(changes);
      });
    }
    this.next.set(name, change);
    return this.sending;
  }

  private async sendAll(changes: ReadonlyMap<string, Change<T>>): Promise<void> {
    const isLatest = ([name, change]: [string, Change<T>]) => this.waiting.get(name) === change;
    try {
      await this.send(Object.fromEntries([...changes].map(([name, { value }]) => [name, value])));
    } catch (error) {
      if (!(error instanceof HostAwayError)) throw error;
      // Repeats only what no later write has replaced. If a=1 and b=2 fail and a=5 was added
      // meanwhile, only b=2 goes out again here; a=5 travels in its own batch, and the old a=1
      // cannot overwrite it.
      const left = new Map([...changes].filter(isLatest));
      if (left.size > 0) await this.sendAll(left); // waits until the host is back
    } finally {
      // A newer write of the same name stays waiting: its own batch removes it.
      for (const [name] of [...changes].filter(isLatest)) this.waiting.delete(name);
    }
  }
}

export class PageSettings implements SettingsStorage {
  readonly changedElsewhere = new Emitter<SettingChange>();
  private readonly entries: Map<string, SettingValue>;
  private readonly changes: PendingChanges<SettingValue>;

  constructor(connection: HostConnection, settings: Boot['settings']) {
    this.entries = new Map(Object.entries(settings));
    this.changes = new PendingChanges((changes) => connection.call('writeSettings', changes));
  }

  async load(): Promise<ReadonlyMap<string, SettingValue>> {
    // A copy, so later writes do not alter the map that the caller holds.
    return new Map(this.entries);
  }

  write(name: string, value: SettingValue | null): Promise<void> {
    this.keep({ name, value });
    return this.changes.add(name, value);
  }

  takeOver(change: SettingChange): void {
    // Compared with undefined, because a waiting removal is null and must also win.
    if (this.changes.get(change.name) !== undefined) return; // this page's own value reaches the host later
    this.keep(change);
    this.changedElsewhere.emit(change);
  }

  private keep({ name, value }: SettingChange): void {
    if (value === null) this.entries.delete(name);
    else this.entries.set(name, value);
  }
}

export class PageSecrets implements SecretStorage {
  readonly changedElsewhere = new Emitter<string>();
  private readonly names: Set<string>;
  private readonly changes: PendingChanges<string>;

  constructor(
    private readonly connection: HostConnection,
    names: readonly string[],
  ) {
    this.names = new Set(names);
    this.changes = new PendingChanges((changes) => connection.call('writeSecrets', changes));
    connection.returned.listen(() => {
      for (const name of this.names) this.changedElsewhere.emit(name); // perhaps: nobody told this page meanwhile
    });
  }

  has(name: string): boolean {
    return this.names.has(name);
  }

  /** Waits while the host is away: without an answer, a signed-in person would appear signed out. */
  async read(name: string): Promise<string | null> {
    const changed = this.changes.get(name);
    // A secret just written is returned before the host has it; after a waiting removal this is
    // null.
    if (changed !== undefined) return changed;
    try {
      return await this.connection.call('readSecret', name);
    } catch (error) {
      // Starts over from the top, so a value written during the absence is found without asking
      // the host.
      if (error instanceof HostAwayError) return this.read(name);
      throw error;
    }
  }

  write(name: string, secret: string | null): Promise<void> {
    this.keep(name, secret !== null);
    return this.changes.add(name, secret);
  }

  changed(name: string, kept: boolean): void {
    if (this.changes.get(name) !== undefined) return; // this page's own value reaches the host later
    this.keep(name, kept);
    this.changedElsewhere.emit(name);
  }

  private keep(name: string, kept: boolean): void {
    if (kept) this.names.add(name);
    else this.names.delete(name);
  }
}

export class PageFiles implements FileStorage {
  constructor(
    private readonly connection: HostConnection,
    private readonly content: PageContent,
    private readonly token: () => string,
  ) {}

  write(folder: FileFolder, path: string, content: Uint8Array | Blob, signal?: AbortSignal): Promise<void> {
    const write = (lent: RemoteContent) => this.connection.call('writeFile', folder, path, lent);
    return this.content.lend(content, write, signal);
  }

  read(folder: FileFolder, path: string): Promise<Uint8Array | null> {
    return this.connection.call('readFile', folder, path);
  }

  size(folder: FileFolder, path: string): Promise<number | null> {
    return this.connection.call('fileSize', folder, path);
  }

  list(folder: FileFolder, path?: string): Promise<string[]> {
    return this.connection.call('listFiles', folder, path ?? null);
  }

  remove(folder: FileFolder, path: string): Promise<void> {
    return this.connection.call('removeFile', folder, path);
  }

  url(folder: FileFolder, path: string): string {
    // Each name is encoded separately, which keeps the slashes between folders: 'a b/c.png' in
    // 'cache' ends in `/cache/a%20b/c.png`. The token is asked for on each call, so an address
    // holds the one current at that time.
    const names = [this.token(), folder, ...path.split('/')];
    return `/files/${names.map(encodeURIComponent).join('/')}`;
  }
}
