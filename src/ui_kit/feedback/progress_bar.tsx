/*
 * Draws the bar as a full-width fill shifted to the left, so that progress changes only the
 * transform, which the transition animates.
 */
import { colors, curves } from '../frame/theme.ts';

interface ProgressBarProps {
  /** From 0 to 1. */
  value: number;
  /** The accessible name. */
  label: string;
}

/** A progress bar that animates to each new value. */
export function ProgressBar({ value, label }: ProgressBarProps) {
  // Keeps the fill and the announced percentage in range: 0.25 shifts the fill by -75% and reads
  // as 25, while 1.4 counts as 1.
  const share = Math.min(Math.max(value, 0), 1);
  return (
    <div
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(share * 100)}
      style={{ overflow: 'hidden', height: 4, borderRadius: 2, background: colors.outline }}
    >
      <div
        style={{
          height: '100%',
          borderRadius: 2,
          background: colors.accent,
          transform: `translateX(${(share - 1) * 100}%)`,
          transition: `transform 100ms ${curves.easeOut}`,
        }}
      />
    </div>
  );
}
