import type { Events } from '#core/emitter.ts';
import { unlessAborted } from '#core/unless_aborted.ts';
import { CatalogKind, type ConfigListBundle, readConfigListBundle } from '#data/config_list_bundle.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import type { Gateway } from '#net/gateway.ts';
import type { Session } from './session/follow_session.ts';
import { SessionRecord } from './session/session_record.ts';
import { accountRequests as wire } from './wire.ts';

/** Prices older than this are loaded again before somebody sees or pays them. */
const FRESH_MS = 5 * 60_000;
/** How long a gift waits for its present price. On a slow line it is given for the known one. */
const PATIENCE_MS = 1000;

/**
 * The service's catalogue of gifts, badges, banners and effects. Reloaded at each sign-in; the last one stays
 * while signed out.
 */
export class MaterialCatalogStore extends SessionRecord<ConfigListBundle> {
  readonly catalogue = this.value;

  constructor(session: Session, gateway: Gateway, restored?: Events) {
    super(session, gateway, {
      path: wire.cataloguePath,
      params: { [wire.catalogueKinds]: CatalogKind.members.map(({ code }) => code).join(',') },
      read: readConfigListBundle,
      keep: true,
      restored,
      freshMs: FRESH_MS,
    });
  }

  /** The present price of a gift. Asks the service if the known prices are outdated, or differ from the one seen. */
  async presentPriceOf({ id, price: seen }: ContentItem): Promise<number> {
    const known = () => this.value.peek()?.gifts.find((gift) => gift.id === id)?.price ?? seen;
    if (known() !== seen) this.markStale();
    try {
      await unlessAborted(this.refreshIfStale(), AbortSignal.timeout(PATIENCE_MS));
    } catch {
      return seen;
    }
    return known();
  }
}
