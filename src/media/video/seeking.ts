import { LatestOnly } from '#core/latest_only.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { MediaPlayer } from './media_player.ts';

export type SeekablePlayer = Pick<MediaPlayer, 'position' | 'duration' | 'seek'>;

/** The position that a finger drags on a seek bar, from the first move until the player has arrived there. */
export class Seeking {
  private readonly scope = new Scope();
  private readonly turns = this.scope.own(new LatestOnly());
  private readonly draggedHolder = this.scope.own(new ValueHolder<number | null>(null));
  private isHeld = false;

  /** In seconds; null while nobody drags. */
  readonly dragged: ReadonlySignal<number | null> = this.draggedHolder;

  constructor(private readonly player: SeekablePlayer) {}

  drag(seconds: number): void {
    this.turns.cancel(); // the end of an earlier seek must not end this one
    this.isHeld = true;
    this.draggedHolder.value = seconds;
  }

  /** Seeks to the dragged second and returns it; null when nothing was dragged. */
  letGo(): number | null {
    const seconds = this.draggedHolder.peek();
    if (seconds === null || !this.isHeld) return null;
    this.isHeld = false;
    const turn = this.turns.begin();
    const end = () => {
      if (turn.current) this.draggedHolder.value = null;
    };
    const whole = Math.floor(seconds);
    this.player.seek(whole).then(end, end);
    return whole;
  }

  release(): void {
    this.scope.release();
  }
}
