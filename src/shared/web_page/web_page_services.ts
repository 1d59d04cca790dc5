import type { AppSessionNotifier, PersistedSession } from '#account/session/app_session.ts';
import { withExtraQueryParameters } from '#core/query.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import type { AppConfig } from '#data/app_config.ts';
import { isOwnPage, isWebAddress } from '#data/web_address.ts';
import type { HttpClient } from '#platform/platform.ts';
import type { SessionConfigStore } from '#telemetry/session_config_store.ts';
import { findPageProblem } from './page_problem.ts';
import { addressKeys } from './wire.ts';

/** What embedded web pages need from the application. Only the service's own pages get the person's data. */
export class WebPageServices {
  constructor(
    private readonly config: Pick<AppConfig, 'development' | 'ownWebHosts'>,
    private readonly session: Pick<AppSessionNotifier, 'session'>,
    private readonly client: Pick<SessionConfigStore, 'clientInfo' | 'deviceId'>,
    private readonly http: HttpClient,
  ) {}

  /** Whether an address or a message's origin belongs to the service's own pages. */
  isOwn(address: URL | string): boolean {
    const url = tryParseUri(address);
    return url !== null && isOwnPage(this.config, url);
  }

  /** Adds the client, device and user ids for the service's own pages. The token is never part of an address. */
  completeAddress(address: URL): URL {
    if (!this.isOwn(address)) return address;
    return withExtraQueryParameters(address, {
      [addressKeys.client]: this.client.clientInfo(),
      [addressKeys.deviceId]: this.client.deviceId(),
      [addressKeys.userId]: this.present?.userId,
    });
  }

  get present(): PersistedSession | null {
    return this.session.session.peek();
  }

  findProblem(address: URL, signal: AbortSignal) {
    const rules = {
      mayShow: (next: URL) => isWebAddress(this.config, next),
      isOwn: (next: URL) => this.isOwn(next),
    };
    return findPageProblem(this.http, address, rules, signal);
  }
}
