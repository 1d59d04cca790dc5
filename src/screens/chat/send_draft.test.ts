/*
 * Checks what is left in the draft after sendDraft, using a sendText that notes the text, writes
 * into the draft meanwhile and then may fail.
 */
import { expect, test } from 'vitest';
import { NothingSentError } from '#account/chat/conversation_holder.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { sendDraft } from './send_draft.ts';

const notStored = new NothingSentError('没有网络');
const refused = new Error('对方拒收了你的消息');

// Each row gives the failure, the text begun meanwhile and what the field holds in the end.
test.each([
  ['a sent text leaves the field', undefined, '', ''],
  ['what was not stored comes back', notStored, '', ' 晚上见 '],
  ['also when the next text has been begun', notStored, '七点', ' 晚上见 \n七点'],
  ['a refused one stands in the conversation', refused, '', ''],
])('%s', async (_, failure, writtenMeanwhile, left) => {
  const sent: string[] = [];
  const draft = new ValueHolder(' 晚上见 ');
  const sending = sendDraft(draft, {
    async sendText(text) {
      sent.push(text);
      draft.value = writtenMeanwhile;
      if (failure) throw failure;
    },
  });
  if (failure) await expect(sending).rejects.toBe(failure);
  else await sending;
  expect([sent, draft.value]).toEqual([[' 晚上见 '], left]);
});

test('spaces alone are no message and stay', async () => {
  const draft = new ValueHolder('  ');
  // This sendText rejects, so the test fails if it is called at all.
  await sendDraft(draft, { sendText: () => Promise.reject(new Error('sent')) });
  expect(draft.value).toBe('  ');
});
