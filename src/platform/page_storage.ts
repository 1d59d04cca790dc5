import type { Boot } from './boot.ts';
import type { HostLine } from './host_line.ts';
import type { FileFolder, FileStorage, SecretStorage, SettingsStorage, SettingValue } from './platform.ts';

export class PageSettings implements SettingsStorage {
  private readonly entries: Map<string, SettingValue>;

  constructor(
    private readonly line: HostLine,
    settings: Boot['settings'],
  ) {
    this.entries = new Map(Object.entries(settings));
  }

  async load(): Promise<ReadonlyMap<string, SettingValue>> {
    return new Map(this.entries);
  }

  write(name: string, value: SettingValue | null): Promise<void> {
    if (value === null) this.entries.delete(name);
    else this.entries.set(name, value);
    return this.line.call('writeSetting', name, value);
  }
}

export class PageSecrets implements SecretStorage {
  private readonly names: Set<string>;

  constructor(
    private readonly line: HostLine,
    names: readonly string[],
  ) {
    this.names = new Set(names);
  }

  has(name: string): boolean {
    return this.names.has(name);
  }

  read(name: string): Promise<string | null> {
    return this.line.call('readSecret', name);
  }

  write(name: string, secret: string | null): Promise<void> {
    if (secret === null) this.names.delete(name);
    else this.names.add(name);
    return this.line.call('writeSecret', name, secret);
  }
}

export class PageFiles implements FileStorage {
  constructor(
    private readonly line: HostLine,
    private readonly token: () => string,
  ) {}

  write(folder: FileFolder, path: string, bytes: Uint8Array): Promise<void> {
    return this.line.call('writeFile', folder, path, bytes);
  }

  read(folder: FileFolder, path: string): Promise<Uint8Array | null> {
    return this.line.call('readFile', folder, path);
  }

  size(folder: FileFolder, path: string): Promise<number | null> {
    return this.line.call('fileSize', folder, path);
  }

  list(folder: FileFolder, path?: string): Promise<string[]> {
    return this.line.call('listFiles', folder, path);
  }

  remove(folder: FileFolder, path: string): Promise<void> {
    return this.line.call('removeFile', folder, path);
  }

  url(folder: FileFolder, path: string): string {
    const names = [this.token(), folder, ...path.split('/')];
    return `/files/${names.map(encodeURIComponent).join('/')}`;
  }
}
