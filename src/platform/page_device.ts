import { afterFrame } from '#core/after_frame.ts';
import { Emitter } from '#core/emitter.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { HostConnection } from './host_connection.ts';
import {
  type CameraRoll,
  type Clipboard,
  type Connectivity,
  type Device,
  type DeviceFacts,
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
    readonly application: PackageFacts,
    readonly facts: DeviceFacts,
  ) {}
}

/** The page is shown or hidden. One that only lost the focus is still in use, so it is never 'inactive'. */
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
      this.state.value = 'hidden'; // comes before the page's own visibility event
    });
  }
}

function shownState(): LifecycleState {
  return document.visibilityState === 'visible' ? 'resumed' : 'hidden';
}

/** The browser reports whether there is a network; usually only the host knows which kind. */
export class PageConnectivity implements Connectivity {
  readonly network = new ValueHolder<NetworkKind>(navigator.onLine ? 'unknown' : 'none');
  readonly restored = new Emitter();

  constructor(private readonly connection: HostConnection) {
    addEventListener('online', () => {
      this.network.value = 'unknown';
      this.restored.emit();
      void this.look();
    });
    addEventListener('offline', () => {
      this.network.value = 'none';
    });
    // Some browsers also report a change from one kind of network to another.
    const { connection: network } = navigator as { connection?: EventTarget };
    network?.addEventListener('change', () => void this.look());
    // While the host was away, no request could be sent either.
    connection.returned.listen(() => {
      if (!navigator.onLine) return;
      this.restored.emit();
      void this.look();
    });
    afterFrame(() => void this.look());
  }

  private async look(): Promise<void> {
    const kind = await this.connection.call('networkKind').catch(() => 'unknown' as const);
    if (navigator.onLine) this.network.value = kind === 'none' ? 'unknown' : kind;
  }
}

export class PageLauncher implements Launcher {
  /** Works only during a tap: a browser blocks other new tabs without reporting it. */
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

/** The browser saves pictures to the downloads folder. */
export class PageCameraRoll implements CameraRoll {
  async save(picture: Blob, name: string): Promise<void> {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(picture);
    link.download = name;
    link.click();
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000); // the download still reads it
  }
}

/** The browser shows the person's files; the page sees only the chosen one. */
export class PageGallery implements Gallery {
  async pick(kind: 'image' | 'video'): Promise<File | null> {
    if (!navigator.userActivation.isActive) throw new PlatformError('files are chosen within a tap only');
    const input = document.createElement('input');
    input.type = 'file';
    input.accept = `${kind}/*`;
    input.hidden = true;
    // Outside the document the input could be garbage collected while the person chooses.
    document.body.append(input);
    const file = await new Promise<File | null>((resolve) => {
      input.addEventListener('change', () => resolve(input.files?.[0] ?? null));
      input.addEventListener('cancel', () => resolve(null));
      input.click();
    });
    input.remove();
    return file;
  }
}

/** A page cannot prevent screenshots. */
export class PageScreenProtection implements ScreenProtection {
  readonly available = false;

  async preventCapture(): Promise<void> {
    throw new PlatformError('a page cannot protect its screen');
  }
}

/** Firefox lays a picture-in-picture button of its own over each video, and so over the chat of a room. */
const removeOwnButton = ({ target }: Event) => {
  if (target instanceof HTMLVideoElement) target.disablePictureInPicture = true;
};

/** The browser requests picture-in-picture when the person switches tabs. Its window has the shape of the video. */
export class PagePictureInPicture implements PictureInPicture {
  private static readonly question = 'enterpictureinpicture' as MediaSessionAction;
  private readonly shownHolder = new ValueHolder(false);
  private inWindow: HTMLVideoElement | undefined;
  private wanted = 0;

  readonly available = document.pictureInPictureEnabled && this.answer(null);
  readonly shown: ReadonlySignal<boolean> = this.shownHolder;

  constructor() {
    document.addEventListener('enterpictureinpicture', ({ target }) => this.show(target as HTMLVideoElement));
    const playing = ({ target }: Event) => {
      if (target instanceof HTMLVideoElement) void this.continueWith(target);
    };
    document.addEventListener('playing', playing, { capture: true });
    if (!this.available) document.addEventListener('loadedmetadata', removeOwnButton, { capture: true });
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
        .catch(() => {}); // the browser may refuse
    });
    return () => {
      this.wanted--;
      if (this.wanted === 0) this.answer(null);
    };
  }

  private show(video: HTMLVideoElement): void {
    this.inWindow = video;
    this.shownHolder.value = true;
    // Listens on the video itself, which may have left the page by then.
    video.addEventListener('leavepictureinpicture', () => this.inWindow === video && this.close(), {
      once: true,
    });
  }

  /** When the video in the window has left the page, replaces it with the next one that plays. */
  private async continueWith(next: HTMLVideoElement): Promise<void> {
    if (!this.inWindow || this.inWindow.isConnected || !next.checkVisibility()) return;
    this.inWindow = next;
    await next.requestPictureInPicture().catch(() => {
      this.close();
      document.exitPictureInPicture().catch(() => {}); // it may have closed already
    });
  }

  private close(): void {
    this.inWindow = undefined;
    this.shownHolder.value = false;
  }

  /** Sets the browser's picture-in-picture handler; false when the browser does not support one. */
  private answer(open: (() => void) | null): boolean {
    try {
      navigator.mediaSession.setActionHandler(PagePictureInPicture.question, open);
      return true;
    } catch {
      return false;
    }
  }
}
