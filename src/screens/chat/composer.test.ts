/*
 * Runs `Composer` against a tiny conversation and checks what is left in the field. The type of
 * the error decides: `NothingSentError` brings the text back, another error does not, and both
 * reach the caller.
 */
import { expect, test } from 'vitest';
import { NothingSentError } from '#account/chat/conversation_holder.ts';
import { Composer } from './composer.ts';

const notStored = new NothingSentError('没有网络');
const refused = new Error('对方拒收了你的消息');

test.each([
  ['a sent text leaves the field', undefined, '', ''],
  ['what was not stored comes back', notStored, '', ' 晚上见 '],
  ['also when the next text has been begun', notStored, '七点', ' 晚上见 \n七点'],
  ['a refused one stands in the conversation', refused, '', ''],
])('%s', async (_, failure, writtenMeanwhile, left) => {
  const sent: string[] = [];
  const composer = new Composer({
    async sendText(text) {
      sent.push(text);
      // Acts as the person who types while the text is on its way. With '七点' written meanwhile,
      // the failed text returns in front of it, on its own line and with its spaces.
      composer.text.value = writtenMeanwhile;
      if (failure) throw failure;
    },
  });
  composer.text.value = ' 晚上见 ';
  if (failure) await expect(composer.send()).rejects.toBe(failure);
  else await composer.send();
  expect([sent, composer.text.value]).toEqual([[' 晚上见 '], left]);
});

test('spaces alone are no message and stay', async () => {
  const composer = new Composer({ sendText: () => Promise.reject(new Error('sent')) });
  composer.text.value = '  ';
  await composer.send();
  expect(composer.text.value).toBe('  ');
});
