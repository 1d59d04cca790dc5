/*
 * Keeps each transfer as JSON in its own folder, under its series, with its video and cover beside
 * it. Paths are derived from the series and the transfer's id alone, so the account is known only
 * after reading a task; madeBy therefore walks through all folders and filters by maker, and
 * removeAllOf deletes what it yields.
 */
import { readOrNull } from '#core/json.ts';
import type { UserId } from '#data/ids.ts';
import type { FileStorage, StoredFile } from '#platform/platform.ts';
import { readTransferTask, type TransferTask, transferTaskToJson } from './transfer_task.ts';

const FOLDER = 'documents';
const PLACE = 'transfers';
const TASK_FILE = 'task.json';

type TaskPlace = Pick<TransferTask, 'id' | 'ownerId'>;

/** The transfers stored on the device, of every account: a folder per series, and in it one per clip. */
export class StoredTransfers {
  constructor(private readonly files: Omit<FileStorage, 'url'>) {}

  idsOf(seriesId: string): Promise<string[]> {
    return this.files.list(FOLDER, `${PLACE}/${seriesId}`);
  }

  /** Null when nothing readable is stored there. */
  async read(place: TaskPlace): Promise<TransferTask | null> {
    const stored = await this.files.read(FOLDER, this.fileOf(place, TASK_FILE).path);
    // Unreadable JSON becomes null here, so one broken file does not stop a walk over all
    // transfers.
    const task = stored && readOrNull(() => readTransferTask(new TextDecoder().decode(stored)));
    // A task whose id differs from its folder's name counts as unreadable, since later writes and
    // removals would go to another folder.
    return task?.id === place.id ? task : null;
  }

  async write(task: TransferTask): Promise<void> {
    const json = new TextEncoder().encode(JSON.stringify(transferTaskToJson(task)));
    await this.files.write(FOLDER, this.fileOf(task, TASK_FILE).path, json);
  }

  remove({ ownerId, id }: TaskPlace): Promise<void> {
    return this.files.remove(FOLDER, `${PLACE}/${ownerId}/${id}`);
  }

  fileOf({ ownerId, id }: TaskPlace, name: string): StoredFile {
    return { folder: FOLDER, path: `${PLACE}/${ownerId}/${id}/${name}` };
  }

  /** All transfers that a person has started, in every series. */
  async *madeBy(userId: UserId): AsyncIterable<TransferTask> {
    for (const ownerId of await this.files.list(FOLDER, PLACE)) {
      for (const id of await this.idsOf(ownerId)) {
        const task = await this.read({ ownerId, id });
        if (task?.makerId === userId) yield task;
      }
    }
  }

  async removeAllOf(userId: UserId): Promise<void> {
    // The ids of a series are listed before its first task is yielded, so removing during the walk
    // skips none.
    for await (const task of this.madeBy(userId)) await this.remove(task);
  }
}
