import { textTable } from './text_table.ts';
import { today } from './today.ts';

const texts = textTable({
  yesterday: '昨天',
  weekday: '星期',
  justNow: '刚刚',
  secondsAgo: '秒前',
  minutesAgo: '分钟前',
  hoursAgo: '小时前',
  daysAgo: '天前',
  monthsAgo: '个月前',
  yearsAgo: '年前',
  thousand: 'k',
  thousandWord: '千',
  tenThousand: 'w',
  tenThousandWord: '万',
  hundredMillion: '亿',
});

const WEEKDAYS = '日一二三四五六';

const patterns = {
  full: 'yyyy/MM/dd HH:mm',
  clock: 'HH:mm',
  sameYear: 'M月d日',
  otherYear: 'yyyy年M月d日',
};

const pad = (value: number, length = 2) => String(value).padStart(length, '0');

const fields: Record<string, (date: Date) => string> = {
  yyyy: (date) => pad(date.getFullYear(), 4),
  MM: (date) => pad(date.getMonth() + 1),
  M: (date) => String(date.getMonth() + 1),
  dd: (date) => pad(date.getDate()),
  d: (date) => String(date.getDate()),
  HH: (date) => pad(date.getHours()),
  mm: (date) => pad(date.getMinutes()),
  ss: (date) => pad(date.getSeconds()),
};

/** Formats a time in milliseconds as local date and time. */
export function formatTimestamp(time: number, pattern: string = patterns.full): string {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) throw new RangeError(`no date has the time ${time}`);
  return pattern.replace(/yyyy|MM?|dd?|HH|mm|ss/g, (letters) => fields[letters]?.(date) ?? letters);
}

/**
 * The clock time for today, then "昨天", the weekday within a week, and the date before that. A view that shows it is
 * rendered again after midnight.
 */
export function formatRelativeTime(time: number, { withTime = false, now = Date.now() } = {}): string {
  void today.value;
  const date = new Date(time);
  const clock = formatTimestamp(time, patterns.clock);
  const suffix = withTime ? ` ${clock}` : '';
  const days = calendarDay(new Date(now)) - calendarDay(date);
  if (days === 0) return clock;
  if (days === 1) return texts.yesterday + suffix;
  if (days >= 2 && days <= 6) return texts.weekday + WEEKDAYS[date.getDay()] + suffix;
  const sameYear = date.getFullYear() === new Date(now).getFullYear();
  return formatTimestamp(time, sameYear ? patterns.sameYear : patterns.otherYear) + suffix;
}

const JUST_NOW_S = 3;

/** In seconds, the largest unit first. */
const elapsedUnits = [
  [365 * 86_400, texts.yearsAgo],
  [30 * 86_400, texts.monthsAgo],
  [86_400, texts.daysAgo],
  [3600, texts.hoursAgo],
  [60, texts.minutesAgo],
] as const;

/** How long ago a time in milliseconds was, in its largest unit; the date for a future time. */
export function formatElapsedTime(time: number, now = Date.now()): string {
  const seconds = Math.trunc((now - time) / 1000);
  if (seconds < 0) return formatTimestamp(time);
  if (seconds < JUST_NOW_S) return texts.justNow;
  const [length, text] = elapsedUnits.find(([unit]) => seconds >= unit) ?? [1, texts.secondsAgo];
  return Math.floor(seconds / length) + text;
}

/** Counts calendar days, so that a day of 23 or 25 hours is one day too. */
function calendarDay(date: Date): number {
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000;
}

/** 999, 1.2k, 3.4w; with `words` 1.2千, 3.4万. */
export function formatCompactCount(count: number, { decimals = 1, words = false } = {}): string {
  if (count < 1000) return String(count);
  if (count <= 9999)
    return roundedText(count, 1000, decimals) + (words ? texts.thousandWord : texts.thousand);
  return roundedText(count, 10_000, decimals) + (words ? texts.tenThousandWord : texts.tenThousand);
}

/** 9999, 1.2万, 3.4亿. */
export function formatLargeCount(count: number): string {
  if (count < 10_000) return String(count);
  if (count >= 100_000_000) return roundedText(count, 100_000_000, 1) + texts.hundredMillion;
  return roundedText(count, 10_000, 1) + texts.tenThousandWord;
}

/** 12,345. Written here because a browser takes 50 ms to prepare its own formats of numbers. */
export function formatWithCommas(count: number): string {
  return String(count).replace(/\B(?=(?:\d{3})+$)/g, ',');
}

function roundedText(count: number, unit: number, decimals: number): string {
  if (decimals < 0 || decimals > 20) throw new RangeError(`${decimals} decimals: expected 0 to 20`);
  return (count / unit).toFixed(decimals);
}

/** Minutes and seconds, such as 01:05; minutes may exceed 59. */
export function formatSecondsAsClock(seconds: number): string {
  const rest = ((seconds % 60) + 60) % 60;
  return `${pad(Math.trunc(seconds / 60))}:${pad(rest)}`;
}

/** Like `formatSecondsAsClock`, for milliseconds. */
export function formatMinutesSeconds(ms: number): string {
  return formatSecondsAsClock(Math.trunc(ms / 1000));
}
