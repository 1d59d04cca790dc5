import { textTable } from '#core/text_table.ts';

/** What every call and reply of the gateway shares. Header names are not sensitive to case. */
export const wire = textTable({
  token: 'authToken',
  clientInfo: 'User-Agent',
  code: 'code',
  message: 'message',
  data: 'data',
  ok: 'OK',
});
