/*
 * Holds two tables of keys, one for a gift in the catalogue and one for an item that a person
 * owns. Some names, such as `id` and `kind`, stand in both, yet neither table draws on the other.
 */
import { textTable } from '#core/text_table.ts';

/** A gift in the catalogue. */
export const giftWire = textTable({
  id: 'id',
  name: 'name',
  pictureUrl: 'pictureUrl',
  iconUrl: 'iconUrl',
  imageUrl: 'imageUrl',
  kind: 'kind',
  tab: 'tab',
  price: 'price',
  priceKind: 'priceKind',
  description: 'description',
  tagText: 'tagText',
  tagLevel: 'tagLevel',
  marked: 'marked',
  effectUrl: 'effectUrl',
  effectKind: 'effectKind',
});

export const ownedItemWire = textTable({
  id: 'id',
  name: 'name',
  imageUrl: 'imageUrl',
  kind: 'kind',
  count: 'count',
  featured: 'featured',
  note: 'note',
  /** An ISO 8601 date with time. */
  expiresAt: 'expiresAt',
});
