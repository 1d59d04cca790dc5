import { type Boot, readBoot } from './boot.ts';
import { HostServices } from './host_services.ts';
import {
  PageCameraRoll,
  PageClipboard,
  PageConnectivity,
  PageDevice,
  PageGallery,
  PageLauncher,
  PageLifecycle,
  PagePictureInPicture,
  PageScreenProtection,
  PageShareSheet,
} from './page_device.ts';
import { Platform } from './platform.ts';
import { LINE_PATH } from './remote.ts';
import { VoiceEngineOnDemand } from './voice_engine_on_demand.ts';

/** The page's platform: what the browser can do, and the host for the rest. It lives as long as the page. */
export class PagePlatform extends Platform {
  readonly http;
  readonly datagrams;
  readonly webSocket;
  readonly database;
  readonly settings;
  readonly secrets;
  readonly files;
  readonly device: PageDevice;
  readonly lifecycle = new PageLifecycle();
  readonly connectivity: PageConnectivity;
  readonly launcher = new PageLauncher();
  readonly clipboard = new PageClipboard();
  readonly share = new PageShareSheet();
  readonly cameraRoll = new PageCameraRoll();
  readonly gallery = new PageGallery();
  readonly voiceEngine: VoiceEngineOnDemand;
  readonly screenProtection = new PageScreenProtection();
  private window: PagePictureInPicture | undefined;

  /** Made when somebody asks: the browser takes longer over it than a first page should wait. */
  get pictureInPicture(): PagePictureInPicture {
    this.window ??= new PagePictureInPicture();
    return this.window;
  }

  /** The deployment's own server for calls, null where it has none: asked for when the first call begins. */
  constructor(boot: Boot, voiceServer: () => string | null) {
    super();
    const host = new HostServices(
      boot,
      (protocols) => new WebSocket(`ws://${location.host}${LINE_PATH}`, protocols),
      readPresentBoot,
    );
    this.http = host.http;
    this.datagrams = host.datagrams;
    this.webSocket = host.webSocket;
    this.voiceEngine = new VoiceEngineOnDemand(async () => {
      const address = voiceServer();
      if (address === null) return loadAgora();
      const { PageVoiceEngine } = await import('./page_voice_engine.ts');
      return new PageVoiceEngine(host.webSocket, address);
    });
    this.database = host.database;
    this.settings = host.settings;
    this.secrets = host.secrets;
    this.files = host.files;
    this.device = new PageDevice(host.line, boot.application);
    this.connectivity = new PageConnectivity(host.line);
  }
}

async function loadAgora() {
  const [{ AgoraVoiceEngine }, { default: library }] = await Promise.all([
    import('./agora_voice_engine.ts'),
    import('agora-rtc-sdk-ng/min'),
  ]);
  return new AgoraVoiceEngine(library);
}

/** Of the host's present run. One with another build or other services has nothing for this page: it begins anew. */
async function readPresentBoot(): Promise<Boot> {
  const answer = await fetch(location.href);
  if (answer.status === 403) location.reload(); // it has another key now, and says so
  const present = new DOMParser().parseFromString(await answer.text(), 'text/html');
  if (startOf(present) !== startOf(document)) location.reload();
  return readBoot(present);
}

/** What a page begins with, whoever is there. */
function startOf(page: Document): string {
  const programs = [...page.querySelectorAll('script[src]')].map((script) => script.getAttribute('src'));
  return JSON.stringify([programs, readBoot(page).config]);
}
