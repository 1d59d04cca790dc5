import type { Events } from '#core/emitter.ts';
import { CatalogKind, type ConfigListBundle, readConfigListBundle } from '#data/config_list_bundle.ts';
import type { Gateway } from '#net/gateway.ts';
import type { Session } from './session/follow_session.ts';
import { SessionRecord } from './session/session_record.ts';
import { accountRequests as wire } from './wire.ts';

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
    });
  }
}
