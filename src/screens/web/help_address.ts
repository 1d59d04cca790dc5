/*
 * Turns the help address from the person's settings into a URL that a view can open, and publishes
 * the progress as one signal. `start` waits for the settings, parses the address and ends in
 * `ready` or `failed`. On the way `introduce` may add a JSON description of the person. `release`
 * ends the wait through the scope, and the signal then keeps its last value.
 */
import type { AccountStateStore } from '#account/account_state_store.ts';
import type { CurrentUserStore } from '#account/current_user_store.ts';
import { withExtraQueryParameters } from '#core/query.ts';
import { Scope } from '#core/scope.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { WebPageServices } from '#shared/web_page/web_page_services.ts';
import type { SessionConfigStore } from '#telemetry/session_config_store.ts';
import { clientTexts, recordKeys } from '#telemetry/wire.ts';
import { helpWire as wire } from './wire.ts';

const SETTINGS_WAIT_MS = 20_000;

type HelpAddress = { kind: 'preparing' } | { kind: 'ready'; address: URL } | { kind: 'failed' };

interface HelpServices {
  readonly settings: Pick<CurrentUserStore, 'ready'>;
  readonly account: Pick<AccountStateStore, 'userId' | 'accountRecord'>;
  readonly services: Pick<WebPageServices, 'isOwn'>;
  readonly client: Pick<SessionConfigStore, 'recordFacts'>;
  /** The topic of the question, if the previous page knows it. */
  readonly subject?: string;
}

/** Finds the address of the help page, which the service sends with the person's settings. */
export class HelpAddressFinder {
  private readonly scope = new Scope();
  private readonly targetHolder = new ValueHolder<HelpAddress>({ kind: 'preparing' });

  readonly target: ReadonlySignal<HelpAddress> = this.targetHolder;

  constructor(private readonly services: HelpServices) {}

  async start(): Promise<void> {
    // Ends the wait at release or after 20 seconds, whichever comes first.
    const patience = AbortSignal.any([this.scope.signal, AbortSignal.timeout(SETTINGS_WAIT_MS)]);
    // A timeout, a release and a failed load all become null here, so `start` does not reject
    // because of them.
    const settings = await this.services.settings.ready(patience).catch(() => null);
    const address = tryParseUri(settings?.helpUrl);
    // Release also ends the wait above, so this check must come before the write. Otherwise a
    // finder that is no longer used would still report `failed`.
    if (this.scope.released) return;
    this.targetHolder.value = address
      ? { kind: 'ready', address: this.introduce(address) }
      : { kind: 'failed' };
  }

  release(): void {
    this.scope.release();
  }

  /** Adds who asks and with which application to the address, but only for the service's own page. */
  private introduce(address: URL): URL {
    const { services, account, client, subject } = this.services;
    if (!services.isOwn(address)) return address;
    // Read once, without subscribing: the address does not change when the facts do.
    const facts = client.recordFacts.peek();
    // JSON.stringify leaves out undefined values, so a missing name or subject drops its key.
    // Version 1.2 with build 34 becomes `1.2 (34)`.
    const person = {
      [wire.userId]: account.userId,
      [wire.name]: account.accountRecord.peek()?.displayName,
      [wire.product]: clientTexts.product,
      [wire.platform]: facts[recordKeys.platform],
      [wire.version]: `${facts[recordKeys.version]} (${facts[recordKeys.build]})`,
      [wire.subject]: subject,
    };
    return withExtraQueryParameters(address, { [wire.person]: JSON.stringify(person) });
  }
}
