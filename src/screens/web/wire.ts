import { textTable } from '#core/text_table.ts';

/** JSON in the help page's address: who asks, with which application, and about what. */
export const helpWire = textTable({
  person: 'person',
  userId: 'userId',
  name: 'name',
  product: 'product',
  platform: 'platform',
  version: 'version',
  subject: 'subject',
});
