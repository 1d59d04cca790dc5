/*
 * Walks through the ways into the application: by a code, by a password and by a remembered
 * account, with refusals, lost or late replies and cramped screens along the way. Each journey has
 * its own sandbox, whose switches drop, delay or count requests, and compares the page with the
 * sandbox's accounts. Where the agreement has not been ticked, signing in first asks the person to
 * accept or decline. Repeated taps go through a short pause, without which the page would ignore
 * them.
 */
import { expect, test } from 'vitest';
import { sessionRequests as wire } from '#account/session/sign_in_wire.ts';
import { SettingKey } from '#data/settings_store.ts';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts } from '#screens/sign_in/texts.ts';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { type Person, startApplication } from './application.ts';

const CODE = '246810';
const WRONG_CODE = '97531864';
const known = { phone: '13800000001', password: 'lantern1' };

/**
 * Reading a value fails as soon as a locator matches two elements, so hidden fields with the same
 * placeholder have to be filtered out.
 */
const written = (person: Person, field: string) =>
  person.page.getByPlaceholder(field).filter({ visible: true }).inputValue();

/**
 * Needs the password form to be open already. It does not wait for the answer, so the caller
 * decides whether an error, a question or the end of the sign-in page should follow. An account
 * from the sandbox can be passed as it is.
 */
async function signsInWithPassword(person: Person, { phone, password } = known): Promise<void> {
  await person.writes(texts.accountHint, phone);
  await person.writes(texts.passwordHint, password);
  await tapsAgain(person, texts.signIn);
}

/** Waits before the tap, because a quick second tap is ignored. */
async function tapsAgain(person: Person, name: string): Promise<void> {
  await person.page.waitForTimeout(300);
  await person.taps(name);
}

/** Simulates the on-screen keyboard, which a headless browser lacks. */
const opensKeyboard = ({ page }: Person, height: number) =>
  page.evaluate((covered) => {
    // The browser's own height cannot be assigned, so a property of the same name is laid over it.
    // It must be configurable, because a journey may call this again with another height. With 260
    // of 640 pixels covered, the page reads 380.
    Object.defineProperty(visualViewport, 'height', { value: innerHeight - covered, configurable: true });
    // Redefining the property notifies nobody, so the event that a real keyboard would cause is
    // sent by hand.
    visualViewport!.dispatchEvent(new Event('resize'));
  }, height);

/** Waits until the sign-in page has gone. */
const isIn = ({ page }: Person) =>
  page.getByRole('button', { name: texts.signIn, exact: true }).first().waitFor({ state: 'detached' });

/**
 * Reads phone and code in this order, so that one comparison shows whether an attempt has changed
 * either.
 */
const codeForm = async (person: Person) => [
  await written(person, texts.phoneHint),
  await written(person, texts.codeHint),
];

test('an incomplete form says what is missing and sends no request', async () => {
  const application = await startApplication();
  const { switches } = application.sandbox;
  const newcomer = await application.person();
  // Seven digits are too few, so the tap on sendCode can only lead to the error.
  await newcomer.writes(texts.phoneHint, '139 0000');
  await newcomer.taps(texts.terms);
  await newcomer.page.frameLocator('iframe').getByRole('heading').first().waitFor();
  await newcomer.goesBack();
  await tapsAgain(newcomer, texts.sendCode);
  await newcomer.sees(texts.phoneError);
  await newcomer.writes(texts.phoneHint, '139 0000 0000');
  await newcomer.doesNotSee(texts.phoneError);
  await tapsAgain(newcomer, texts.signIn);
  // The phone number is complete by now, but no code has been requested for it, which has a
  // message of its own.
  await newcomer.sees(texts.noTicket);

  switches.drop(wire.sendCodePath);
  // Two digits are an incomplete code. Filling the field directly leaves the focus in it, and the
  // check for codeError below depends on that.
  await newcomer.page.getByPlaceholder(texts.codeHint).fill('97');
  await tapsAgain(newcomer, texts.sendCode);
  await newcomer.sees(texts.noNetwork);
  await newcomer.doesNotSee(texts.codeError); // the field still has the focus
  await newcomer.writes(texts.codeHint, WRONG_CODE);
  // Only the earlier request was dropped, so this one succeeds and starts the countdown.
  await tapsAgain(newcomer, texts.sendCode);
  await newcomer.sees(/秒后重发/);
  await tapsAgain(newcomer, texts.signIn);
  await newcomer.taps(texts.decline);
  await newcomer.doesNotSee(texts.decline);
  // Declining must stop the sign-in before the code is checked, so not one such request may have
  // been counted.
  expect(switches.count(wire.checkCodePath)).toBe(0);
  expect(await codeForm(newcomer)).toEqual(['139 0000 0000', WRONG_CODE]);
});

test('a wrong code, a lost reply and a used code have their own messages, and the form keeps its texts', async () => {
  const application = await startApplication();
  const { switches } = application.sandbox;
  const newcomer = await application.person();
  await newcomer.taps(texts.agreement);
  await newcomer.writes(texts.phoneHint, '13900000000');
  await newcomer.taps(texts.sendCode);
  await newcomer.sees(/秒后重发/);
  await newcomer.writes(texts.codeHint, WRONG_CODE);
  await tapsAgain(newcomer, texts.signIn);
  await newcomer.sees('验证码不对，再看一眼短信');
  expect(await codeForm(newcomer)).toEqual(['13900000000', WRONG_CODE]);

  await newcomer.writes(texts.codeHint, CODE);
  switches.drop(wire.codePath); // the code is used, but the reply is lost
  await tapsAgain(newcomer, texts.signIn);
  await newcomer.sees(texts.noNetwork);
  await tapsAgain(newcomer, texts.signIn);
  // The sandbox accepted this code in the attempt whose reply was lost. The repetition is
  // therefore refused as used up, not as wrong.
  await newcomer.sees('验证码已失效，请重新获取');
  expect(await codeForm(newcomer)).toEqual(['13900000000', CODE]);
});

test('a second code can be requested after a minute, even if the page was reloaded', async () => {
  const application = await startApplication();
  const newcomer = await application.person();
  const { clock } = newcomer.page;
  // Installed before the countdown starts, so that its minute can be skipped later instead of
  // waited for.
  await clock.install();
  // The reply takes a second, which leaves time to press Backspace while the request is under way.
  // The countdown then begins in the middle of the correction.
  application.sandbox.switches.delay(wire.sendCodePath, 1000);
  await newcomer.writes(texts.phoneHint, '13900000001');
  await newcomer.taps(texts.sendCode);
  const phone = newcomer.page.getByPlaceholder(texts.phoneHint);
  await phone.press('Backspace');
  await newcomer.sees(/秒后重发/);
  await newcomer.page.keyboard.press('0'); // the field keeps the focus while the person corrects it
  // Backspace removed the last digit of 13900000001, and the 0 took its place. Had the countdown
  // moved the focus, the key would have gone elsewhere.
  expect(await phone.inputValue()).toBe('13900000000');
  // The countdown can survive the reload only if its end has been stored before.
  await expect.poll(() => newcomer.stored()).toContain(SettingKey.codeResendTime.key);
  await newcomer.reopens();
  await newcomer.sees(/秒后重发/);
  // Runs the page's timers through 61 seconds, one more than the minute, without spending that
  // time.
  await clock.runFor(61_000);
  await newcomer.writes(texts.phoneHint, '13900000000');
  await newcomer.taps(texts.sendCode);
  await newcomer.sees(/秒后重发/);
  await newcomer.writes(texts.codeHint, CODE);
  await tapsAgain(newcomer, texts.signIn);
  await newcomer.taps(texts.accept);
  await isIn(newcomer);
  // The account must belong to the corrected number, not to the one that was typed first.
  expect(application.sandbox.world.accounts.find('13900000000')).toBeDefined();
});

test('a remembered account can sign in again with one tap', async () => {
  const application = await startApplication();
  const { sessions, world } = application.sandbox;
  const person = await application.person();
  await person.taps(texts.agreement);
  await person.taps(texts.passwordTitle);
  await signsInWithPassword(person, { ...known, password: 'lantern2' });
  await person.sees('账号或密码不对');
  expect(await written(person, texts.accountHint)).toBe(known.phone);
  await signsInWithPassword(person);
  await isIn(person);
  await expect.poll(() => person.stored()).toContain('林晚晴');
  // The name has just been found in the stored data, so the account is remembered by now. Only
  // then does the absence of the password mean something.
  expect(await person.stored()).not.toContain(known.password);

  await person.page.goto('about:blank'); // the session ends while the application is closed
  // This ends the session in the sandbox alone. The device learns of it when the application opens
  // again, and must then explain why the person has to sign in.
  sessions.closeAll(world.accounts.find(known.phone)!.person);
  await person.reopens();
  await person.sees('登录已失效，请重新登录');
  await person.taps(texts.passwordTitle);
  await person.taps(texts.remembered);
  await person.taps(/林晚晴/);
  // The tick on the agreement did not outlast the restart, so the question comes up here although
  // it was ticked at the beginning.
  await person.sees(texts.accept);
  expect(await person.page.getByLabel(kitTexts.showPassword).count(), 'the password stays hidden').toBe(0);
  await person.taps(texts.accept);
  await isIn(person);

  sessions.closeAll(world.accounts.find(known.phone)!.person);
  await person.reopens();
  await person.taps(texts.passwordTitle);
  // A partial number gives the clear button below something to remove.
  await person.writes(texts.accountHint, '138');
  await person.page.getByLabel(texts.remembered).waitFor(); // once the remembered accounts are loaded
  await person.page.keyboard.press('ArrowDown'); // opens the list, as its button does
  // The focus is taken away first, so that the count of focused fields reveals whether clearing
  // the text brings it back.
  await person.page.getByPlaceholder(texts.accountHint).blur();
  await person.taps(kitTexts.clear);
  expect(await person.page.locator('input:focus').count(), 'no keyboard covers the list').toBe(0);
  await person.taps(`删除 ${world.accounts.find(known.phone)!.person.id}`);
  await person.doesNotSee(/林晚晴/);
  // Removing the entry from the list is not enough: the number must leave the stored data too.
  await expect.poll(() => person.stored()).not.toContain(known.phone);
});

test('a late answer signs nobody in who has given up, and does not replace who has signed in since', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const person = await application.person();
  await person.taps(texts.agreement);
  await person.taps(texts.passwordTitle);
  // The answer takes 2 seconds, and Back is pressed before it arrives. The pause of 2.5 seconds
  // outlasts it, so a wrongly accepted answer would have replaced the sign-in page by then.
  switches.delay(wire.passwordPath, 2000);
  await signsInWithPassword(person);
  await person.goesBack();
  await person.page.waitForTimeout(2500);
  await person.sees(texts.hint);

  await person.taps(texts.passwordTitle);
  await signsInWithPassword(person);
  await person.goesBack();
  // Lifts the delay for the next attempt, so that its answer can overtake the one still
  // outstanding from the abandoned attempt.
  switches.delay(wire.passwordPath, 0);
  await person.taps(texts.passwordTitle);
  const later = world.accounts.find('13800000002')!;
  await signsInWithPassword(person, later);
  await isIn(person);
  // Gives the outstanding answer time to arrive before the name is checked. Without the pause the
  // check could pass too early.
  await person.page.waitForTimeout(2500);
  await person.taps(homeTexts.me);
  await person.sees(later.person.name);
});

test('signing in to an account that is being closed asks before it cancels the closing', async () => {
  const application = await startApplication();
  const account = application.sandbox.world.accounts.find('13800000005')!;
  const person = await application.person();
  await person.taps(texts.agreement);
  await person.taps(texts.passwordTitle);
  await signsInWithPassword(person, account);
  await person.taps(texts.cancel);
  await person.doesNotSee(texts.cancel);
  // Choosing cancel must change nothing: the account goes on closing, and the phone number stays
  // in the field for the next attempt.
  expect([account.closing, await written(person, texts.accountHint)]).toEqual([true, account.phone]);
  await tapsAgain(person, texts.signIn);
  await person.taps(texts.restore);
  await isIn(person);
  expect(account.closing).toBe(false);
});

test('on a small phone the form can be used above the open keyboard', async () => {
  const application = await startApplication();
  const person = await application.person();
  const { page } = person;
  await page.setViewportSize({ width: 360, height: 640 });
  // Returns the lower edge of a control, measured from the top of the window after scrolling it
  // into view. The exact name keeps longer names that contain it from matching.
  const bottomOf = (role: 'textbox' | 'button' | 'checkbox', name: string) =>
    page
      .getByRole(role, { name, exact: true })
      .filter({ visible: true })
      .evaluate((element) => {
        // With 'nearest' the page moves only as far as necessary, and not at all if the control is
        // already in full view.
        element.scrollIntoView({ block: 'nearest' });
        return element.getBoundingClientRect().bottom;
      });

  const scene = page.getByRole('banner');
  expect(await scene.boundingBox()).toMatchObject({ width: 360, height: 190 });
  await opensKeyboard(person, 260);
  // The banner gives up its 190 pixels while the keyboard is open, which leaves the room to the
  // form.
  expect(await scene.boundingBox()).toMatchObject({ height: 0 });
  // Each pass measures one form and then taps through to the other. The first starts with the code
  // form, and the second ends there again, which the sign-in after the loop needs.
  for (const [field, other] of [
    [texts.code, texts.passwordTitle],
    [texts.password, texts.codeTitle],
  ] as const) {
    const bottoms = [
      await bottomOf('textbox', field),
      await bottomOf('button', texts.signIn),
      await bottomOf('checkbox', texts.agreement),
    ];
    // The keyboard leaves 380 pixels, and the lowest of the three edges must lie within them.
    expect(Math.max(...bottoms)).toBeLessThanOrEqual(640 - 260);
    await bottomOf('button', other);
    await person.taps(other);
    await person.sees(texts.subtitle);
  }
  // A field that is touched while the page still slides in does not move the form.
  const sideways = await page.locator('.sign-in-two-modes').evaluate((form) => {
    // A form that cannot scroll sideways keeps 0 here. One that can would take over up to 50 and
    // stand shifted.
    form.scrollLeft = 50;
    return form.scrollLeft;
  });
  expect(sideways).toBe(0);
  await person.writes(texts.phoneHint, '13800000001');
  await tapsAgain(person, texts.sendCode);
  await person.writes(texts.codeHint, CODE);
  await tapsAgain(person, texts.signIn);
  await person.taps(texts.accept);
  await isIn(person);
});

test('a code can be read on a screen enlarged to 200 %, and an error above the keyboard of a turned phone', async () => {
  const person = await (await startApplication()).person();
  const { page } = person;
  await page.setViewportSize({ width: 214, height: 463 });
  await person.writes(texts.phoneHint, known.phone);
  await person.taps(texts.sendCode);
  await person.sees(/秒后重发/);
  await person.writes(texts.codeHint, CODE);
  for (const name of [texts.phone, texts.code]) {
    const field = page.getByRole('textbox', { name });
    expect(await field.evaluate((input) => input.scrollWidth - input.clientWidth), name).toBe(0);
  }

  await page.setViewportSize({ width: 844, height: 390 });
  await person.taps(texts.passwordTitle);
  await person.writes(texts.accountHint, known.phone);
  // A single character is too short for a password, so pressing Enter shows the error whose
  // position is measured.
  await person.writes(texts.passwordHint, '1');
  for (const first of [texts.password, texts.account]) {
    // Each pass begins with the keyboard closed and the subtitle in view, so the second cannot
    // profit from where the first left the page.
    await opensKeyboard(person, 0);
    await page.getByText(texts.subtitle).filter({ visible: true }).scrollIntoViewIfNeeded();
    await page.getByRole('textbox', { name: first }).focus();
    await opensKeyboard(person, 200);
    // Pressing a key focuses the password field first. In the second pass the focus thus moves
    // there from the account field while the keyboard is already open.
    await page.getByRole('textbox', { name: texts.password }).press('Enter');
    const { y, height } = (await page.getByText(texts.passwordError).boundingBox())!;
    // The keyboard covers 200 of 390 pixels, so the message has to end at 190 or higher.
    expect(y + height, `from ${first}`).toBeLessThanOrEqual(390 - 200);
  }
});
