import { textTable } from '#core/text_table.ts';

export const feedRequests = textTable({
  /** The person does not want to see somebody's rooms. */
  hidePath: 'rooms/hosts/hide',
  userId: 'userId',
  reason: 'reason',
});
