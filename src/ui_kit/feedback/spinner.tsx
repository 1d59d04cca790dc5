import './spinner.css';
import { colors } from '../frame/theme.ts';
import { texts } from '../texts.ts';

interface SpinnerProps {
  size?: number;
  stroke?: number;
  color?: string;
}

export function Spinner({ size = 28, stroke = 3, color = colors.accent }: SpinnerProps) {
  const radius = (size - stroke) / 2;
  const around = 2 * Math.PI * radius;
  return (
    <svg class="spinner" width={size} height={size} role="progressbar" aria-label={texts.loading}>
      <circle
        cx={size / 2}
        cy={size / 2}
        r={radius}
        fill="none"
        stroke={color}
        stroke-width={stroke}
        stroke-linecap="round"
        stroke-dasharray={`${around * 0.7} ${around}`}
      />
    </svg>
  );
}
