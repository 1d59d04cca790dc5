import { formatSecondsAsClock } from '#core/time_formats.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import './media_seek_bar.css';
import { type SeekablePlayer, Seeking } from './seeking.ts';
import { texts } from './texts.ts';

interface MediaSeekBarProps {
  player: SeekablePlayer;
  color?: string;
  /** Pixels between the bar and the time, which shows during a drag. */
  gap?: number;
  /** Called during a drag with each position, in whole seconds. */
  onPreview?: (seconds: number) => void;
  onRelease?: (seconds: number) => void;
}

/** Shows the position in a video; dragging it seeks. */
export function MediaSeekBar({ player, color = '#fff', gap = 0, ...events }: MediaSeekBarProps) {
  const seeking = useController(() => new Seeking(player), [player]);
  const dragged = seeking.dragged.value;
  const duration = player.duration.value;
  const shown = Math.min(dragged ?? player.position.value, duration);
  const time = `${formatSecondsAsClock(Math.floor(shown))} / ${formatSecondsAsClock(Math.floor(duration))}`;
  const drag = (seconds: number) => {
    seeking.drag(seconds);
    events.onPreview?.(Math.floor(seconds));
  };
  const letGo = () => {
    const seconds = seeking.letGo();
    if (seconds !== null) events.onRelease?.(seconds);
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
        onChangeCapture={letGo} // `onChange` would fire on each move
        onPointerUp={letGo}
        onPointerCancel={letGo}
      />
    </div>
  );
}
