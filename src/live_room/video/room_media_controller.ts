import { computed } from '@preact/signals-core';
import { Emitter, type Events } from '#core/emitter.ts';
import { readOrNull } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { VideoPlayer } from '#media/video/video_player.ts';
import { headerBarHeight, screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import {
  findHosts,
  fullLayout,
  readVideoLayoutFromJson,
  splitLayout,
  type VideoLayout,
} from './video_layout.ts';

/** The aspect ratio of each half of a shared stage. */
const HALF_STAGE_RATIO = 9 / 16;

/**
 * The layout of a room's video: one or two hosts, its place on the stage, and whether the overlay is hidden.
 */
export class RoomMediaController {
  private readonly scope = new Scope();
  private readonly layoutHolder = this.scope.own(new ValueHolder(fullLayout));
  private readonly viewResetsEmitter = this.scope.own(new Emitter());
  private readonly shared = this.scope.own(new ValueHolder(false));
  private stopListening = () => {};

  readonly layout: ReadonlySignal<VideoLayout> = this.layoutHolder;
  /** The person has hidden everything over the picture. */
  readonly stageHidden = this.scope.own(new ValueHolder(false));
  /** The person has swiped it aside. */
  readonly overlayAside = this.scope.own(new ValueHolder(false));
  /** Video and sound are off: the room has ended, or the person was removed. */
  readonly closed = this.scope.own(new ValueHolder(false));
  /** The height that a panel at the bottom takes from the picture. */
  readonly coveredBelow = this.scope.own(new ValueHolder(0));
  /**
   * The space between the video and the edges of the stage. A landscape video starts below the header, and so does
   * one that shares the stage; all others fill the stage.
   */
  readonly place = computed(() => {
    const { width, height } = screenMetrics.value;
    const top = headerBarHeight();
    const cleared = this.stageHidden.value || this.overlayAside.value;
    // A cleared stage shows only the host.
    if (this.shared.value && !cleared)
      return { top, right: '50%', bottom: height - this.halves.value.bottom };
    const size = this.player.value?.media.size.value;
    const landscape = this.layoutHolder.value.mode === 'full' && size && size.width >= size.height;
    return landscape
      ? { top, right: 0, bottom: height - top - (width * size.height) / size.width }
      : { top: 0, right: 0, bottom: cleared ? 0 : this.coveredBelow.value };
  });
  /** The places of both hosts on the stage; null while the video has only one. */
  readonly hosts = computed(() => {
    const { width, height } = screenMetrics.value;
    return findHosts(this.layoutHolder.value, { width, height: height - this.coveredBelow.value });
  });
  /** The upper and the lower edge of the pictures beside each other on a shared stage. */
  readonly halves = computed(() => {
    const top = headerBarHeight();
    return { top, bottom: top + screenMetrics.value.width / 2 / HALF_STAGE_RATIO };
  });
  /** The upper and the lower edge of the pictures where there are two of them, else null. */
  readonly pictures = computed(() =>
    this.shared.value ? this.halves.value : (this.hosts.value?.own ?? null),
  );
  /** Emits when the video must return to its normal zoom. */
  readonly viewResets: Events = this.viewResetsEmitter;

  constructor(readonly player: ReadonlySignal<VideoPlayer | null>) {
    this.scope.own(player.subscribe((playing) => this.followPlayer(playing)));
    this.scope.own(() => this.stopListening());
  }

  applySplitLayout(): void {
    this.layoutHolder.value = splitLayout;
    this.stageHidden.value = false;
    this.resetCallView();
  }

  applyFullLayout(): void {
    this.layoutHolder.value = fullLayout;
  }

  /** Reserves or frees the right half of the stage. */
  shareStage(shared: boolean): void {
    this.shared.value = shared;
    if (!shared) return;
    this.stageHidden.value = false;
    this.resetCallView();
  }

  resetCallView(): void {
    this.viewResetsEmitter.emit();
  }

  release(): void {
    this.scope.release();
  }

  private followPlayer(player: VideoPlayer | null): void {
    this.stopListening();
    this.stopListening =
      player?.dataMessages.listen((message) => {
        this.layoutHolder.value =
          readOrNull(() => readVideoLayoutFromJson(message)) ?? this.layoutHolder.peek();
      }) ?? (() => {});
  }
}
