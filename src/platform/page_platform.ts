import { type Boot, readBoot } from './boot.ts';
import { HostLine } from './host_line.ts';
import { PageContent } from './page_content.ts';
import { PageDatabases } from './page_databases.ts';
import {
  PageCameraRoll,
  PageClipboard,
  PageConnectivity,
  PageDevice,
  PageLauncher,
  PageLifecycle,
  PageScreenProtection,
  PageShareSheet,
} from './page_device.ts';
import { PageHttpClient } from './page_http.ts';
import { PageDatagrams, PageWebSockets } from './page_sockets.ts';
import { PageFiles, PageSecrets, PageSettings } from './page_storage.ts';
import { Platform } from './platform.ts';
import { LINE_PATH } from './remote.ts';

/** The page's platform: what the browser can do, and the host for the rest. It lives as long as the page. */
export class PagePlatform extends Platform {
  readonly http: PageHttpClient;
  readonly datagrams: PageDatagrams;
  readonly webSocket: PageWebSockets;
  readonly database: PageDatabases;
  readonly settings: PageSettings;
  readonly secrets: PageSecrets;
  readonly files: PageFiles;
  readonly device: PageDevice;
  readonly lifecycle = new PageLifecycle();
  readonly connectivity: PageConnectivity;
  readonly launcher = new PageLauncher();
  readonly clipboard = new PageClipboard();
  readonly share = new PageShareSheet();
  readonly cameraRoll = new PageCameraRoll();
  readonly screenProtection = new PageScreenProtection();

  constructor(boot: Boot) {
    super();
    let { token } = boot;
    const content = new PageContent();
    const line = new HostLine(
      token,
      {
        httpSent: (...values) => this.http.sent(...values),
        readContent: content.read,
        datagramReceived: (...values) => this.datagrams.received(...values),
        socketOpened: (...values) => this.webSocket.opened(...values),
        socketReceived: (...values) => this.webSocket.received(...values),
        socketClosed: (...values) => this.webSocket.closed(...values),
        buildSchema: (...values) => this.database.buildSchema(...values),
      },
      (protocols) => new WebSocket(`ws://${location.host}${LINE_PATH}`, protocols),
      async () => {
        token = await readPresentToken();
        return token;
      },
    );
    this.http = new PageHttpClient(line, content);
    this.datagrams = new PageDatagrams(line);
    this.webSocket = new PageWebSockets(line);
    this.database = new PageDatabases(line);
    this.settings = new PageSettings(line, boot.settings);
    this.secrets = new PageSecrets(line, boot.secretNames);
    this.files = new PageFiles(line, content, () => token);
    this.device = new PageDevice(line, boot.application);
    this.connectivity = new PageConnectivity(line);
  }
}

/** A host that was started again gives a token of its own to each page that it serves. */
async function readPresentToken(): Promise<string> {
  const page = await (await fetch('/')).text();
  return readBoot(new DOMParser().parseFromString(page, 'text/html')).token;
}
