import { readFileSync, renameSync } from 'node:fs';
import { replaceFile } from './replace_file.ts';

export interface MapFormat<T> {
  read(bytes: Buffer): Map<string, T>;
  write(entries: ReadonlyMap<string, T>): Uint8Array | string;
}

/** A small map that is held in memory and written to its file as a whole, one write at a time. */
export class MapFile<T> {
  readonly entries: Map<string, T>;
  /** What the file contains. */
  private stored: ReadonlyMap<string, T>;
  private last: Promise<void> = Promise.resolve();
  private next: Promise<void> | undefined;

  constructor(
    private readonly path: string,
    private readonly format: MapFormat<T>,
    /** Takes back changes that could not be written. Without it, the next write contains them. */
    private readonly undoesFailed = false,
  ) {
    this.entries = this.read();
    this.stored = new Map(this.entries);
  }

  /** Changes an entry at once; resolves when the file contains it. Null removes the entry. */
  set(name: string, value: T | null): Promise<void> {
    if (value === null) this.entries.delete(name);
    else this.entries.set(name, value);
    // The running write may not contain this change, so one more write follows for all changes until then.
    this.next ??= this.last = this.last
      .catch(() => {})
      .then(() => {
        this.next = undefined;
        return this.store(new Map(this.entries));
      });
    return this.next;
  }

  /** Resolves when all changes are written. */
  async release(): Promise<void> {
    await this.last.catch(() => {});
  }

  private async store(entries: ReadonlyMap<string, T>): Promise<void> {
    try {
      const content = this.format.write(entries);
      await replaceFile(this.path, content, { temporary: `${this.path}.new`, lasting: true });
      this.stored = entries;
    } catch (error) {
      if (this.undoesFailed) this.undo(entries);
      throw error;
    }
  }

  /** Entries that have changed again since then stay. */
  private undo(failed: ReadonlyMap<string, T>): void {
    for (const name of new Set([...failed.keys(), ...this.stored.keys()])) {
      if (this.entries.get(name) !== failed.get(name)) continue;
      const before = this.stored.get(name);
      if (before === undefined) this.entries.delete(name);
      else this.entries.set(name, before);
    }
  }

  private read(): Map<string, T> {
    let bytes: Buffer;
    try {
      bytes = readFileSync(this.path);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return new Map();
      throw error;
    }
    try {
      return this.format.read(bytes);
    } catch {
      renameSync(this.path, `${this.path}.damaged`); // kept for inspection
      console.warn(`${this.path} could not be read: starting without it`);
      return new Map();
    }
  }
}
