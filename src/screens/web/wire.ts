import { textTable } from '#core/text_table.ts';

/** What the help page finds in its address: JSON that tells who asks, and about what. */
export const helpWire = textTable({
  person: 'person',
  userId: 'userId',
  name: 'name',
  subject: 'subject',
});
