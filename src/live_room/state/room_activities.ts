/*
 * Combines the modes a room offers with live progress and a countdown, and announces an activity
 * when it begins. The starting state comes from two requests, the modes and the room's detail;
 * after that the worker's events change it. Each of the two flags allows one selection per run and
 * is cleared when that run ends. Everything that needs cleaning up hangs on one scope, which
 * `release` ends.
 */
import { computed } from '@preact/signals-core';
import { Countdown } from '#core/countdown.ts';
import { Emitter, type Events } from '#core/emitter.ts';
import { readOrNull } from '#core/json.ts';
import { sameValue } from '#core/same_value.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { waitForValue } from '#core/wait_for_value.ts';
import {
  type RoomEvent,
  readCountdownEnd,
  readTaskProgress,
  type TaskProgress,
} from '#data/rooms/room_events.ts';
import { RoomMode } from '#data/rooms/room_lists.ts';
import type { RoomStateHolder } from './room_state_holder.ts';

/**
 * Used only as a filter: the order of the modes, and so the emitted indexes, follows the loaded
 * list.
 */
const shownModes: readonly RoomMode[] = [RoomMode.tasks, RoomMode.boxes, RoomMode.finds];

/** The activities of a room: shared tasks, boxes that open at a set time, and the latest finds in them. */
export class RoomActivities {
  private readonly scope = new Scope();
  private readonly loadedModes = this.scope.own(new ValueHolder<readonly RoomMode[]>([]));
  /**
   * Set once, from the room's detail. The end of a countdown leaves it alone, so the boxes stay in
   * `modes`.
   */
  private readonly hasBoxes = this.scope.own(new ValueHolder(false));
  private readonly progressHolder = this.scope.own(new ValueHolder<TaskProgress | null>(null));
  private readonly boxes = this.scope.own(new ValueHolder<Countdown | null>(null));
  private readonly selectionEmitter = this.scope.own(new Emitter<number>());
  /** Whether `selection` was emitted for the running tasks, and for the current boxes. */
  private selectedByProgress = false;
  private selectedByCountdown = false;

  readonly modes: ReadonlySignal<readonly RoomMode[]> = computed(() =>
    this.loadedModes.value.filter((mode) => mode !== RoomMode.boxes || this.hasBoxes.value),
  );
  readonly progress: ReadonlySignal<TaskProgress | null> = this.progressHolder;
  /** Time until the boxes open; null without boxes. */
  readonly secondsLeft = computed(() => this.boxes.value?.secondsLeft.value ?? null);
  /** Emits the index in `modes` of an activity that has just begun. */
  readonly selection: Events<number> = this.selectionEmitter;

  constructor(
    room: RoomStateHolder,
    /** Milliseconds since the epoch. */
    private readonly serverTime: () => number,
  ) {
    // The countdown is replaced over time, so the scope owns a function that releases whichever
    // one is current.
    this.scope.own(() => this.boxes.peek()?.release());
    // Subscribes before loading begins, so events that arrive during the requests are taken too.
    this.scope.own(
      room.worker.updates.listen(({ events = [] }) => {
        for (const event of events) readOrNull(() => this.take(event));
      }),
    );
    this.load(room).catch(() => {}); // the person has left
  }

  release(): void {
    this.scope.release();
  }

  private async load(room: RoomStateHolder): Promise<void> {
    // Asked in parallel with the detail. The catch is attached at once, because a failure during
    // the wait below would otherwise be an unhandled rejection.
    const modes = room.requests.modes(room.host.peek().id).catch(() => []); // no activities then
    const { boxes } = await waitForValue(room.detail, this.scope.signal);
    this.hasBoxes.value = (boxes?.count ?? 0) >= 1;
    // `loadedModes` is still empty here, so this countdown emits no selection. A later countdown
    // event can still do so.
    if (boxes && boxes.opensAt > 0) this.startCountdown(boxes.opensAt);
    const loaded = await modes;
    // The scope may have been released while the modes were on their way.
    if (!this.scope.released) this.loadedModes.value = loaded.filter((mode) => shownModes.includes(mode));
  }

  private take({ kind, payload }: RoomEvent): void {
    if (kind === 'taskProgress') {
      const progress = readTaskProgress(payload);
      // Repeated equal progress does not notify the readers.
      if (!sameValue(progress, this.progressHolder.peek())) this.progressHolder.value = progress;
      // Running twice in a row emits once, and a stop clears the flag. If the tasks are not in
      // `modes` yet, the flag stays false and the next running event tries again.
      this.selectedByProgress =
        progress.running && (this.selectedByProgress || this.selectMatchingEntry(RoomMode.tasks));
    }
    if (kind === 'countdown') this.startCountdown(readCountdownEnd(payload));
  }

  private startCountdown(endsAt: number): void {
    // An end at or before the server's present time also ends a countdown that is still running.
    const left = endsAt - this.serverTime();
    if (left < 1) {
      this.endCountdown();
      return;
    }
    // The old countdown must be released first, or its end could clear the new one.
    this.boxes.peek()?.release();
    this.boxes.value = new Countdown(left, () => this.endCountdown());
    // A new end time during a countdown that has already been selected does not select it again.
    this.selectedByCountdown ||= this.selectMatchingEntry(RoomMode.boxes);
  }

  private endCountdown(): void {
    this.selectedByCountdown = false;
    this.boxes.peek()?.release();
    this.boxes.value = null;
  }

  /**
   * Returns whether the mode was listed, which the callers keep as their flag.
   */
  private selectMatchingEntry(mode: RoomMode): boolean {
    const at = this.modes.peek().indexOf(mode);
    if (at >= 0) this.selectionEmitter.emit(at);
    return at >= 0;
  }
}
