/*
 * Builds the page's end of the connection to the host and joins it to the services that use it.
 * Calls from the page leave through the one `HostConnection` that every service receives; calls
 * from the host come back through the table of handlers, which passes each to the service
 * concerned. The lent content and the run's token are shared between these parts.
 */
import type { Boot } from './boot.ts';
import { HostConnection, type OpenSocket } from './host_connection.ts';
import { PageContent } from './page_content.ts';
import { PageDatabases } from './page_databases.ts';
import { PageHttpClient } from './page_http.ts';
import { PageDatagrams, PageWebSockets } from './page_sockets.ts';
import { PageFiles, PageSecrets, PageSettings } from './page_storage.ts';

/** All services that the host provides to the page, over one connection. */
export class HostServices {
  readonly connection: HostConnection;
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
    // The services take the connection in their constructors, yet its handlers need the services.
    // The arrow functions therefore look up `this.http` and the others only when a call arrives,
    // by which time the fields must be set.
    this.connection = new HostConnection(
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
        settingChanged: (change) => this.settings.takeOver(change),
        secretChanged: (...values) => this.secrets.changed(...values),
      },
      openSocket,
      async () => {
        // Replaces the shared variable, so that `PageFiles`, which asks through `() => token`,
        // also gets the new token.
        token = (await readBoot()).token;
        return token;
      },
    );
    this.http = new PageHttpClient(this.connection, content);
    this.datagrams = new PageDatagrams(this.connection);
    this.webSocket = new PageWebSockets(this.connection);
    this.database = new PageDatabases(this.connection);
    this.settings = new PageSettings(this.connection, boot.settings);
    this.secrets = new PageSecrets(this.connection, boot.secretNames);
    this.files = new PageFiles(this.connection, content, () => token);
  }
}
