import './level_bars.css';

interface LevelBarsProps {
  width?: number;
  height?: number;
  /** The width of a bar. */
  stroke?: number;
}

/** Three moving sound level bars, in the colour of the text. */
export function LevelBars({ width = 8, height = 9, stroke = 1.5 }: LevelBarsProps) {
  return (
    <span class="level-bars" aria-hidden="true" style={{ width, height }}>
      {[0.7, 0.4, 0.1].map((peak) => (
        <i key={peak} style={{ width: stroke, animationName: `level-${peak * 10}` }} />
      ))}
    </span>
  );
}
