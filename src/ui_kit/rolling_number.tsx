import type { CSSProperties } from 'preact';
import { figureFont } from './figures.ts';
import './rolling_number.css';

const digits = [...'0123456789'];

/** A whole number whose digits roll to their next ones. */
export function RollingNumber({ value, style }: { value: number; style?: CSSProperties }) {
  const signs = [...value.toLocaleString('en-US')];
  return (
    <span
      class="rolling-number"
      style={{ fontFamily: figureFont, ...style }}
      role="img"
      aria-label={String(value)}
    >
      {signs.map((sign, at) => (
        // Counted from the right: a tenth follower does not turn the ones into tens.
        <Sign key={signs.length - at} sign={sign} />
      ))}
    </span>
  );
}

function Sign({ sign }: { sign: string }) {
  const at = digits.indexOf(sign);
  if (at < 0) return <span>{sign}</span>;
  return (
    <span class="digit" style={{ transform: `translateY(-${at}em)` }} aria-hidden="true">
      {digits.map((digit) => (
        <span key={digit}>{digit}</span>
      ))}
    </span>
  );
}
