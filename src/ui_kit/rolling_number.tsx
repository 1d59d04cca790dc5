import type { CSSProperties } from 'preact';
import { figureFont } from './figures.ts';
import './rolling_number.css';

const digits = '0123456789';

/** A whole number whose digits roll to their next ones. Read aloud it is one number. */
export function RollingNumber({ value, style }: { value: number; style?: CSSProperties }) {
  const text = value.toLocaleString('en-US');
  return (
    <span class="rolling-number" style={{ fontFamily: figureFont, ...style }}>
      <span class="value">{text}</span>
      <span class="signs" aria-hidden="true">
        {[...text].map((sign, at) => (
          // Counted from the right: a tenth follower does not turn the ones into tens.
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
