import { textTable } from '#core/text_table.ts';

/** Names that all gateway calls and replies share. Header names are not case-sensitive. */
export const wire = textTable({
  token: 'authToken',
  clientInfo: 'User-Agent',
  code: 'code',
  message: 'message',
  data: 'data',
  ok: 'OK',
});
