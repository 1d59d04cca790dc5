import manifest from '../media/manifest.json' with { type: 'json' };

export type PhotoName = keyof typeof manifest.photos;
export type VideoName = keyof typeof manifest.videos;

export interface Picture {
  readonly url: string;
  readonly width: number;
  readonly height: number;
}

export interface Video extends Picture {
  readonly seconds: number;
  readonly cover: Picture;
}

export interface VoiceRecording {
  readonly url: string;
  readonly seconds: number;
}

/** The lengths of the recordings in seconds. `media/draw/voices.mjs` creates them. */
const VOICES_S = [5, 7, 3];

/** The addresses and sizes of the files in `media/files`. */
export class MediaLibrary {
  readonly photoNames = Object.keys(manifest.photos) as PhotoName[];
  readonly videoNames = Object.keys(manifest.videos) as VideoName[];

  /** The hosts, as indexes in the list of people, who have a film of a contest with each other. */
  readonly contests = manifest.contests;

  constructor(private readonly url: string) {}

  photo(name: PhotoName): Picture {
    return { url: `${this.url}/photos/${name}.webp`, ...manifest.photos[name] };
  }

  video(name: VideoName): Video {
    const { seconds, ...size } = manifest.videos[name];
    const url = `${this.url}/videos/${name}`;
    return { url: `${url}.mp4`, ...size, seconds, cover: { url: `${url}.webp`, ...size } };
  }

  /** `place` is the person's index in the list of people. */
  avatarUrl(place: number): string {
    return `${this.url}/avatars/${fileNumber(place)}.webp`;
  }

  /** One of the recordings, always the same for a number. */
  voiceOf(number: number): VoiceRecording {
    const at = number % VOICES_S.length;
    return { url: `${this.url}/voices/${fileNumber(at)}.mp4`, seconds: VOICES_S[at] ?? 0 };
  }

  /** The cover of a room, which shows its host. */
  hostCover(place: number): Picture {
    const { width, height } = manifest.hosts;
    return { url: `${this.url}/hosts/${fileNumber(place)}.webp`, width, height };
  }

  /** The film of a person in their room and in calls. Without one of their own, it shows what is before them. */
  filmUrl(place: number): string {
    if (place in manifest.hosts.behind || place in manifest.callees)
      return `${this.url}/live/${fileNumber(place)}.mp4`;
    return this.video(this.videoNames[place % this.videoNames.length]!).url;
  }

  /** The picture of people who have not chosen one yet. */
  get newcomerUrl(): string {
    return `${this.url}/avatars/newcomer.webp`;
  }

  /** The picture of an invitation. */
  noticeUrl(name: string): string {
    return `${this.url}/notices/${name}.webp`;
  }

  /** The banners above lists. Each opens the web page of the same name. */
  get banners(): { name: string; url: string }[] {
    return manifest.banners.map((name) => ({ name, url: `${this.url}/banners/${name}.webp` }));
  }

  /** The banner on the page for buying coins. */
  get coinBannerUrl(): string {
    return `${this.url}/banners/coins.webp`;
  }

  /** The picture of a sender of notices. */
  senderUrl(name: string): string {
    return `${this.url}/senders/${name}.webp`;
  }

  /** The base address of the application's own pictures and films. */
  get assetsUrl(): string {
    return `${this.url}/assets/`;
  }

  /** The pictures of a name's frame. The second half, for light backgrounds, repeats the first. */
  frameUrls(name: string): string[] {
    const parts = ['left', 'middle', 'right'].map((part) => `${this.url}/frames/${name}_${part}.webp`);
    return [...parts, ...parts];
  }

  /** The picture of a decoration that people wear. */
  wornUrl(name: string): string {
    return `${this.url}/worn/${name}.webp`;
  }

  /** A gift's picture, or the file of its effect. */
  giftUrl(name: string, ending = 'webp'): string {
    return `${this.url}/gifts/${name}.${ending}`;
  }
}

const fileNumber = (place: number) => String(place + 1).padStart(2, '0');
