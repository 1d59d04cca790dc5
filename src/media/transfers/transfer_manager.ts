import { computed } from '@preact/signals-core';
import { delay } from '#core/delay.ts';
import { Emitter, type Events } from '#core/emitter.ts';
import { storedName } from '#core/file_name.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { waitForValue } from '#core/wait_for_value.ts';
import type { UserId } from '#data/ids.ts';
import type { Clip } from '#data/posts/clip.ts';
import { type Gateway, isLasting } from '#net/gateway.ts';
import type { FileStorage, StoredFile } from '#platform/platform.ts';
import { errorName } from '#telemetry/clean_text.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { TrackRun } from '#telemetry/track_run.ts';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import type { Uploader } from '../upload/uploader.ts';
import { SeriesClips } from './series_clips.ts';
import { StoredTransfers } from './stored_transfers.ts';
import { TaskFiles } from './task_files.ts';
import { texts } from './texts.ts';
import { TransferLocks } from './transfer_locks.ts';
import { TransferTask } from './transfer_task.ts';
import { uploadParts } from './upload_parts.ts';

/** Maximum number of clips that can be in transfer at once. */
export const MAX_TRANSFERS = 10;
/** How long the service may take to create a clip. */
const CREATION_MS = 3000;

export interface NewClip {
  readonly video: File;
  /** Duration of the video, in whole seconds. */
  readonly seconds: number;
  readonly cover: File;
  readonly description: string;
}

export interface TransferServices {
  /** The signed-in person: only their transfers are resumed. */
  readonly userId: UserId;
  readonly gateway: Gateway;
  readonly uploader: Pick<Uploader, 'uploadFile'>;
  readonly files: Omit<FileStorage, 'url'>;
  readonly telemetry: Pick<Telemetry, 'openTrackRun'>;
  /** Fires when the network is back. */
  readonly restored: Events;
  /** A lock that lets only one window work on a transfer. */
  readonly holdWindowLock: (name: string, signal: AbortSignal) => Promise<void>;
}

/**
 * Uploads the clips of one series and creates them. Each unfinished transfer has a folder on the device and
 * is resumed when the application is opened again.
 */
export class TransferManager {
  private readonly scope = new Scope();
  private readonly tasksHolder = this.scope.own(new ValueHolder<readonly TransferTask[]>([]));
  private readonly running = new Map<TransferTask, AbortController>();
  private readonly stored: StoredTransfers;
  private readonly files: TaskFiles;
  private readonly locks: TransferLocks;
  private readonly clips: SeriesClips;
  private readonly arrivals = this.scope.own(new Emitter());
  /** The number of tasks that are being read from the device. */
  private readonly reading = this.scope.own(new ValueHolder(0));

  readonly tasks: ReadonlySignal<readonly TransferTask[]> = this.tasksHolder;
  /** Clips that are created but do not show in the series yet. */
  readonly published: ReadonlySignal<readonly Clip[]>;
  readonly count = computed(() => this.tasksHolder.value.length + this.published.value.length);
  /** Fires when a transfer has created its clip. */
  readonly made: Events = this.arrivals;

  constructor(
    readonly ownerId: string,
    private readonly services: TransferServices,
  ) {
    this.stored = new StoredTransfers(services.files);
    this.files = new TaskFiles(this.stored, services.files, this.scope.signal);
    this.locks = new TransferLocks(ownerId, services.holdWindowLock);
    this.clips = this.scope.own(new SeriesClips(ownerId, services.gateway));
    this.published = this.clips.published;
    this.scope.own(
      services.restored.listen(() => {
        for (const task of this.tasksHolder.peek()) {
          if (task.status.peek() === null) continue;
          if (task.unwanted) this.removeTask(task).catch(() => {});
          else void this.startTask(task);
        }
      }),
    );
  }

  /** Resumes the transfers that an earlier run or another window has left. */
  async restoreTasks(): Promise<void> {
    this.reloadPublished().catch(() => {}); // they are requested again later
    const ids = await this.stored.idsOf(this.ownerId);
    await Promise.all(ids.map((id) => this.takeUp(id)));
  }

  reloadPublished(): Promise<void> {
    return this.clips.reloadPublished();
  }

  addTask({ video, seconds, cover, description }: NewClip): void {
    const names = { videoName: storedName('video', video), coverName: storedName('cover', cover) };
    const { userId } = this.services;
    const task = new TransferTask(this.freshId(), this.ownerId, userId, names, seconds, description);
    this.files.addPicked(task, { video, cover });
    this.tasksHolder.update((tasks) => [...tasks, task]);
    void this.startTask(task);
  }

  /** Uploads the missing parts and creates the clip. Failures appear in the task's `status`. */
  async startTask(task: TransferTask): Promise<void> {
    if (this.running.has(task)) return;
    const controller = new AbortController();
    this.running.set(task, controller);
    task.status.value = null;
    task.unwanted = false;
    const { signal } = controller;
    const run = this.services.telemetry.openTrackRun('publishing', {
      fields: { contentKind: 'drama', contentId: this.ownerId },
    });
    run.reportStep('start');
    try {
      await this.storeFiles(task, signal);
      await uploadParts(task, { uploader: this.services.uploader, files: this.files }, signal);
      run.reportStep('uploaded');
      await this.waitForEarlier(task, signal);
      await this.publishTask(task, run, signal);
    } catch (error) {
      const given = signal.aborted;
      this.running.delete(task);
      if (this.scope.released) this.locks.letGo(task.id);
      run.finish(given ? 'cancelled' : 'failure', given ? {} : { fields: { failure: errorName(error) } });
      if (!given) task.status.value = failureText(error);
    }
  }

  /** Tries a stopped task again when the person asks for it. */
  async retryTask(task: TransferTask): Promise<void> {
    if (this.running.has(task)) return;
    if (task.refused) task.forgetUploads(); // the service may have lost the files
    await this.startTask(task);
  }

  /** Stops a transfer and deletes it. */
  async removeTask(task: TransferTask): Promise<void> {
    this.running.get(task)?.abort();
    await this.files.stopWriting(task);
    try {
      await this.stored.remove(task);
    } catch (error) {
      task.status.value = texts.notRemoved; // the task stops and can be tried again
      task.unwanted = true;
      throw error;
    }
    this.forget(task);
  }

  /**
   * Whether a removed clip is at the service all the same, because it was submitted just before. Without a
   * connection, the answer comes with the next one.
   */
  async isSubmitted(task: TransferTask): Promise<boolean> {
    if (!task.createAsked) return false;
    const { signal } = this.scope;
    const { restored } = this.services;
    const look = () => retryLoad(() => this.clips.isMade(task), { signal, restored, unless: isLasting });
    return (await look()) || delay(CREATION_MS, signal).then(look);
  }

  coverOf(task: TransferTask): File | StoredFile {
    return this.files.coverOf(task);
  }

  /**
   * Stops uploads; the next manager of the series resumes them. A picked file that is being copied is still
   * copied to its end, because nobody could find it again.
   */
  release(): void {
    const ending = new Set([...this.running.keys()].map(({ id }) => id));
    for (const controller of this.running.values()) controller.abort();
    this.locks.letGoAllExcept(ending);
    for (const task of this.tasksHolder.peek()) task.release();
    this.scope.release();
  }

  /**
   * Waits for the tasks before this one, because the service numbers clips in the order of their creation. Tasks
   * that have stopped are not waited for.
   */
  private async waitForEarlier(task: TransferTask, signal: AbortSignal): Promise<void> {
    const free = computed(() => {
      const tasks = this.tasksHolder.value;
      const earlier = tasks.slice(0, tasks.indexOf(task));
      return (this.reading.value === 0 && earlier.every(({ status }) => status.value !== null)) || null;
    });
    await waitForValue(free, signal);
  }

  private async publishTask(
    task: TransferTask,
    run: TrackRun<'publishing'>,
    signal: AbortSignal,
  ): Promise<void> {
    run.reportStep('create');
    if (!task.createAsked || !(await this.clips.isMade(task))) {
      signal.throwIfAborted();
      task.createAsked = true;
      await this.files.persistTask(task);
      signal.throwIfAborted();
      await this.clips.create(task, signal);
    }
    run.finish('success');
    await this.stored.remove(task).catch(() => {});
    this.forget(task);
    this.arrivals.emit();
  }

  /** Locks a task; waits while another window holds it. */
  private async takeUp(id: string): Promise<void> {
    if (this.scope.released || this.locks.has(id)) return;
    await this.locks.hold(id);
    this.reading.update((count) => count + 1);
    try {
      await this.resume(id);
    } finally {
      this.reading.update((count) => count - 1);
    }
  }

  private async resume(id: string): Promise<void> {
    const place = { ownerId: this.ownerId, id };
    const task = await this.stored.read(place).catch((error) => {
      this.locks.letGo(id); // allows another try
      throw error;
    });
    if (this.scope.released) return;
    const { userId } = this.services;
    if (task && (task.makerId ?? userId) === userId) {
      this.tasksHolder.update((tasks) => [...tasks, task].sort((a, b) => Number(a.id) - Number(b.id)));
      void this.startTask(task);
      return;
    }
    if (!task) await this.stored.remove(place).catch(() => {}); // its removal was interrupted
    this.locks.letGo(id);
  }

  /** Locks a new task, then stores it with its picked files. */
  private async storeFiles(task: TransferTask, signal: AbortSignal): Promise<void> {
    const picked = this.files.pickedOf(task);
    if (!picked) return;
    if (!this.locks.has(task.id)) await this.locks.hold(task.id);
    signal.throwIfAborted();
    await this.files.copyPicked(task, picked, signal);
  }

  private forget(task: TransferTask): void {
    this.running.delete(task);
    this.files.forgetPicked(task);
    this.locks.letGo(task.id);
    this.tasksHolder.update((tasks) => tasks.filter((one) => one !== task));
    task.release();
  }

  /** The current time, made unique when two clips are added in the same millisecond. */
  private freshId(): string {
    let id = Date.now();
    while (this.tasksHolder.peek().some((task) => task.id === String(id))) id++;
    return String(id);
  }
}
