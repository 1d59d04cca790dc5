/*
 * Checks that choices made in the settings take effect where they must: on the page, in the
 * sandbox's accounts and sessions, and in the data stored on the device. Each journey starts an
 * application of its own, so none sees the changes of another. Stored data may lag behind the
 * page, which is why most checks of it are polled, and why a restart comes only after the data has
 * arrived.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { sessionRequests } from '#account/session/sign_in_wire.ts';
import { FolderFiles } from '#host/files.ts';
import { StoredTransfers } from '#media/transfers/stored_transfers.ts';
import { TransferTask } from '#media/transfers/transfer_task.ts';
import { texts } from '#screens/settings/texts.ts';
import { texts as signIn } from '#screens/sign_in/texts.ts';
import { texts as common } from '#ui_kit/texts.ts';
import { startApplication } from './application.ts';

/** A message from one of the account's chats. */
const A_MESSAGE = '今天有新豆子';
/** The description of a clip that waits for its upload. */
const A_CLIP = '凌晨两点';

test('settings are kept after a restart', async () => {
  const application = await startApplication();
  const person = await application.person({ account: '13800000001' });
  const autoplay = person.page.getByRole('switch', { name: texts.autoplayOnWifi });
  await person.opensSettings();
  await person.taps(texts.playback);
  await person.taps(texts.autoplayOnWifi);
  await expect.poll(() => autoplay.getAttribute('aria-checked')).toBe('false');
  // Reopening before the record is written would lose the change, and the check after the restart
  // would depend on timing.
  await expect.poll(() => person.stored()).toContain('settings_record');

  await person.reopens();
  await person.opensSettings();
  await person.taps(texts.playback);
  await expect.poll(() => autoplay.getAttribute('aria-checked')).toBe('false');
});

test('checking for updates shows a new version, which stays marked', async () => {
  const application = await startApplication();
  const person = await application.person({ account: '13800000001' });
  await person.opensSettings();
  // The release has to be in the sandbox before the check asks for it. As it is not forced, it can
  // be put off, and its version must still be visible afterwards.
  application.sandbox.world.release = { version: '1.1.0', notes: '更快，也更稳', forced: false };
  await person.taps(texts.checkUpdate);
  await person.sees('更快，也更稳');
  await person.taps(texts.later);
  await person.sees('v1.1.0');
});

test('signing out asks first, and removes the session from the device', async () => {
  const application = await startApplication();
  const { sessions } = application.sandbox;
  const person = await application.person({ account: '13800000001' });
  await person.opensSettings();
  await person.taps(texts.signOut);
  await person.taps(common.cancel);
  await person.doesNotSee(texts.signOutQuestion);
  await person.taps(texts.signOut);
  await person.sees(texts.signOutQuestion);
  await person.taps(texts.signOut);
  await person.sees(signIn.hint);
  const [token] = sessions.issued;
  // The session must have ended on both sides: the sandbox finds no person for the token, and the
  // device no longer holds it. Comparing them as one array shows both values when either is wrong.
  expect([sessions.personOf(token!), (await person.stored()).includes(token!)]).toEqual([undefined, false]);
  await person.reopens();
  await person.sees(signIn.hint);
});

test('closing an account requires two consents and deletes its data, on a small phone too', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const account = world.accounts.find('13800000001')!;
  const person = await application.person();
  await person.page.setViewportSize({ width: 360, height: 640 });
  const files = { videoName: 'video', coverName: 'cover' };
  const clip = new TransferTask('1', '7', account.person.id, files, 5, A_CLIP);
  // The clip carries the id of the account's person and lies in the device's folder before the
  // sign-in, so it is there as a waiting upload without anything being recorded.
  await new StoredTransfers(new FolderFiles(join(person.dataDir, 'files'))).write(clip);
  await person.signsIn();
  const ownTexts = [account.phone, A_MESSAGE, A_CLIP];
  // All three texts must be on the device first, or their absence at the end would prove nothing.
  for (const kept of ownTexts) await expect.poll(() => person.stored()).toContain(kept);
  await person.opensSettings();
  await person.taps(texts.closeAccount);
  await person.taps(texts.consentStart + texts.accountTerms);
  await person.taps(texts.confirm);
  await person.sees(account.person.name);
  await person.goesBack();
  await person.sees(texts.signOut); // Back skips the notice
  await person.taps(texts.closeAccount);
  await person.taps(texts.consentStart + texts.accountTerms);
  await person.taps(texts.confirm);

  // The refusal covers a single request, so the second tap on confirm gets through without any
  // change to the switches.
  switches.refuse(sessionRequests.closePath, 20200, '还有未完成的订单', 1);
  await person.taps(texts.consentFull);
  await person.taps(texts.confirm);
  await person.sees('还有未完成的订单');
  // A refused request must leave the account as it was, and the form open for another attempt.
  expect(account.closing).toBe(false);
  await person.page.waitForTimeout(300); // a quick second tap would be ignored
  await person.taps(texts.confirm);
  await person.sees(texts.closed);
  await person.sees(signIn.hint);
  expect(account.closing).toBe(true);
  for (const gone of ownTexts) await expect.poll(() => person.stored()).not.toContain(gone);
});
