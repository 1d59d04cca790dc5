import type { Boot } from './boot.ts';
import { HostLine, type OpenSocket } from './host_line.ts';
import { PageContent } from './page_content.ts';
import { PageDatabases } from './page_databases.ts';
import { PageHttpClient } from './page_http.ts';
import { PageDatagrams, PageWebSockets } from './page_sockets.ts';
import { PageFiles, PageSecrets, PageSettings } from './page_storage.ts';

/** All services that the host provides to the page, over one connection. */
export class HostServices {
  readonly line: HostLine;
  readonly http: PageHttpClient;
  readonly datagrams: PageDatagrams;
  readonly webSocket: PageWebSockets;
  readonly database: PageDatabases;
  readonly settings: PageSettings;
  readonly secrets: PageSecrets;
  readonly files: PageFiles;

  /** `readBoot` fetches the start data of the current run from a restarted host. */
  constructor(boot: Boot, openSocket: OpenSocket, readBoot: () => Promise<Boot>) {
    let { token } = boot;
    const content = new PageContent();
    this.line = new HostLine(
      token,
      {
        httpSent: (...values) => this.http.sent(...values),
        readContent: content.read,
        datagramReceived: (...values) => this.datagrams.received(...values),
        socketOpened: (...values) => this.webSocket.opened(...values),
        socketReceived: (...values) => this.webSocket.received(...values),
        socketClosed: (...values) => this.webSocket.closed(...values),
        buildSchema: (...values) => this.database.buildSchema(...values),
        databaseReplaced: (name) => this.database.replaced(name),
      },
      openSocket,
      async () => {
        token = (await readBoot()).token;
        return token;
      },
    );
    this.http = new PageHttpClient(this.line, content);
    this.datagrams = new PageDatagrams(this.line);
    this.webSocket = new PageWebSockets(this.line);
    this.database = new PageDatabases(this.line);
    this.settings = new PageSettings(this.line, boot.settings);
    this.secrets = new PageSecrets(this.line, boot.secretNames);
    this.files = new PageFiles(this.line, content, () => token);
  }
}
