import { computed } from '@preact/signals-core';
import { coerceToBool, decodeJsonMap, optionalText, requiredInt, requiredText } from '#core/json.ts';
import type { JsonValue } from '#core/json_value.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { readUploadTicket, type UploadTicket, writeUploadTicket } from '../upload/upload_ticket.ts';
import { taskWire as wire } from './wire.ts';

/** What is uploaded for a clip: its video, and the picture that stands for it. */
export type TransferPart = 'video' | 'cover';

const VIDEO_SHARE = 0.95;

interface TransferFiles {
  readonly videoName: string;
  readonly coverName: string;
}

/** A clip on its way to the service. It goes on where it was after the application has been closed. */
export class TransferTask {
  private readonly videoProgress = new ValueHolder(0);
  private readonly coverProgress = new ValueHolder(0);

  /** The same ticket takes an upload that begins again to the same place. */
  readonly tickets: Partial<Record<TransferPart, UploadTicket>> = {};
  /** The service's name for the uploaded video, and the address of the cover. */
  videoKey: string | null = null;
  coverUrl: string | null = null;

  /** Of both uploads together, from 0 to 1. */
  readonly progress: ReadonlySignal<number> = computed(
    () => this.videoProgress.value * VIDEO_SHARE + this.coverProgress.value * (1 - VIDEO_SHARE),
  );
  /** Why it stands still; null while it does not. */
  readonly status = new ValueHolder<string | null>(null);
  /** The service was asked to make the clip. It may have done so although no answer came. */
  createAsked = false;
  /** Both files are there, but the service made no clip of them. */
  refused = false;
  /** The person has removed it, but it is still on the device. */
  unwanted = false;

  constructor(
    readonly id: string,
    /** The series that the clip is for. */
    readonly ownerId: string,
    /** Who adds it; null in what earlier versions have stored. */
    readonly makerId: string | null,
    readonly files: TransferFiles,
    /** Of the video, in whole seconds. */
    readonly seconds: number,
    /** What the person wrote about it. */
    readonly note: string,
  ) {}

  tellProgress(part: TransferPart, fraction: number): void {
    (part === 'video' ? this.videoProgress : this.coverProgress).value = fraction;
  }

  /** Both files are to be uploaded again, to new places. */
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
  task.createAsked = coerceToBool(map[wire.createAsked]) ?? true; // earlier versions did not note it
  return task;
}
