import type { CSSProperties } from 'preact';
import { formatWithCommas } from '#core/time_formats.ts';
import { figureFont } from './figures.ts';
import './rolling_number.css';

const digits = '0123456789';

/** A whole number whose digits roll when it changes. Screen readers read it as one number. */
export function RollingNumber({ value, style }: { value: number; style?: CSSProperties }) {
  const text = formatWithCommas(value);
  return (
    <span class="rolling-number" style={{ fontFamily: figureFont, ...style }}>
      <span class="value">{text}</span>
      <span class="signs" aria-hidden="true">
        {[...text].map((sign, at) => (
          // Keyed from the right, so that a digit keeps its place when the number gets longer.
          <Sign key={text.length - at} sign={sign} />
        ))}
      </span>
    </span>
  );
}

function Sign({ sign }: { sign: string }) {
  const at = digits.indexOf(sign);
  if (at < 0) return <i data-sign={sign} />;
  return <i class="digit" style={{ transform: `translateY(-${at}em)` }} />;
}
