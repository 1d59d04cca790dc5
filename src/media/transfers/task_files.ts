import type { FileStorage, StoredFile } from '#platform/platform.ts';
import type { StoredTransfers } from './stored_transfers.ts';
import type { TransferTask } from './transfer_task.ts';

interface PickedFiles {
  readonly video: File;
  readonly cover: File;
}

/** The files of one series' tasks: picked by the person, then copied to the device beside the task itself. */
export class TaskFiles {
  /** Picked files of new tasks, until they are copied to the device. */
  private readonly picked = new Map<TransferTask, PickedFiles>();
  /** Ends the copying of a removed task's picked files. */
  private readonly copies = new WeakMap<TransferTask, AbortController>();
  /** The latest write to each task's file. */
  private readonly writes = new WeakMap<TransferTask, Promise<void>>();

  constructor(
    private readonly stored: StoredTransfers,
    private readonly files: Pick<FileStorage, 'size' | 'write'>,
    /** Aborted when the tasks' manager is released. */
    private readonly released: AbortSignal,
  ) {}

  addPicked(task: TransferTask, picked: PickedFiles): void {
    this.picked.set(task, picked);
  }

  pickedOf(task: TransferTask): PickedFiles | undefined {
    return this.picked.get(task);
  }

  forgetPicked(task: TransferTask): void {
    this.picked.delete(task);
  }

  /** A task's cover: the picked file until it is stored, then the stored one. */
  coverOf(task: TransferTask): File | StoredFile {
    return this.picked.get(task)?.cover ?? this.stored.fileOf(task, task.files.coverName);
  }

  /**
   * Copies the picked files into the task's folder, because they are gone with the page. The task itself is
   * stored first: if the application closes during the copy, the person finds their clip and what is missing.
   */
  async copyPicked(task: TransferTask, picked: PickedFiles, signal: AbortSignal): Promise<void> {
    await this.persistTask(task);
    const copying = new AbortController();
    this.copies.set(task, copying);
    const { coverName, videoName } = task.files;
    for (const [name, content] of [
      [coverName, picked.cover],
      [videoName, picked.video],
    ] as const) {
      // Do not write into a folder that was deleted, by the person or with their account.
      if (this.released.aborted ? !(await this.stored.read(task)) : signal.aborted) throw signal.reason;
      const { folder, path } = this.stored.fileOf(task, name);
      await this.files.write(folder, path, content, copying.signal);
    }
    signal.throwIfAborted();
    this.picked.delete(task);
  }

  /** Finds a file in the task's folder; null when it is missing. */
  async find(task: TransferTask, name: string): Promise<StoredFile | null> {
    const file = this.stored.fileOf(task, name);
    return (await this.files.size(file.folder, file.path)) === null ? null : file;
  }

  /** Writes a task's file. Writes run one after another, so that the latest state stays. */
  persistTask(task: TransferTask): Promise<void> {
    const writing = (this.writes.get(task) ?? Promise.resolve()).then(() => this.stored.write(task));
    this.writes.set(
      task,
      writing.catch(() => {}),
    );
    return writing;
  }

  /** Ends the copying of picked files, and waits until the task's file is written. */
  async stopWriting(task: TransferTask): Promise<void> {
    this.copies.get(task)?.abort();
    await this.writes.get(task);
  }
}
