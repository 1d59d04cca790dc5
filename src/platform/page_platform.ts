import { type Boot, readBoot } from './boot.ts';
import { CONNECTION_PATH } from './host_protocol.ts';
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
import { VoiceEngineOnDemand } from './voice_engine_on_demand.ts';

/** The page's platform: browser features, and the host for everything else. Lives as long as the page. */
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

  /** Created at first use, because creating it would delay the first screen. */
  get pictureInPicture(): PagePictureInPicture {
    this.window ??= new PagePictureInPicture();
    return this.window;
  }

  /** `voiceServer` is called when the first call begins. It returns the deployment's own server, or null. */
  constructor(boot: Boot, voiceServer: () => string | null) {
    super();
    const host = new HostServices(
      boot,
      (protocols) => new WebSocket(`ws://${location.host}${CONNECTION_PATH}`, protocols),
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
    this.device = new PageDevice(boot.application, boot.device);
    this.connectivity = new PageConnectivity(host.connection);
  }
}

async function loadAgora() {
  const [{ AgoraVoiceEngine }, { default: library }] = await Promise.all([
    import('./agora_voice_engine.ts'),
    import('agora-rtc-sdk-ng/min'),
  ]);
  return new AgoraVoiceEngine(library);
}

/**
 * Fetches the start data of the host's current run. Reloads the page when the host has a new build or other
 * services.
 */
async function readPresentBoot(): Promise<Boot> {
  const answer = await fetch(location.href);
  if (answer.status === 403) location.reload(); // the host has a new key; its answer explains that
  const present = new DOMParser().parseFromString(await answer.text(), 'text/html');
  if (startDataOf(present) !== startDataOf(document)) location.reload();
  return readBoot(present);
}

/** The scripts and configuration that a page starts with, without anything about the user. */
function startDataOf(page: Document): string {
  const programs = [...page.querySelectorAll('script[src]')].map((script) => script.getAttribute('src'));
  return JSON.stringify([programs, readBoot(page).config]);
}
