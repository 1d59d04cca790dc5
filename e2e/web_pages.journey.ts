/*
 * Opens web pages inside the application and checks how they work together with it: Back and
 * close, the keyboard, links to its own screens, purchases and failed loads. Web pages are reached
 * through frames, while their titles are read from the bar outside. Most journeys change or read
 * the sandbox's world directly, so that the page can be compared with the state behind it.
 */
import type { FrameLocator } from 'playwright-core';
import { expect, test } from 'vitest';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts as settings } from '#screens/settings/texts.ts';
import { texts as signIn } from '#screens/sign_in/texts.ts';
import { texts as wallet } from '#screens/wallet/texts.ts';
import { texts as web } from '#screens/web/texts.ts';
import { texts } from '#shared/texts.ts';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { type Person, startApplication } from './application.ts';

/** The topmost web page. */
const frameOf = ({ page }: Person): FrameLocator =>
  page.locator('iframe').filter({ visible: true }).last().contentFrame();

/** The page's title, in the bar above it. */
const title = ({ page }: Person, name: string) =>
  page.getByRole('heading', { name, exact: true }).filter({ visible: true }).waitFor();

test('Back returns through the agreements page by page', async () => {
  const application = await startApplication();
  const newcomer = await application.person();
  await newcomer.taps(signIn.terms);
  await title(newcomer, '用户协议');
  await newcomer.taps(frameOf(newcomer).getByRole('link', { name: '《隐私政策》' }));
  await title(newcomer, '隐私政策');
  await newcomer.goesBack();
  // Back has to go through the frame's own history before it leaves the web page.
  await title(newcomer, '用户协议');
  await newcomer.goesBack();
  await newcomer.sees(signIn.hint);
});

test('closing a web page also removes its own history', async () => {
  const application = await startApplication();
  const newcomer = await application.person();
  await newcomer.taps(signIn.terms);
  await newcomer.taps(frameOf(newcomer).getByRole('link', { name: '《隐私政策》' }));
  await title(newcomer, '隐私政策');
  await newcomer.taps(web.close);
  await newcomer.sees(signIn.hint);
  await newcomer.taps(signIn.privacy);
  await title(newcomer, '隐私政策');
  // Two pages were visited before the close. If their entries had remained, this Back could land
  // on one of them instead of the sign-in page.
  await newcomer.goesBack();
  await newcomer.sees(signIn.hint);
});

const opensHelp = async (person: Person) => {
  await person.opensSettings();
  await person.taps(settings.help);
};

test('the help page greets the person and opens other pages of the application', async () => {
  const application = await startApplication();
  const { world } = application.sandbox;
  const lin = world.accounts.find('13800000001')!.person;
  const person = await application.person({ account: '13800000001' });
  await opensHelp(person);
  const help = frameOf(person);
  await help.getByText('林晚晴，有什么可以帮您？').waitFor();
  // The field needs the focus before the keyboard opens, as on a phone, so that the page knows
  // what to keep in view.
  await help.getByRole('textbox').tap();
  // Simulates a keyboard 300 pixels high and returns its upper edge, which depends on the size of
  // the window.
  const keyboardTop = await person.page.evaluate(() => {
    const height = innerHeight - 300;
    Object.defineProperty(visualViewport, 'height', { value: height });
    visualViewport!.dispatchEvent(new Event('resize'));
    return height;
  });
  const submit = help.getByRole('button', { name: '提交' }); // stands below the field
  // The box of an element in a frame is measured from the main window, so it can be compared with
  // the keyboard's edge directly.
  const bottom = () => submit.boundingBox().then((box) => box!.y + box!.height);
  await expect.poll(bottom).toBeLessThan(keyboardTop);
  await help.getByRole('textbox').fill('灯不亮了');
  await person.taps(submit);
  await help.getByText('收到了').waitFor();
  // Comparing the whole list also proves that the text was sent once. The pattern accepts, for
  // example, "porchlight web 1.0.0 (7)".
  expect(world.feedback).toEqual([
    {
      userId: lin.id,
      text: '灯不亮了',
      application: expect.stringMatching(/^porchlight \S+ 1\.0\.0 \(\d+\)$/),
    },
  ]);
  await person.taps(help.getByText('充值没有到账'));
  await person.taps(help.getByRole('link', { name: '打开充值页面' }));
  await title(person, wallet.buyCoins);
});

test('a label bought on a web page is worn at once, and Back closes the page’s own dialog', async () => {
  const application = await startApplication();
  const { world, sessions } = application.sandbox;
  const lin = world.accounts.find('13800000001')!.person;
  // The balance is set before the person signs in, so that the shop can show 100 when it opens.
  lin.coins = 100;
  const [room, gift] = [world.rooms.all[0]!, world.rooms.gifts[5]!];
  world.rooms.show(room, room.host, gift, 2, { to: lin }); // she earns half of what both cost
  const person = await application.person({ account: '13800000001' });
  await opensHelp(person);
  await person.taps(frameOf(person).getByRole('link', { name: '廊灯商城' }));
  await title(person, '廊灯商城');
  const shop = frameOf(person);
  await shop.getByText('您有 100 金币').waitFor();
  await person.taps(shop.getByRole('button', { name: /听雨/ }));
  await shop.getByRole('button', { name: '用 88 金币买下' }).waitFor();
  await person.goesBack(); // closes only the dialog
  await shop.getByRole('dialog').waitFor({ state: 'hidden' });
  await person.taps(shop.getByRole('button', { name: /听雨/ }));
  await person.taps(shop.getByRole('button', { name: '用 88 金币买下' }));
  // 100 coins less the price of 88 leave 12, the amount that the wallet and the home screen must
  // show later.
  await shop.getByText('您有 12 金币').waitFor();
  expect(world.labels.wornBy(lin)?.text).toBe('听雨');
  // The shop knows whose coins it shows, yet no frame may carry one of the issued session tokens
  // in its address.
  const addresses = person.page.frames().map((frame) => frame.url());
  expect(addresses.filter((url) => [...sessions.issued].some((token) => url.includes(token)))).toEqual([]);
  await person.taps(web.close);
  await title(person, web.help);
  await person.goesBack();
  await person.goesBack();
  await person.taps(homeTexts.wallet);
  await title(person, wallet.wallet);
  // Two gifts were shown, and half of twice the price is the price itself, so that is the expected
  // number of points. The line breaks fix the order: each amount has to follow its own label.
  const balances = [wallet.coins, 12, wallet.topUp, wallet.points, gift.price].join('\n');
  await expect.poll(() => person.page.locator('.layer').last().innerText()).toContain(balances);
  await person.goesBack();
  // The anchors rule out other amounts that contain the digits, such as 112 or 120.
  await person.taps(new RegExp(`^${homeTexts.coins}\\s*12$`)); // the remaining coins
  await title(person, wallet.buyCoins);
  await person.taps(texts.coinsOffer);
  await person.taps(frameOf(person).getByRole('link', { name: '换一枚喜欢的标签' }));
  await frameOf(person).getByText('您有 12 金币').waitFor();
  // The amount changes in the sandbox alone, so 200 can appear only if the application asks again
  // after the page has closed.
  lin.coins = 200; // pages may change the coins without reporting it
  await person.goesBack();
  await person.page.locator('main').getByText('200', { exact: true }).waitFor();
});

test('an unreachable web page says so and can be loaded again', async () => {
  const application = await startApplication();
  const newcomer = await application.person();
  await newcomer.taps(signIn.terms);
  await title(newcomer, '用户协议');
  // The list of frames begins with the main one, so the agreement is the second.
  const [, terms] = newcomer.page.frames();
  // The link is added and clicked inside the frame, so the frame itself navigates away. Port 1 on
  // the own machine is not expected to answer, which makes the load fail without any outside
  // network.
  await terms!.evaluate(() => {
    const link = Object.assign(document.createElement('a'), {
      href: 'https://127.0.0.1:1/',
      textContent: '别处',
    });
    document.body.append(link);
    link.click();
  });
  await newcomer.sees(texts.pageUnreachable);
  await newcomer.taps(kitTexts.reload);
  // The address is still unreachable, so loading again must end in the same message and not in an
  // empty page.
  await newcomer.sees(texts.pageUnreachable);
  await newcomer.goesBack();
  // The failed load must not cost the person the way back to the agreement.
  await title(newcomer, '用户协议');
});
