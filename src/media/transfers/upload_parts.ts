import { StorageRefusal } from '../upload/storage_request.ts';
import { UploadKind } from '../upload/upload_ticket.ts';
import { UploadError, type Uploader } from '../upload/uploader.ts';
import type { TaskFiles } from './task_files.ts';
import { texts } from './texts.ts';
import type { TransferPart, TransferTask } from './transfer_task.ts';

interface PartServices {
  readonly uploader: Pick<Uploader, 'uploadFile'>;
  readonly files: Pick<TaskFiles, 'find' | 'persistTask'>;
}

/** Uploads a task's video and cover, except what an earlier run has uploaded. */
export async function uploadParts(
  task: TransferTask,
  services: PartServices,
  signal: AbortSignal,
): Promise<void> {
  // Let one upload finish when the other fails: the next try has less to do.
  const uploads = await Promise.allSettled([
    uploadPart(task, 'video', services, signal),
    uploadPart(task, 'cover', services, signal),
  ]);
  for (const upload of uploads) if (upload.status === 'rejected') throw upload.reason;
}

async function uploadPart(
  task: TransferTask,
  part: TransferPart,
  { uploader, files }: PartServices,
  signal: AbortSignal,
): Promise<void> {
  const [done, name, module, kind] =
    part === 'video'
      ? ([task.videoKey, task.files.videoName, 'clipVideo', UploadKind.video] as const)
      : ([task.coverUrl, task.files.coverName, 'clipCover', UploadKind.picture] as const);
  if (done !== null) return task.tellProgress(part, 1);
  const file = await files.find(task, name);
  if (!file) throw new Error(part === 'video' ? texts.videoMissing : texts.coverMissing);
  const ticket = task.tickets[part];
  try {
    const { objectKey, url } = await uploader.uploadFile(file, module, kind, {
      ticket,
      signal,
      onTicket: (given) => {
        task.tickets[part] = given;
        if (!ticket) void files.persistTask(task).catch(() => {}); // at worst, a restart uploads the file again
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
  await files.persistTask(task);
}
