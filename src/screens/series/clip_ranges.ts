import type { SeriesClip } from '#data/posts/series.ts';

const RANGE = 18;

/** Splits sorted clips after each multiple of 18. Numbers may be missing. */
export function splitIntoRanges(clips: readonly SeriesClip[]): readonly (readonly SeriesClip[])[] {
  const ranges = new Map<number, SeriesClip[]>();
  for (const clip of clips) {
    const range = Math.ceil(clip.number / RANGE);
    ranges.set(range, [...(ranges.get(range) ?? []), clip]);
  }
  return [...ranges.values()];
}
