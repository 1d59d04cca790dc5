import { storedName } from '#core/file_name.ts';
import { decodeJsonMap } from '#core/json.ts';
import { type ChatMessage, localFileIn, localFileOf } from '#data/chat/chat_message.ts';
import { contentWire } from '#data/chat/wire.ts';
import type { UserId } from '#data/ids.ts';
import type { FileStorage, StoredFile } from '#platform/platform.ts';

export interface ChatPicture {
  readonly file: File;
  readonly width: number;
  readonly height: number;
}

/** Uploads a picture and returns its public address. */
export type UploadPicture = (file: StoredFile, signal: AbortSignal) => Promise<string>;

const FOLDER = 'documents';
const PLACE = 'unsent_pictures';

/** One person's outgoing pictures, stored on the device until they are uploaded. */
export class UnsentPictures {
  constructor(
    private readonly userId: UserId,
    private readonly files: Pick<FileStorage, 'write' | 'remove' | 'list'>,
    private readonly uploadFile: UploadPicture,
    private readonly signal: AbortSignal,
  ) {}

  /** Stores a picture and returns the content of its message. */
  async keep({ file, width, height }: ChatPicture): Promise<string> {
    const path = `${PLACE}/${this.userId}/${storedName(crypto.randomUUID(), file)}`;
    await this.files.write(FOLDER, path, file);
    return JSON.stringify({
      [contentWire.localFile]: path,
      [contentWire.width]: width,
      [contentWire.height]: height,
    });
  }

  /** Uploads a message's picture and returns the public content; unchanged when there is nothing to upload. */
  async upload(message: ChatMessage): Promise<string> {
    const path = localFileOf(message);
    if (path === null) return message.content;
    const imageUrl = await this.uploadFile({ folder: FOLDER, path }, this.signal);
    const { [contentWire.localFile]: _, ...content } = decodeJsonMap(message.content);
    return JSON.stringify({ ...content, [contentWire.imageUrl]: imageUrl });
  }

  /** Removes a message's picture from the device. If it fails, the next start removes it. */
  forget(message: ChatMessage): void {
    const path = localFileOf(message);
    if (path !== null) this.files.remove(FOLDER, path).catch(() => {});
  }

  /** Removes pictures that no message uses. */
  async removeAllBut(contents: readonly string[]): Promise<void> {
    const needed = new Set(contents.map(localFileIn));
    const own = await this.files.list(FOLDER, `${PLACE}/${this.userId}`);
    // Earlier versions stored all people's pictures in one folder.
    const shared = (await this.files.list(FOLDER, PLACE)).filter((name) => /^[\da-f]{8}-/.test(name));
    for (const name of [...own.map((one) => `${this.userId}/${one}`), ...shared]) {
      const path = `${PLACE}/${name}`;
      if (!needed.has(path)) await this.files.remove(FOLDER, path);
    }
  }
}

/** Removes all unsent pictures of a person who closed their account. */
export function removeUnsentPictures(files: Pick<FileStorage, 'remove'>, userId: UserId): Promise<void> {
  return files.remove(FOLDER, `${PLACE}/${userId}`);
}

/** The local file of a picture that is not uploaded yet, for `files.url`. */
export function unsentPictureOf(message: ChatMessage): StoredFile | null {
  const path = localFileOf(message);
  return path === null ? null : { folder: FOLDER, path };
}
