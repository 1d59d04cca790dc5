import { storedName } from '#core/file_name.ts';
import { coerceToText, decodeJsonMap } from '#core/json.ts';
import type { ChatMessage } from '#data/chat/chat_message.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { contentWire } from '#data/chat/wire.ts';
import type { FileStorage, StoredFile } from '#platform/platform.ts';

export interface ChatPicture {
  readonly file: File;
  readonly width: number;
  readonly height: number;
}

/** Brings a picture to where everyone finds it, and gives its address. */
export type UploadPicture = (file: StoredFile, signal: AbortSignal) => Promise<string>;

const FOLDER = 'documents';
const PLACE = 'unsent_pictures';

/** Pictures of one person on their way into a conversation, kept on the device until they are uploaded. */
export class UnsentPictures {
  constructor(
    private readonly userId: string,
    private readonly files: Pick<FileStorage, 'write' | 'remove' | 'list'>,
    private readonly uploadFile: UploadPicture,
    private readonly signal: AbortSignal,
  ) {}

  /** Gives the content of the message that will show the picture. */
  async keep({ file, width, height }: ChatPicture): Promise<string> {
    const path = `${PLACE}/${this.userId}/${storedName(crypto.randomUUID(), file)}`;
    await this.files.write(FOLDER, path, file);
    return JSON.stringify({
      [contentWire.localFile]: path,
      [contentWire.width]: width,
      [contentWire.height]: height,
    });
  }

  /** The content as everyone can read it; the same when there is nothing to upload. */
  async upload(message: ChatMessage): Promise<string> {
    const path = localFileOf(message);
    if (path === null) return message.content;
    const imageUrl = await this.uploadFile({ folder: FOLDER, path }, this.signal);
    const { [contentWire.localFile]: _, ...content } = decodeJsonMap(message.content);
    return JSON.stringify({ ...content, [contentWire.imageUrl]: imageUrl });
  }

  /** Removes what no message shows any longer. */
  async removeAllBut(contents: readonly string[]): Promise<void> {
    const needed = new Set(contents.map(localFileIn));
    const own = await this.files.list(FOLDER, `${PLACE}/${this.userId}`);
    // Earlier versions kept everybody's pictures in one place.
    const shared = (await this.files.list(FOLDER, PLACE)).filter((name) => /^[\da-f]{8}-/.test(name));
    for (const name of [...own.map((one) => `${this.userId}/${one}`), ...shared]) {
      const path = `${PLACE}/${name}`;
      if (!needed.has(path)) await this.files.remove(FOLDER, path);
    }
  }
}

/** For somebody who will not come back. */
export function removeUnsentPictures(files: Pick<FileStorage, 'remove'>, userId: string): Promise<void> {
  return files.remove(FOLDER, `${PLACE}/${userId}`);
}

/** Where an own picture lies until it is uploaded, for `files.url`. */
export function unsentPictureOf(message: ChatMessage): StoredFile | null {
  const path = localFileOf(message);
  return path === null ? null : { folder: FOLDER, path };
}

/** Only a message that has not left the device can speak of its files. */
function localFileOf({ serverId, kind, content }: ChatMessage): string | null {
  return serverId === null && kind === MessageBodyKind.picture.code ? localFileIn(content) : null;
}

const localFileIn = (content: string) => coerceToText(decodeJsonMap(content)[contentWire.localFile]) || null;
