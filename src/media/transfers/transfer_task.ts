import { computed } from '@preact/signals-core';
import { coerceToBool, decodeJsonMap, optionalText, requiredInt, requiredText } from '#core/json.ts';
import type { JsonValue } from '#core/json_value.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserId } from '#data/ids.ts';
import { readUploadTicket, type UploadTicket, writeUploadTicket } from '../upload/upload_ticket.ts';
import { taskWire as wire } from './wire.ts';

/** The two uploads of a clip: its video and its cover picture. */
export type TransferPart = 'video' | 'cover';

const VIDEO_SHARE = 0.95;

interface TransferFiles {
  readonly videoName: string;
  readonly coverName: string;
}

/** A clip that is being uploaded. It survives a restart of the application. */
export class TransferTask {
  private readonly videoProgress = new ValueHolder(0);
  private readonly coverProgress = new ValueHolder(0);

  /** Kept so that a repeated upload goes to the same place. */
  readonly tickets: Partial<Record<TransferPart, UploadTicket>> = {};
  /** The service's key for the uploaded video, and the address of the cover. */
  videoKey: string | null = null;
  coverUrl: string | null = null;

  /** Progress of both uploads together, from 0 to 1. */
  readonly progress: ReadonlySignal<number> = computed(
    () => this.videoProgress.value * VIDEO_SHARE + this.coverProgress.value * (1 - VIDEO_SHARE),
  );
  /** Why the task has stopped; null while it runs. */
  readonly status = new ValueHolder<string | null>(null);
  /** The service was asked to create the clip. It may have done so even if no answer came. */
  createAsked = false;
  /** Both files were uploaded, but the service refused to create the clip. */
  refused = false;
  /** The person has removed the task, but it could not be deleted yet. */
  unwanted = false;

  constructor(
    readonly id: string,
    /** The series that the clip is for. */
    readonly ownerId: string,
    /** Who adds it; null in tasks stored by earlier versions. */
    readonly makerId: UserId | null,
    readonly files: TransferFiles,
    /** Duration of the video, in whole seconds. */
    readonly seconds: number,
    /** The person's description of the clip. */
    readonly note: string,
  ) {}

  tellProgress(part: TransferPart, fraction: number): void {
    (part === 'video' ? this.videoProgress : this.coverProgress).value = fraction;
  }

  /** Makes both files upload again, to new places. */
  forgetUploads(): void {
    this.refused = false;
    this.createAsked = false;
    this.videoKey = null;
    this.coverUrl = null;
    for (const part of ['video', 'cover'] as const) {
      delete this.tickets[part];
      this.tellProgress(part, 0);
    }
  }

  release(): void {
    for (const holder of [this.videoProgress, this.coverProgress, this.status]) holder.release();
  }
}

export function transferTaskToJson(task: TransferTask): JsonValue {
  const { video, cover } = task.tickets;
  return {
    [wire.id]: task.id,
    [wire.ownerId]: task.ownerId,
    [wire.makerId]: task.makerId,
    [wire.videoName]: task.files.videoName,
    [wire.coverName]: task.files.coverName,
    [wire.seconds]: task.seconds,
    [wire.note]: task.note,
    [wire.videoTicket]: video ? writeUploadTicket(video) : null,
    [wire.coverTicket]: cover ? writeUploadTicket(cover) : null,
    [wire.videoKey]: task.videoKey,
    [wire.coverUrl]: task.coverUrl,
    [wire.createAsked]: task.createAsked,
  };
}

export function readTransferTask(value: unknown): TransferTask {
  const map = decodeJsonMap(value);
  const task = new TransferTask(
    requiredText(map, wire.id),
    requiredText(map, wire.ownerId),
    optionalText(map, wire.makerId),
    { videoName: requiredText(map, wire.videoName), coverName: requiredText(map, wire.coverName) },
    requiredInt(map, wire.seconds),
    requiredText(map, wire.note),
  );
  if (map[wire.videoTicket] != null) task.tickets.video = readUploadTicket(map[wire.videoTicket]);
  if (map[wire.coverTicket] != null) task.tickets.cover = readUploadTicket(map[wire.coverTicket]);
  task.videoKey = optionalText(map, wire.videoKey);
  task.coverUrl = optionalText(map, wire.coverUrl);
  task.createAsked = coerceToBool(map[wire.createAsked]) ?? true; // earlier versions did not store this
  return task;
}
