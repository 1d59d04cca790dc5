import type { MediaLibrary } from './media_library.ts';
import type { People, Person } from './people.ts';
import { type SeededSeries, seededSeries } from './seeds/series.ts';

export interface SeriesClip {
  readonly id: number;
  readonly mediaKey: string;
  readonly url: string;
  title: string;
  readonly coverUrl: string;
  readonly seconds: number;
  /** The end of the review. Until then only the owner sees the clip. */
  readonly shownFrom: number;
}

export interface Series {
  readonly id: string;
  readonly owner: Person;
  coverUrl: string;
  title: string;
  description: string;
  wholePrice: number;
  clipPrice: number;
  /** The number of free clips at the start of the series. */
  freeClips: number;
  clips: SeriesClip[];
  /** The limited-time free clip is no longer free. */
  limitedIsOver?: boolean;
  /** For the series that exist from the start. */
  readonly seed?: SeededSeries;
}

const CLIP_PRICE = 60;
const FREE_CLIPS = 2;
/** The share of each paid clip in the price of a whole series. */
const WHOLE_PRICE_PER_CLIP = 40;

export type SeriesValues = Omit<Series, 'id' | 'owner' | 'clips'>;

/** All series: stories in several clips. */
export class SeriesLibrary {
  /** The latest first. */
  readonly all: Series[] = [];
  /** How long the review of a clip takes. */
  reviewMs = 8000;
  private lastId = 500;

  constructor(people: People, media: MediaLibrary) {
    for (const seed of [...seededSeries].reverse()) {
      const { owner, title, description, cover, clips, limitedIsOver = false } = seed;
      const series = this.create(people.all[owner]!, {
        title,
        description,
        limitedIsOver,
        seed,
        coverUrl: media.photo(cover).url,
        clipPrice: CLIP_PRICE,
        wholePrice: Math.max(CLIP_PRICE, WHOLE_PRICE_PER_CLIP * (clips.length - FREE_CLIPS)),
        freeClips: FREE_CLIPS,
      });
      for (const [name, clipTitle] of clips) {
        const { url, seconds, cover: picture } = media.video(name);
        const clip = { mediaKey: `${name}_${this.lastId}`, url, seconds, coverUrl: picture.url };
        series.clips.push({ ...clip, id: this.lastId++, title: clipTitle, shownFrom: 0 });
      }
    }
  }

  by(person: Person): Series[] {
    return this.all.filter(({ owner }) => owner === person);
  }

  create(owner: Person, values: SeriesValues): Series {
    const series = { id: String(this.lastId++), owner, clips: [], ...values };
    this.all.unshift(series);
    return series;
  }

  /** Adds a clip. Reporting the same video again adds no second one. */
  addClip(series: Series, clip: Omit<SeriesClip, 'id' | 'shownFrom'>): void {
    if (series.clips.some(({ mediaKey }) => mediaKey === clip.mediaKey)) return;
    series.clips.push({ ...clip, id: this.lastId++, shownFrom: Date.now() + this.reviewMs });
  }

  shownClips({ clips }: Series): SeriesClip[] {
    return clips.filter(({ shownFrom }) => shownFrom <= Date.now());
  }

  waitingClips({ clips }: Series): SeriesClip[] {
    return clips.filter(({ shownFrom }) => shownFrom > Date.now());
  }
}
