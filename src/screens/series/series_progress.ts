import { fillText } from '#core/text_table.ts';
import { type SeriesDetail, SeriesStatus } from '#data/posts/series.ts';
import { texts } from './texts.ts';

const progressTexts: Readonly<Record<number, string>> = {
  [SeriesStatus.ongoing]: texts.ongoing,
  [SeriesStatus.announced]: texts.announced,
};

const labels: Readonly<Record<number, string>> = {
  [SeriesStatus.ongoing]: texts.ongoingLabel,
  [SeriesStatus.finished]: texts.finishedLabel,
  [SeriesStatus.paused]: texts.pausedLabel,
};

/** The text that says how many clips there are, and whether more will come. */
export function seriesProgress({ status, clips }: Pick<SeriesDetail, 'status' | 'clips'>): string | null {
  return status === null ? null : fillText(progressTexts[status] ?? texts.allClips, { count: clips.length });
}

export function statusLabel({ status }: Pick<SeriesDetail, 'status'>): string | undefined {
  return status === null ? undefined : labels[status];
}
