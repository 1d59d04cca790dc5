import { computed } from '@preact/signals-core';
import { Emitter, type Events } from '#core/emitter.ts';
import { readOrNull } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { VideoPlayer } from '#media/video/video_player.ts';
import { headerBarHeight } from '#ui_kit/screen_metrics.ts';
import { fullLayout, readVideoLayoutFromJson, splitLayout, type VideoLayout } from './video_layout.ts';

/** The picture of a room: how it is made up, which part of the stage it has, and what lies over it. */
export class RoomMediaController {
  private readonly scope = new Scope();
  private readonly videoLayout = this.scope.own(new ValueHolder(fullLayout));
  private readonly moved = this.scope.own(new Emitter());
  private stopHearing = () => {};

  readonly layout: ReadonlySignal<VideoLayout> = this.videoLayout;
  /** The person has cleared the stage: nothing lies over the picture. */
  readonly stageHidden = this.scope.own(new ValueHolder(false));
  /** How much of the stage a panel at its bottom takes from the picture. */
  readonly coveredBelow = this.scope.own(new ValueHolder(0));
  /** One picture that is wider than high stands below the header, every other one fills the stage. */
  readonly place = computed(() => {
    const size = this.player.value?.media.size.value;
    const lying = this.videoLayout.value.mode === 'full' && size && size.width >= size.height;
    return {
      top: lying ? headerBarHeight() : 0,
      bottom: this.coveredBelow.value,
      ratio: lying ? size.width / size.height : null,
    };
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
