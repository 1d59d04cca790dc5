import { latestOnly } from '#core/latest_only.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { MediaPlayer } from './media_player.ts';

export type SeekablePlayer = Pick<MediaPlayer, 'position' | 'duration' | 'seek'>;

/** Where a finger holds the time of a player, from the first move until the player has come there. */
export class Seeking {
  private readonly scope = new Scope();
  private readonly turns = this.scope.own(latestOnly());
  private readonly held = this.scope.own(new ValueHolder<number | null>(null));
  private isHeld = false;

  /** In seconds; null while nobody moves it. */
  readonly dragged: ReadonlySignal<number | null> = this.held;

  constructor(private readonly player: SeekablePlayer) {}

  drag(seconds: number): void {
    this.turns.cancel(); // the end of an earlier one is not the end of this
    this.isHeld = true;
    this.held.value = seconds;
  }

  /** Goes to the last whole second, and gives it; nothing where nobody has moved it. */
  letGo(): number | null {
    const seconds = this.held.peek();
    if (seconds === null || !this.isHeld) return null;
    this.isHeld = false;
    const turn = this.turns.begin();
    const end = () => {
      if (turn.current) this.held.value = null;
    };
    const whole = Math.floor(seconds);
    this.player.seek(whole).then(end, end);
    return whole;
  }

  release(): void {
    this.scope.release();
  }
}
