import { textTable } from '#core/text_table.ts';

/** Changing the own name. */
export const nameWire = textTable({
  changePath: 'account/rename',
  /** The service knows several kinds of names; this is the one that others see. */
  nameKind: 'kind',
  name: 'nickname',

  /** What allows further changes once the free ones are used up. */
  cardPath: 'account/name_card',
  card: 'card',
});
