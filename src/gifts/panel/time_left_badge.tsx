/*
 * Turns the time until a moment into a short text with a colour, and draws both as a badge. The
 * units are tried from the largest to the smallest, and the first that fits wins. The caller
 * supplies now, so the badge changes only when it is rendered with a later one.
 */
import { fillText } from '#core/text_table.ts';
import { formatTimestamp } from '#core/time_formats.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { texts } from '../texts.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/**
 * The badge appends two hex digits to these for a translucent background, so they have to keep the
 * six-digit form.
 */
const red = '#e15241';
const orange = '#f19d38';
const green = '#67ad5b';

/** The time left until a moment, with a colour for its urgency. */
export function describeTimeLeft(until: Date, now: number): readonly [text: string, color: string] {
  const left = until.getTime() - now;
  // Counts whole units only: 23 hours and 59 minutes are 0 days and 23 hours.
  const whole = (unit: number) => Math.trunc(left / unit);
  if (whole(DAY) > 6) {
    const sameYear = until.getFullYear() === new Date(now).getFullYear();
    const date = formatTimestamp(until.getTime(), sameYear ? 'M月d日' : 'yyyy年M月d日');
    return [fillText(texts.until, { date }), green];
  }
  if (whole(DAY) >= 1) return [fillText(texts.daysLeft, { count: whole(DAY) }), green];
  if (whole(HOUR) >= 1) return [fillText(texts.hoursLeft, { count: whole(HOUR) }), orange];
  if (whole(MINUTE) >= 1) return [fillText(texts.minutesLeft, { count: whole(MINUTE) }), red];
  // A moment 5 seconds ago fails each test above and gives -5 here, which is raised to 0.
  return [fillText(texts.secondsLeft, { count: Math.max(whole(1000), 0) }), red];
}

export function TimeLeftBadge({ until, now }: { until: Date; now: number }) {
  const [text, color] = describeTimeLeft(until, now);
  return (
    <Text
      as="span"
      size="tiny"
      weight={500}
      lineHeight={1.2}
      color={color}
      style={{
        flex: 'none',
        padding: '2px 4px',
        border: `1px solid ${color}`,
        borderRadius: 10,
        background: `${color}28`,
        whiteSpace: 'nowrap',
      }}
    >
      {text}
    </Text>
  );
}
