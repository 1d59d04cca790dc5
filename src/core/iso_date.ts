/**
 * Reads a date as services write it: 2001-05-21, with or without a time. Without an offset it is local time,
 * even for a date alone. Returns null for any other text.
 */
export function parseIsoDate(text: string): Date | null {
  const parts = /^(\d{4})-?(\d\d)-?(\d\d)(?:[T ](\d\d:\d\d.*))?$/.exec(text.trim());
  if (!parts) return null;
  const [, year, month, day, time = '00:00'] = parts;
  const date = new Date(`${year}-${month}-${day}T${time}`);
  return Number.isNaN(date.getTime()) ? null : date;
}
