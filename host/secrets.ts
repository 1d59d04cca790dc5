/*
 * Keeps named secrets in a MapFile and gives it a format that encrypts the whole map as JSON on
 * each write. The key has to be read first, because the format needs it to decipher what is
 * stored. A file that fails to decipher counts as empty, as the storage tests show.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { Emitter } from '#core/emitter.ts';
import type { SecretStorage } from '#platform/platform.ts';
import { MapFile, type MapFormat } from './map_file.ts';
import { readKey } from './private_files.ts';

const CIPHER = 'aes-256-gcm';
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** Tokens and passwords in one encrypted file. The key lies beside it, readable only by its owner. */
export class FileSecrets implements SecretStorage {
  /** The names of secrets that a page has changed, for the other pages. */
  readonly writtenByPages = new Emitter<{ readonly writer: object; readonly names: readonly string[] }>();
  private readonly file: MapFile<string>;

  constructor(folder: string) {
    const key = readKey(join(folder, 'secrets.key'), KEY_BYTES);
    // With true, a change that cannot be stored is taken back in memory too; the storage tests
    // rely on it.
    this.file = new MapFile(join(folder, 'secrets'), encrypted(key), true);
  }

  get names(): string[] {
    return [...this.file.entries.keys()];
  }

  has(name: string): boolean {
    return this.file.entries.has(name);
  }

  async read(name: string): Promise<string | null> {
    return this.file.entries.get(name) ?? null;
  }

  write(name: string, secret: string | null): Promise<void> {
    return this.file.set(name, secret);
  }

  release(): Promise<void> {
    return this.file.release();
  }
}

/** The file contains the nonce, the tag and the cipher text. */
function encrypted(key: Buffer): MapFormat<string> {
  return {
    read(bytes) {
      const decipher = createDecipheriv(CIPHER, key, bytes.subarray(0, NONCE_BYTES));
      // The tag must be set before final, which throws if key, nonce, tag and text do not fit
      // together.
      decipher.setAuthTag(bytes.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES));
      const text = Buffer.concat([
        decipher.update(bytes.subarray(NONCE_BYTES + TAG_BYTES)),
        decipher.final(),
      ]);
      return new Map(Object.entries<string>(JSON.parse(text.toString())));
    },
    write(entries) {
      // A nonce must not repeat under one key in GCM, so each write draws a new one.
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(CIPHER, key, nonce);
      const text = Buffer.concat([
        cipher.update(JSON.stringify(Object.fromEntries(entries))),
        cipher.final(),
      ]);
      // getAuthTag works only after final. The parts take bytes 0 to 11, 12 to 27, and 28 onwards.
      return Buffer.concat([nonce, cipher.getAuthTag(), text]);
    },
  };
}
