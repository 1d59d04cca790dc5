import { formatSecondsAsClock } from '#core/time_formats.ts';
import { useController } from '#ui_kit/use_controller.ts';
import './media_seek_bar.css';
import { type SeekablePlayer, Seeking } from './seeking.ts';
import { texts } from './texts.ts';

interface MediaSeekBarProps {
  player: SeekablePlayer;
  color?: string;
  /** Between the time, which shows while it is moved, and the bar. */
  gap?: number;
  /** Each place on the way, in whole seconds. */
  onPreview?: (seconds: number) => void;
  onRelease?: (seconds: number) => void;
}

/** The length of what plays, and how far it has come; a finger moves it elsewhere. */
export function MediaSeekBar({ player, color = '#fff', gap = 0, ...told }: MediaSeekBarProps) {
  const seeking = useController(() => new Seeking(player), [player]);
  const dragged = seeking.dragged.value;
  const duration = player.duration.value;
  const shown = Math.min(dragged ?? player.position.value, duration);
  const time = `${formatSecondsAsClock(Math.floor(shown))} / ${formatSecondsAsClock(Math.floor(duration))}`;
  const drag = (seconds: number) => {
    seeking.drag(seconds);
    told.onPreview?.(Math.floor(seconds));
  };
  const letGo = () => {
    const seconds = seeking.letGo();
    if (seconds !== null) told.onRelease?.(seconds);
  };
  return (
    <div
      class={dragged === null ? 'media-seek-bar' : 'media-seek-bar dragging'}
      style={{ '--played': color, '--share': `${duration > 0 ? (shown / duration) * 100 : 0}%` }}
    >
      <div class="time" style={{ marginBottom: gap, opacity: dragged === null ? 0 : 1 }} aria-hidden="true">
        {time}
      </div>
      <input
        type="range"
        aria-label={texts.position}
        aria-valuetext={time}
        min={0}
        max={duration}
        step="any"
        value={shown}
        onInput={({ currentTarget }) => drag(currentTarget.valueAsNumber)}
        onChangeCapture={letGo} // `onChange` would come with each move
        onPointerUp={letGo}
        onPointerCancel={letGo}
      />
    </div>
  );
}
