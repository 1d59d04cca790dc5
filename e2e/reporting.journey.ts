/*
 * One journey sends the launch event through a lost answer, a refusal and two new starts, and
 * compares the records that the log service has kept.
 */
import { expect, test } from 'vitest';
import { LOG_PATH } from '#sandbox/log_service/log_service.ts';
import { texts } from '#screens/sign_in/texts.ts';
import { reportKeys } from '#telemetry/wire.ts';
import { startApplication } from './application.ts';

const launch = ['start']; // only a change of page is a page view

test('events are reported once, despite network failures and restarts', async () => {
  const application = await startApplication();
  const { logs, switches } = application.sandbox;
  const reported = () => logs.records.map((record) => record[reportKeys.name]);

  switches.drop(LOG_PATH); // the records arrive, the answer does not
  const newcomer = await application.person();
  await newcomer.sees(texts.signIn);
  // The second request is a repetition, since no answer came to the first. Still just one record
  // may exist.
  await expect.poll(() => switches.count(LOG_PATH), { timeout: 10_000 }).toBe(2);
  expect(reported()).toEqual(launch);

  switches.refuse(LOG_PATH, 503, 'not now');
  await newcomer.reopens();
  await expect.poll(() => switches.count(LOG_PATH), { timeout: 10_000 }).toBe(3);
  await newcomer.reopens();
  switches.reset();
  // One launch for the first start and one for each of the two new starts: the refused one was
  // kept and sent later.
  await expect.poll(reported, { timeout: 10_000 }).toEqual([...launch, ...launch, ...launch]);
});
