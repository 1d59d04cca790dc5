import { textTable } from '#core/text_table.ts';

export const feedRequests = textTable({
  /** Hides the rooms of a host from the person. */
  hidePath: 'rooms/hosts/hide',
  userId: 'userId',
  reason: 'reason',
});
