import { afterFrame } from '#core/after_frame.ts';
import { Emitter } from '#core/emitter.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { HostLine } from './host_line.ts';
import {
  type CameraRoll,
  type Clipboard,
  type Connectivity,
  type Device,
  type Gallery,
  type Launcher,
  type Lifecycle,
  type LifecycleState,
  type NetworkKind,
  type PackageFacts,
  type PictureInPicture,
  PlatformError,
  type ScreenProtection,
  type ShareSheet,
} from './platform.ts';

export class PageDevice implements Device {
  readonly locale = navigator.language;

  constructor(
    private readonly line: HostLine,
    readonly application: PackageFacts,
  ) {}

  facts() {
    return this.line.call('deviceFacts');
  }
}

/** Shown or hidden: a page that only lost the focus is still used, so it is never 'inactive'. */
export class PageLifecycle implements Lifecycle {
  readonly state = new ValueHolder<LifecycleState>(shownState());

  constructor() {
    const look = () => {
      this.state.value = shownState();
    };
    document.addEventListener('visibilitychange', look);
    addEventListener('focus', look);
    addEventListener('pageshow', look);
    addEventListener('pagehide', () => {
      this.state.value = 'hidden'; // comes before the page's own word for it
    });
  }
}

function shownState(): LifecycleState {
  return document.visibilityState === 'visible' ? 'resumed' : 'hidden';
}

/** The browser knows whether there is a network; which kind it is, most often only the host. */
export class PageConnectivity implements Connectivity {
  readonly network = new ValueHolder<NetworkKind>(navigator.onLine ? 'unknown' : 'none');
  readonly restored = new Emitter();

  constructor(private readonly line: HostLine) {
    addEventListener('online', () => {
      this.network.value = 'unknown';
      this.restored.emit();
      void this.look();
    });
    addEventListener('offline', () => {
      this.network.value = 'none';
    });
    // Where the browser knows more, it tells of a change from one kind to another.
    const { connection } = navigator as { connection?: EventTarget };
    connection?.addEventListener('change', () => void this.look());
    // Without the host there was no network either.
    line.returned.listen(() => {
      if (!navigator.onLine) return;
      this.restored.emit();
      void this.look();
    });
    afterFrame(() => void this.look());
  }

  private async look(): Promise<void> {
    const kind = await this.line.call('networkKind').catch(() => 'unknown' as const);
    if (navigator.onLine) this.network.value = kind === 'none' ? 'unknown' : kind;
  }
}

export class PageLauncher implements Launcher {
  /** Only within a tap: a browser blocks every other new tab, and does not tell. */
  async open(url: string): Promise<boolean> {
    if (!/^https?:/i.test(url) || !navigator.userActivation.isActive) return false;
    window.open(url, '_blank', 'noopener');
    return true;
  }
}

export class PageClipboard implements Clipboard {
  write(text: string): Promise<void> {
    return navigator.clipboard.writeText(text);
  }
}

export class PageShareSheet implements ShareSheet {
  get available(): boolean {
    return 'share' in navigator;
  }

  get ready(): boolean {
    return this.available && navigator.userActivation.isActive;
  }

  async share({ text, file }: { text?: string; file?: File }): Promise<boolean> {
    try {
      await navigator.share({ text, files: file && [file] });
      return true;
    } catch (error) {
      if ((error as Error).name === 'AbortError') return false;
      throw new PlatformError('sharing failed', { cause: error });
    }
  }
}

/** A browser keeps pictures among the person's downloads. */
export class PageCameraRoll implements CameraRoll {
  async save(picture: Blob, name: string): Promise<void> {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(picture);
    link.download = name;
    link.click();
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000); // the download reads it meanwhile
  }
}

/** The browser shows the person's files, of which the page sees the chosen one only. */
export class PageGallery implements Gallery {
  pick(kind: 'image' | 'video'): Promise<File | null> {
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = `${kind}/*`;
    return new Promise((resolve, reject) => {
      if (!navigator.userActivation.isActive) reject(new PlatformError('files are chosen within a tap only'));
      input.addEventListener('change', () => resolve(input.files?.[0] ?? null));
      input.addEventListener('cancel', () => resolve(null));
      input.click();
    });
  }
}

/** A page cannot keep others from taking pictures of it. */
export class PageScreenProtection implements ScreenProtection {
  readonly available = false;

  async preventCapture(): Promise<void> {
    throw new PlatformError('a page cannot protect its screen');
  }
}

/** The browser asks when the person turns to another tab. Its window has the shape of the video. */
export class PagePictureInPicture implements PictureInPicture {
  private static readonly question = 'enterpictureinpicture' as MediaSessionAction;
  private readonly open = new ValueHolder(false);
  private inWindow: HTMLVideoElement | undefined;
  private wanted = 0;

  readonly available = document.pictureInPictureEnabled && this.answer(null);
  readonly shown: ReadonlySignal<boolean> = this.open;

  constructor() {
    document.addEventListener('enterpictureinpicture', ({ target }) => this.show(target as HTMLVideoElement));
    const playing = ({ target }: Event) => {
      if (target instanceof HTMLVideoElement) void this.goOnWith(target);
    };
    document.addEventListener('playing', playing, { capture: true });
  }

  openAutomatically(): () => void {
    this.wanted++;
    this.answer(() => {
      const playing = [...document.querySelectorAll('video')].filter(
        (video) => !video.paused && video.checkVisibility(),
      );
      playing
        .at(-1)
        ?.requestPictureInPicture()
        .catch(() => {}); // the browser has the last word
    });
    return () => {
      this.wanted--;
      if (this.wanted === 0) this.answer(null);
    };
  }

  private show(video: HTMLVideoElement): void {
    this.inWindow = video;
    this.open.value = true;
    // Heard at the video itself: it may have left the page by then.
    video.addEventListener('leavepictureinpicture', () => this.inWindow === video && this.close(), {
      once: true,
    });
  }

  /** The window keeps a video that has left the page: the one that plays after it takes its place. */
  private async goOnWith(next: HTMLVideoElement): Promise<void> {
    if (!this.inWindow || this.inWindow.isConnected || !next.checkVisibility()) return;
    this.inWindow = next;
    await next.requestPictureInPicture().catch(() => {
      this.close();
      document.exitPictureInPicture().catch(() => {}); // it may be gone already
    });
  }

  private close(): void {
    this.inWindow = undefined;
    this.open.value = false;
  }

  /** False where the browser never asks. */
  private answer(open: (() => void) | null): boolean {
    try {
      navigator.mediaSession.setActionHandler(PagePictureInPicture.question, open);
      return true;
    } catch {
      return false;
    }
  }
}
