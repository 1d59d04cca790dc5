/*
 * Gathers what the invitation card shows and hands the finished picture over. `start` waits for
 * the room's detail, then loads cover and background side by side into two holders; `content`
 * combines these with the room's signals, and `complete` is derived from it. The view draws
 * `content` and gives the resulting picture to `captureAndShareCard`. The opened bitmaps belong to
 * the scope and are closed on `release`.
 */
import { computed } from '@preact/signals-core';
import { Scope } from '#core/scope.ts';
import { fillText } from '#core/text_table.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { waitForValue } from '#core/wait_for_value.ts';
import type { CameraRoll, HttpClient, ShareSheet } from '#platform/platform.ts';
import { downloadFile } from '#shared/catalogue/file_download.ts';
import { shareFile } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';
import type { CardContent } from './draw_card.ts';
import { shareCardTexts as texts } from './texts.ts';

interface ShareCardServices {
  readonly room: Pick<RoomStateHolder, 'roomId' | 'detail' | 'host'>;
  /** A frame of the room's video; null when no video is playing. */
  readonly snapshot: Promise<Blob | null>;
  readonly http: HttpClient;
  readonly share: ShareSheet;
  readonly cameraRoll: CameraRoll;
  readonly telemetry: Pick<Telemetry, 'openTrackRun'>;
}

/** The content of a room's invitation card. Its parts appear as they load. */
export class ShareCard {
  private readonly scope = new Scope();
  private readonly background = new ValueHolder<ImageBitmap | null>(null);
  private readonly cover = new ValueHolder<ImageBitmap | null>(null);

  /**
   * Computed on first read, when the constructor has already set `services`. Any change of host,
   * detail or picture gives a new object, which makes the view draw again.
   */
  readonly content: ReadonlySignal<CardContent> = computed(() => {
    const { displayName, id } = this.services.room.host.value;
    const name = displayName ?? texts.someone;
    return {
      background: this.background.value,
      cover: this.cover.value,
      title: texts.title,
      subtitle: fillText(texts.subtitle, { name }),
      hostLine: fillText(texts.hostLine, { name, id }),
      qrText: this.services.room.detail.value?.qrText ?? '',
    };
  });

  /** All parts of the card are loaded. */
  readonly complete: ReadonlySignal<boolean> = computed(() => {
    const { background, cover, qrText } = this.content.value;
    // A room without any cover picture never gets here, so its card is not handed over by itself,
    // though the button still works.
    return background !== null && cover !== null && qrText !== '';
  });

  constructor(private readonly services: ShareCardServices) {}

  start(): void {
    this.load().catch(() => {}); // the card can be shared without its pictures too
  }

  /** Shares the picture, or saves it where sharing is unavailable. */
  async captureAndShareCard(picture: Blob | null): Promise<void> {
    // Catches both null and a picture of zero bytes.
    if (!picture?.size) throw new Error(texts.captureFailed);
    const { room, share, cameraRoll, telemetry } = this.services;
    const name = `porchlight-${room.roomId}.jpg`;
    if (!share.available) return cameraRoll.save(picture, name);
    const file = new File([picture], name, { type: picture.type });
    const { subtitle, qrText } = this.content.peek();
    // `trim` drops the space left at the end when there is no QR text.
    await shareFile(telemetry, share, file, `${subtitle} ${qrText}`.trim());
  }

  release(): void {
    // Closes the bitmaps, which can no longer be drawn after this.
    this.scope.release();
    for (const holder of [this.background, this.cover]) holder.release();
  }

  private async load(): Promise<void> {
    const { room, snapshot, http } = this.services;
    // The cover's address is part of the detail, so no picture loads before it is there.
    const detail = await waitForValue(room.detail, this.scope.signal);
    const coverUrl = detail.coverUrl ?? room.host.peek().avatarUrl;
    const cover = coverUrl
      ? downloadFile(http, coverUrl).then((bytes) => this.open(new Blob([bytes as Uint8Array<ArrayBuffer>])))
      : Promise.resolve(null);
    // Falls back to the same `cover` promise, so the file is downloaded and opened once, and both
    // holders then share one bitmap.
    const background = snapshot.then(
      (taken) => (taken?.size ? this.open(taken) : cover),
      () => cover,
    );
    // Each holder is filled as soon as its own picture is ready. A failed cover rejects the whole
    // at once, but does not stop a later frame from being set.
    await Promise.all([
      cover.then((picture) => {
        this.cover.value = picture;
      }),
      background.then((picture) => {
        this.background.value = picture;
      }),
    ]);
  }

  private async open(picture: Blob): Promise<ImageBitmap> {
    const opened = await createImageBitmap(picture);
    this.scope.own(() => opened.close());
    return opened;
  }
}
