import { textTable } from '#core/text_table.ts';
import {
  type DatabaseConnection,
  type Databases,
  NEWER_FILE,
  PlatformError,
  type SqlExecutor,
  type SqlRow,
  type SqlValue,
} from '#platform/platform.ts';
import { chatSchema } from './schema.ts';

export const CHAT_FILE = 'chat.db';

const texts = textTable({
  newerFile: '聊天记录打不开，请更新应用后再试',
  cannotOpen: '聊天记录暂时打不开，请稍后再试',
  replaced: '聊天记录损坏了，正在从服务器重新取回',
  diskFull: '设备空间满了，新消息存不下',
});

export interface ChatFileTrouble {
  /** Receives messages for the person. */
  readonly tell?: (text: string) => void;
  /** Called when the file was damaged and an empty one has replaced it. */
  readonly onReplaced?: () => void;
}

/** The file with the chats. Opens with the first operation, and again with the next one after a failure. */
export class ChatFile {
  private connection: Promise<DatabaseConnection> | undefined;
  private released = false;
  private diskFull = false;

  constructor(
    private readonly databases: Databases,
    private readonly trouble: ChatFileTrouble = {},
  ) {}

  async query(statement: string, values: readonly SqlValue[]): Promise<SqlRow[]> {
    return (await this.open()).query(statement, values);
  }

  /** Carries out all changes or none. */
  async changeAll(changes: Parameters<SqlExecutor['changeAll']>[0]) {
    const connection = await this.open();
    try {
      const results = await connection.changeAll(changes);
      this.diskFull = false;
      return results;
    } catch (cause) {
      if (!(cause as Error).message.endsWith('disk is full')) throw cause;
      if (!this.diskFull) this.trouble.tell?.(texts.diskFull); // reported once, however many messages are lost
      this.diskFull = true;
      throw new PlatformError(texts.diskFull, { cause });
    }
  }

  async transaction<T>(run: (executor: SqlExecutor) => Promise<T>): Promise<T> {
    return (await this.open()).transaction(run);
  }

  /** Closes the file; later calls fail. */
  release(): void {
    this.released = true;
    this.connection?.then((connection) => connection.close()).catch(() => {});
  }

  private async open(): Promise<DatabaseConnection> {
    if (this.released) throw new PlatformError('the chats of this person are closed');
    const replaced = () => {
      if (this.released) return;
      this.trouble.tell?.(texts.replaced);
      this.trouble.onReplaced?.();
    };
    this.connection ??= this.databases.open(CHAT_FILE, { ...chatSchema, replaced }).catch((cause) => {
      this.connection = undefined;
      const isNewer = (cause as Error).message.endsWith(NEWER_FILE);
      throw new PlatformError(isNewer ? texts.newerFile : texts.cannotOpen, { cause });
    });
    return this.connection;
  }
}
