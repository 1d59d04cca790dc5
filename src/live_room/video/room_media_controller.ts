import { computed } from '@preact/signals-core';
import { Emitter, type Events } from '#core/emitter.ts';
import { readOrNull } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { VideoPlayer } from '#media/video/video_player.ts';
import { headerBarHeight, screenMetrics } from '#ui_kit/screen_metrics.ts';
import {
  fullLayout,
  mapLayoutRegionToBox,
  readVideoLayoutFromJson,
  splitLayout,
  type VideoLayout,
} from './video_layout.ts';

/** Of either half of a shared stage. */
export const BESIDE_RATIO = 9 / 16;

/** The picture of a room: how it is made up, which part of the stage it has, and what lies over it. */
export class RoomMediaController {
  private readonly scope = new Scope();
  private readonly videoLayout = this.scope.own(new ValueHolder(fullLayout));
  private readonly moved = this.scope.own(new Emitter());
  private readonly shared = this.scope.own(new ValueHolder(false));
  private stopHearing = () => {};

  readonly layout: ReadonlySignal<VideoLayout> = this.videoLayout;
  /** The person has cleared the stage: nothing lies over the picture. */
  readonly stageHidden = this.scope.own(new ValueHolder(false));
  /** Nothing more is to be seen or heard of the room: it has ended, or the person was sent out. */
  readonly closed = this.scope.own(new ValueHolder(false));
  /** How much of the stage a panel at its bottom takes from the picture. */
  readonly coveredBelow = this.scope.own(new ValueHolder(0));
  /**
   * One picture that is wider than high stands below the header, and so does one that leaves half of the width
   * to somebody else; every other one fills the stage.
   */
  readonly place = computed(() => {
    // On a cleared stage nobody else is drawn.
    if (this.shared.value && !this.stageHidden.value)
      return { top: headerBarHeight(), right: '50%', bottom: 0, ratio: BESIDE_RATIO };
    const size = this.player.value?.media.size.value;
    const lying = this.videoLayout.value.mode === 'full' && size && size.width >= size.height;
    return {
      top: lying ? headerBarHeight() : 0,
      right: 0,
      bottom: this.coveredBelow.value,
      ratio: lying ? size.width / size.height : null,
    };
  });
  /** Where the host stands beside another one; null while they have the picture to themselves. */
  readonly hostRegion = computed(() => {
    const { width, height } = screenMetrics.value;
    const layout = this.videoLayout.value;
    return mapLayoutRegionToBox(layout, layout.first, { width, height: height - this.coveredBelow.value });
  });
  /** The picture is to be seen in its own size again. */
  readonly viewResets: Events = this.moved;

  constructor(readonly player: ReadonlySignal<VideoPlayer | null>) {
    this.scope.own(player.subscribe((playing) => this.hear(playing)));
    this.scope.own(() => this.stopHearing());
  }

  applySplitLayout(): void {
    this.videoLayout.value = splitLayout;
    this.stageHidden.value = false;
    this.resetCallView();
  }

  applyFullLayout(): void {
    this.videoLayout.value = fullLayout;
  }

  /** Whether the right half of the stage belongs to somebody else. */
  makeRoomBeside(shared: boolean): void {
    this.shared.value = shared;
    if (!shared) return;
    this.stageHidden.value = false;
    this.resetCallView();
  }

  resetCallView(): void {
    this.moved.emit();
  }

  release(): void {
    this.scope.release();
  }

  private hear(player: VideoPlayer | null): void {
    this.stopHearing();
    this.stopHearing =
      player?.dataMessages.listen((message) => {
        this.videoLayout.value =
          readOrNull(() => readVideoLayoutFromJson(message)) ?? this.videoLayout.peek();
      }) ?? (() => {});
  }
}
