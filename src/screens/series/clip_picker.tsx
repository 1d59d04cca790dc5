import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import { formatLargeCount, formatMinutesSeconds } from '#core/time_formats.ts';
import type { SeriesClip, SeriesDetail } from '#data/posts/series.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { LevelBars } from '#ui_kit/feedback/level_bars.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import './clip_picker.css';
import { splitIntoRanges } from './clip_ranges.ts';
import { seriesProgress, statusLabel } from './series_progress.ts';
import { texts } from './texts.ts';

interface ClipPickerProps {
  series: SeriesDetail;
  current: SeriesClip;
  lastWatched: number | null;
  onPick: (clip: SeriesClip) => void;
}

/** All clips of a series to choose from, split into ranges. */
export function ClipPicker({ series, current, lastWatched, onPick }: ClipPickerProps) {
  const ranges = splitIntoRanges(series.clips);
  const [selected, select] = useState(() =>
    Math.max(
      0,
      ranges.findIndex((range) => range.includes(current)),
    ),
  );
  const tabs = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    tabs.current?.children[selected]?.scrollIntoView({ block: 'nearest', inline: 'center' });
    list.current?.scrollTo(0, 0);
    list.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'center' });
  }, [selected]);
  const status = statusLabel(series);
  const facts = [
    series.playCount !== null && fillText(texts.plays, { count: formatLargeCount(series.playCount) }),
    seriesProgress(series),
  ].filter(Boolean);
  return (
    <div class="clip-picker">
      <header>
        <h2>
          {series.title ?? texts.series}
          {status && <span>{status}</span>}
        </h2>
        {facts.length > 0 && <p>{facts.join(' · ')}</p>}
      </header>
      <div ref={tabs} class="ranges" role="tablist">
        {ranges.map((range, at) => (
          <Pressable key={range[0]?.id} role="tab" selected={at === selected} onPress={() => select(at)}>
            {rangeLabel(range)}
          </Pressable>
        ))}
      </div>
      <div ref={list} class="clips">
        {ranges[selected]?.map((clip) => (
          <EpisodeRow
            key={clip.id}
            clip={clip}
            current={clip.id === current.id}
            marked={clip.id === lastWatched}
            onPress={() => onPick(clip)}
          />
        ))}
      </div>
    </div>
  );
}

function rangeLabel(range: readonly SeriesClip[]): string {
  const [first, last] = [range[0], range.at(-1)];
  return first === last ? String(first?.number) : `${first?.number}-${last?.number}`;
}

interface EpisodeRowProps {
  clip: SeriesClip;
  current: boolean;
  marked: boolean;
  onPress: () => void;
}

function EpisodeRow({ clip, current, marked, onPress }: EpisodeRowProps) {
  const badge = clip.free ? null : !clip.unlocked ? 'lock' : clip.limited ? 'clock' : null;
  const number = fillText(texts.clipNumber, { number: clip.number });
  return (
    <Pressable class={current ? 'episode current' : 'episode'} onPress={onPress}>
      <div class="cover" aria-current={current || undefined}>
        <RemoteImage src={clip.coverUrl} height="100%" fit="cover" />
        {marked && <span class="mark">{texts.lastWatched}</span>}
        {badge && (
          <span class="state">
            <Icon name={badge} size={11} color="#fff" />
          </span>
        )}
      </div>
      <div class="words">
        <div class="heading">
          {current && <LevelBars width={12} height={12} stroke={3} />}
          <div class="title">{clip.title ? `${number} · ${clip.title}` : number}</div>
        </div>
        <div class="figures">
          {formatMinutesSeconds(clip.seconds * 1000)}
          <span>{fillText(texts.plays, { count: formatLargeCount(clip.playCount) })}</span>
        </div>
      </div>
    </Pressable>
  );
}
