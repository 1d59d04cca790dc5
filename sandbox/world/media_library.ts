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

/** How long the recordings are, which are hummed by `media/draw/voices.mjs`. */
const VOICES_S = [5, 7, 3];

/** The addresses and sizes of the files in `media/files`. */
export class MediaLibrary {
  readonly photoNames = Object.keys(manifest.photos) as PhotoName[];
  readonly videoNames = Object.keys(manifest.videos) as VideoName[];

  constructor(private readonly url: string) {}

  photo(name: PhotoName): Picture {
    return { url: `${this.url}/photos/${name}.webp`, ...manifest.photos[name] };
  }

  video(name: VideoName): Video {
    const { seconds, ...size } = manifest.videos[name];
    const url = `${this.url}/videos/${name}`;
    return { url: `${url}.mp4`, ...size, seconds, cover: { url: `${url}.webp`, ...size } };
  }

  /** `place` is the person's in the list of people. */
  avatarUrl(place: number): string {
    return `${this.url}/avatars/${fileNumber(place)}.webp`;
  }

  /** One of the recordings, the same for the same number. */
  voiceOf(number: number): VoiceRecording {
    const at = number % VOICES_S.length;
    return { url: `${this.url}/voices/${fileNumber(at)}.mp4`, seconds: VOICES_S[at] ?? 0 };
  }

  /** The cover of a room, with its host on it. */
  hostCover(place: number): Picture {
    const { width, height } = manifest.hosts;
    return { url: `${this.url}/hosts/${fileNumber(place)}.webp`, width, height };
  }

  /** Of someone who has not chosen a picture yet. */
  get newcomerUrl(): string {
    return `${this.url}/avatars/newcomer.webp`;
  }

  /** A picture with an invitation written on it. */
  noticeUrl(name: string): string {
    return `${this.url}/notices/${name}.webp`;
  }

  /** Pictures with words on them, to lie over lists. Each has a page of its name. */
  get banners(): { name: string; url: string }[] {
    return manifest.banners.map((name) => ({ name, url: `${this.url}/banners/${name}.webp` }));
  }

  /** The one for whoever buys coins. */
  get coinBannerUrl(): string {
    return `${this.url}/banners/coins.webp`;
  }

  /** The sign of someone who sends notices. */
  senderUrl(name: string): string {
    return `${this.url}/senders/${name}.webp`;
  }

  /** Below it lies what the application has of its own. */
  get assetsUrl(): string {
    return `${this.url}/assets/`;
  }

  /** The set of pictures around a name. The other half of it is for grounds that are not dark, and the same. */
  frameUrls(name: string): string[] {
    const parts = ['left', 'middle', 'right'].map((part) => `${this.url}/frames/${name}_${part}.webp`);
    return [...parts, ...parts];
  }

  /** Something that people wear. */
  wornUrl(name: string): string {
    return `${this.url}/worn/${name}.webp`;
  }

  /** The gift's picture, or what is played when it is given. */
  giftUrl(name: string, ending = 'webp'): string {
    return `${this.url}/gifts/${name}.${ending}`;
  }
}

const fileNumber = (place: number) => String(place + 1).padStart(2, '0');
