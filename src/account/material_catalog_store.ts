import type { Events } from '#core/emitter.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { CatalogKind, type ConfigListBundle, readConfigListBundle } from '#data/config_list_bundle.ts';
import type { Gateway } from '#net/gateway.ts';
import type { Session } from './session/follow_session.ts';
import { SessionRecord } from './session/session_record.ts';
import { accountRequests as wire } from './wire.ts';

/**
 * The service's catalogue of gifts, badges, banners and effects. Reloaded at each sign-in; the last one stays
 * while signed out.
 */
export class MaterialCatalogStore {
  private readonly record: SessionRecord<ConfigListBundle>;

  readonly catalogue: ReadonlySignal<ConfigListBundle | null>;

  constructor(session: Session, gateway: Pick<Gateway, 'request'>, restored?: Events) {
    const kinds = CatalogKind.members.map(({ code }) => code).join(',');
    this.record = new SessionRecord(session, gateway, {
      path: wire.cataloguePath,
      params: { [wire.catalogueKinds]: kinds },
      read: readConfigListBundle,
      keep: true,
      restored,
    });
    this.catalogue = this.record.value;
  }

  /** Resolves with the catalogue once it is loaded, for actions that need it. */
  ready(signal?: AbortSignal): Promise<ConfigListBundle> {
    return this.record.ready(signal);
  }

  release(): void {
    this.record.release();
  }
}
