import { computed } from '@preact/signals-core';
import { Emitter, type Events } from '#core/emitter.ts';
import { storedName } from '#core/file_name.ts';
import { decodeJsonMap, readJsonList } from '#core/json.ts';
import { END_OF_LIST } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { waitForValue } from '#core/wait_for_value.ts';
import { type Clip, readClip } from '#data/posts/clip.ts';
import { ask, askOnce, type Gateway, isRefusal } from '#net/gateway.ts';
import type { FileStorage, StoredFile } from '#platform/platform.ts';
import { errorName } from '#telemetry/clean_text.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { TrackRun } from '#telemetry/track_run.ts';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { StorageRefusal } from '../upload/storage_request.ts';
import { UploadKind } from '../upload/upload_ticket.ts';
import { UploadError, type Uploader } from '../upload/uploader.ts';
import { requestClipPage } from './clip_page.ts';
import { StoredTransfers } from './stored_transfers.ts';
import { texts } from './texts.ts';
import { type TransferPart, TransferTask } from './transfer_task.ts';
import { transferRequests as wire } from './wire.ts';

/** Maximum number of clips that can be in transfer at once. */
export const MAX_TRANSFERS = 10;

const CLIPS_A_PAGE = 50;

export interface NewClip {
  readonly video: File;
  /** Duration of the video, in whole seconds. */
  readonly seconds: number;
  readonly cover: File;
  readonly description: string;
}

export interface TransferServices {
  /** The signed-in person: only their transfers are resumed. */
  readonly userId: string;
  readonly gateway: Pick<Gateway, 'request'>;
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
  private readonly publishedHolder = this.scope.own(new ValueHolder<readonly Clip[]>([]));
  private readonly running = new Map<TransferTask, AbortController>();
  /** Picked files of new tasks, until they are copied to the device. */
  private readonly picked = new Map<TransferTask, Pick<NewClip, 'video' | 'cover'>>();
  /** Ends the copying of a removed task's picked files. */
  private readonly copies = new WeakMap<TransferTask, AbortController>();
  /** The latest write to each task's file. */
  private readonly writes = new WeakMap<TransferTask, Promise<void>>();
  private readonly stored: StoredTransfers;
  /** Tasks that this window has locked, by their ids; aborting the signal releases the lock. */
  private readonly held = new Map<string, AbortController>();
  private readonly arrivals = this.scope.own(new Emitter());
  /** The number of tasks that are being read from the device. */
  private readonly reading = this.scope.own(new ValueHolder(0));

  readonly tasks: ReadonlySignal<readonly TransferTask[]> = this.tasksHolder;
  /** Clips that are created but do not show in the series yet. */
  readonly published: ReadonlySignal<readonly Clip[]> = this.publishedHolder;
  readonly count = computed(() => this.tasksHolder.value.length + this.publishedHolder.value.length);
  /** Fires when a transfer has created its clip. */
  readonly made: Events = this.arrivals;

  constructor(
    readonly ownerId: string,
    private readonly services: TransferServices,
  ) {
    this.stored = new StoredTransfers(services.files);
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

  async reloadPublished(): Promise<void> {
    const params = { [wire.seriesId]: this.ownerId };
    const call = { path: wire.waitingPath, params, signal: this.scope.signal };
    this.publishedHolder.value = await ask(this.services.gateway, call, (data) =>
      readJsonList(decodeJsonMap(data)[wire.clips], readClip),
    );
  }

  addTask({ video, seconds, cover, description }: NewClip): void {
    const names = { videoName: storedName('video', video), coverName: storedName('cover', cover) };
    const { userId } = this.services;
    const task = new TransferTask(this.freshId(), this.ownerId, userId, names, seconds, description);
    this.picked.set(task, { video, cover });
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
      // Let one upload finish when the other fails: the next try has less to do.
      const uploads = await Promise.allSettled([
        this.uploadPart(task, 'video', signal),
        this.uploadPart(task, 'cover', signal),
      ]);
      for (const upload of uploads) if (upload.status === 'rejected') throw upload.reason;
      run.reportStep('uploaded');
      await this.waitForEarlier(task, signal);
      await this.publishTask(task, run, signal);
    } catch (error) {
      const given = signal.aborted;
      this.running.delete(task);
      if (this.scope.released) this.letGo(task.id);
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
    this.copies.get(task)?.abort();
    await this.writes.get(task);
    try {
      await this.stored.remove(task);
    } catch (error) {
      task.status.value = texts.notRemoved; // the task stops and can be tried again
      task.unwanted = true;
      throw error;
    }
    this.forget(task);
  }

  /** A task's cover: the picked file until it is stored, then the stored one. */
  coverOf(task: TransferTask): File | StoredFile {
    return this.picked.get(task)?.cover ?? this.stored.fileOf(task, task.files.coverName);
  }

  /**
   * Stops uploads; the next manager of the series resumes them. A picked file that is being copied is still
   * copied to its end, because nobody could find it again.
   */
  release(): void {
    const ending = new Set([...this.running.keys()].map(({ id }) => id));
    for (const controller of this.running.values()) controller.abort();
    for (const id of this.held.keys()) if (!ending.has(id)) this.letGo(id);
    for (const task of this.tasksHolder.peek()) task.release();
    this.scope.release();
  }

  /** The service numbers clips in the order of their creation. A task that has stopped holds up no other. */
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
    if (!task.createAsked || !(await this.isMade(task))) {
      task.createAsked = true;
      await this.persistTask(task);
      const params = {
        [wire.seriesId]: this.ownerId,
        [wire.videoKey]: task.videoKey,
        [wire.seconds]: task.seconds,
        [wire.coverUrl]: task.coverUrl,
        [wire.title]: task.note,
      };
      await askOnce(this.services.gateway, { path: wire.createPath, params, signal }).catch((error) => {
        task.refused = isRefusal(error);
        throw error;
      });
      await this.reloadPublished().catch(() => {}); // the clip is created anyway
    }
    run.finish('success');
    await this.stored.remove(task).catch(() => {});
    this.forget(task);
    this.arrivals.emit();
  }

  /** Whether an earlier try created the clip and only its answer was lost. */
  private async isMade({ videoKey }: TransferTask): Promise<boolean> {
    const isIt = ({ mediaKey }: Clip) => mediaKey === videoKey;
    await this.reloadPublished();
    if (this.publishedHolder.peek().some(isIt)) return true;
    const { gateway } = this.services;
    for (let position = 0; position !== END_OF_LIST; ) {
      const place = { position, size: CLIPS_A_PAGE };
      const { items, next } = await requestClipPage(gateway, this.ownerId, place, this.scope.signal);
      if (items.some(isIt)) return true;
      position = next;
    }
    return false;
  }

  /** Locks a task; waits while another window holds it. */
  private async takeUp(id: string): Promise<void> {
    if (this.scope.released || this.held.has(id)) return;
    await this.hold(id);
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
      this.letGo(id); // allows another try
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
    this.letGo(id);
  }

  private async hold(id: string): Promise<void> {
    const hold = new AbortController();
    this.held.set(id, hold);
    await this.services.holdWindowLock(`transfer ${this.ownerId} ${id}`, hold.signal);
  }

  private letGo(id: string): void {
    this.held.get(id)?.abort();
    this.held.delete(id);
  }

  /**
   * Copies the picked files into the task's folder, because they are gone with the page. The task itself is
   * stored first: if the application closes during the copy, the person finds their clip and what is missing.
   */
  private async storeFiles(task: TransferTask, signal: AbortSignal): Promise<void> {
    const picked = this.picked.get(task);
    if (!picked) return;
    if (!this.held.has(task.id)) await this.hold(task.id);
    signal.throwIfAborted();
    await this.persistTask(task);
    const copying = new AbortController();
    this.copies.set(task, copying);
    const { coverName, videoName } = task.files;
    for (const [name, content] of [
      [coverName, picked.cover],
      [videoName, picked.video],
    ] as const) {
      // Do not write into a folder that was deleted, by the person or with their account.
      if (this.scope.released ? !(await this.stored.read(task)) : signal.aborted) throw signal.reason;
      const { folder, path } = this.stored.fileOf(task, name);
      await this.services.files.write(folder, path, content, copying.signal);
    }
    signal.throwIfAborted();
    this.picked.delete(task);
  }

  private async uploadPart(task: TransferTask, part: TransferPart, signal: AbortSignal): Promise<void> {
    const [done, name, module, kind] =
      part === 'video'
        ? ([task.videoKey, task.files.videoName, 'clipVideo', UploadKind.video] as const)
        : ([task.coverUrl, task.files.coverName, 'clipCover', UploadKind.picture] as const);
    if (done !== null) return task.tellProgress(part, 1);
    const file = this.stored.fileOf(task, name);
    if ((await this.services.files.size(file.folder, file.path)) === null) {
      throw new Error(part === 'video' ? texts.videoMissing : texts.coverMissing);
    }
    const ticket = task.tickets[part];
    try {
      const { objectKey, url } = await this.services.uploader.uploadFile(file, module, kind, {
        ticket,
        signal,
        onTicket: (given) => {
          task.tickets[part] = given;
          if (!ticket) void this.persistTask(task).catch(() => {}); // it only saves a second copy
        },
        onProgress: (fraction) => task.tellProgress(part, fraction),
      });
      const result = part === 'video' ? objectKey : url;
      if (!result) throw new UploadError('underlying');
      signal.throwIfAborted();
      if (part === 'video') task.videoKey = result;
      else task.coverUrl = result;
    } catch (error) {
      // The place that an earlier run was given may have expired.
      if (ticket && (error as Error).cause instanceof StorageRefusal) delete task.tickets[part];
      throw error;
    }
    await this.persistTask(task);
  }

  /** Writes a task's file. Writes run one after another, so that the latest state stays. */
  private persistTask(task: TransferTask): Promise<void> {
    const writing = (this.writes.get(task) ?? Promise.resolve()).then(() => this.stored.write(task));
    this.writes.set(
      task,
      writing.catch(() => {}),
    );
    return writing;
  }

  private forget(task: TransferTask): void {
    this.running.delete(task);
    this.picked.delete(task);
    this.letGo(task.id);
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
