/*
 * Checks what remains in the input field after sending succeeds, fails or is still under way. Fake
 * `sendText` functions decide when and how an attempt ends, and tests write to `draft.text` in
 * between, as a person typing would.
 */
import { expect, test } from 'vitest';
import { NothingSentError } from '#account/chat/conversation_holder.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { Draft } from './draft.ts';

/**
 * Only this kind of error brings a text back; `refused` stands for all others.
 */
const notStored = new NothingSentError('没有网络');
const refused = new Error('对方拒收了你的消息');

const write = (text: string) => new Draft(new ValueHolder(text));

test.each([
  ['a sent text leaves the field', undefined, '', ''],
  ['a text that was not stored comes back', notStored, '', ' 晚上见 '],
  ['it comes back in front of the next text', notStored, '七点', ' 晚上见 \n七点'],
  ['a refused text stays in the conversation', refused, '', ''],
])('%s', async (_, failure, writtenMeanwhile, left) => {
  const sent: string[] = [];
  const draft = write(' 晚上见 ');
  const sending = draft.send({
    async sendText(text) {
      sent.push(text);
      // Runs after `send` has cleared the field, so this text is the next one.
      draft.text.value = writtenMeanwhile;
      if (failure) throw failure;
    },
  });
  // The caller gets the same error object, also when the text came back.
  if (failure) await expect(sending).rejects.toBe(failure);
  else await sending;
  expect([sent, draft.text.value]).toEqual([[' 晚上见 '], left]);
});

test('a text of only spaces is not sent and stays in the field', async () => {
  const draft = write('  ');
  // Would make `send` reject if it were called at all.
  await draft.send({ sendText: () => Promise.reject(new Error('sent')) });
  expect(draft.text.value).toBe('  ');
});

test('several texts that come back keep their order, until the person edits them', async () => {
  const draft = write('');
  const failures: (() => void)[] = [];
  const sendText = () => new Promise<void>((_, reject) => failures.push(() => reject(notStored)));
  const sending = ['一', '二', '三'].map((text) => {
    draft.text.value = text;
    return draft.send({ sendText }).catch(() => {});
  });
  draft.text.value = '四';
  // The second text fails first and gives "二\n四"; the first one then goes in front of it.
  for (const at of [1, 0]) {
    failures[at]!();
    await sending[at];
  }
  expect(draft.text.value).toBe('一\n二\n四');
  draft.text.value = '改了';
  failures[2]!();
  await sending[2];
  // After the edit, the first two count as ordinary text, so the third is put before everything.
  expect(draft.text.value).toBe('三\n改了');
});
