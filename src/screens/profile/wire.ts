import { textTable } from '#core/text_table.ts';

/** Requests and fields for changing one's own name. */
export const nameWire = textTable({
  changePath: 'account/rename',
  /** The service has several kinds of names; this kind is the public one. */
  nameKind: 'kind',
  name: 'nickname',

  /** The cards that allow changes after the free ones. */
  cardPath: 'account/name_card',
  card: 'card',
  cardUse: 'use',
  renaming: 'rename',
});
