import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import SqliteDatabase from 'better-sqlite3';
import type { Page } from 'playwright-core';
import { CHAT_FILE } from '#data/chat/chat_file.ts';
import { SettingKey } from '#data/settings_store.ts';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts as signInTexts } from '#screens/sign_in/texts.ts';
import { recordFrames } from './frame_reports.ts';
import { type Phone, Workbench } from './workbench.ts';

const MESSAGES = 10_000;
/** Pixels per second: faster than anyone reads, slower than the hardest flick. */
const SPEED = 8000;
const FRAME_MS = 1000 / 60;

/**
 * Scrolls through many messages, from the newest to the oldest, on a slow processor. Returns the percentage of
 * frames that were late or showed a gap where a message was not drawn yet.
 */
export async function lateOrBlankFrames(): Promise<number> {
  const bench = await Workbench.open();
  const dataDir = bench.makeDataDir();
  // Marks the hints for newcomers as seen.
  writeFileSync(join(dataDir, 'settings.json'), JSON.stringify({ [SettingKey.shownTours.key]: -1 }));
  const address = await bench.serve(dataDir);
  try {
    const { world } = bench.sandbox;
    const account = world.accounts.all[0]!;
    const { person } = account;
    const peer = world.people.all[30]!;
    for (let count = 0; count < MESSAGES; count++) {
      const [from, to] = count % 3 ? [peer, person] : [person, peer];
      world.chats.send(from, to, '今天有新豆子，花香很明显。'.repeat(1 + (count % 4)));
    }
    const phone = await bench.takePhone(2);
    const { page } = phone;
    await page.goto(address);
    await signIn(page, account.phone, account.password);
    const messagesTab = page.locator('[role=tab]', { hasText: homeTexts.messages });
    const conversation = page.locator('.inbox-row.conversation', { hasText: peer.name });
    await messagesTab.tap();
    await conversation.waitFor();
    await waitUntilStored(join(dataDir, 'databases', CHAT_FILE), page, MESSAGES);
    await page.goto(address);
    await messagesTab.tap();
    await conversation.tap();
    await page.locator('.message-row').first().waitFor();
    return await measure(phone);
  } finally {
    await bench.close();
  }
}

async function measure({ page, session, slowDown }: Phone): Promise<number> {
  await slowDown();
  await page.evaluate(watchForGaps, FRAME_MS);
  const scroll = async () => {
    while (!(await page.evaluate(() => gaps.atOldest))) {
      await session.send('Input.synthesizeScrollGesture', {
        x: 214,
        y: 400,
        yDistance: SPEED * 5,
        speed: SPEED,
        gestureSourceType: 'mouse',
      });
    }
  };
  const all = await recordFrames(session, scroll, ({ scroll_state }) => scroll_state !== 'SCROLL_NONE');
  const undrawn = await page.evaluate(() => gaps.frames);
  const late = all.filter((frame) => frame.late).length;
  const blank = all.filter((frame) => frame.blank).length;
  console.log(`${all.length} frames through ${MESSAGES} messages: ${late} late, ${blank + undrawn} blank`);
  return (100 * (late + blank + undrawn)) / all.length;
}

/** The result of `watchForGaps`. */
declare const gaps: { readonly frames: number; readonly atOldest: boolean };

/**
 * Runs in the page. Counts the frames in which the list was scrolled beyond its drawn part. Handles each
 * scroll event before the list does, and so sees what was on the screen until then.
 */
function watchForGaps(frameMs: number): void {
  const EDGE = 20; // the list's padding at its ends
  const found = { frames: 0, atOldest: false };
  Object.assign(window, { gaps: found });
  const list = document.querySelector('.message-list') as HTMLElement;
  let last = performance.now();
  const look = () => {
    const frames = Math.max(1, Math.round((performance.now() - last) / frameMs));
    last = performance.now();
    const seen = list.getBoundingClientRect();
    const drawn = list.querySelector('.message-row')?.parentElement?.getBoundingClientRect();
    found.atOldest = list.scrollTop <= 1;
    if (found.atOldest) return;
    if (!drawn || drawn.top > seen.top + EDGE || drawn.bottom < seen.bottom - EDGE) found.frames += frames;
  };
  window.addEventListener('scroll', look, { capture: true });
}

/** Waits until the page has stored this many messages on the device. */
export async function waitUntilStored(file: string, page: Page, messages: number): Promise<void> {
  const stored = () => {
    if (!existsSync(file)) return 0;
    const database = new SqliteDatabase(file, { readonly: true });
    const isReady = database.prepare("select 1 from sqlite_master where name = 'messages'").get();
    const count = isReady ? (database.prepare('select count(*) from messages').pluck().get() as number) : 0;
    database.close();
    return count;
  };
  while (stored() < messages) await page.waitForTimeout(500);
}

function button(page: Page, name: string) {
  const role = (of: 'button' | 'tab') => page.getByRole(of, { name, exact: true });
  return role('button').or(role('tab')).filter({ visible: true }).last();
}

async function signIn(page: Page, phone: string, password: string): Promise<void> {
  await page.getByRole('checkbox').first().tap();
  await button(page, signInTexts.passwordTitle).tap();
  await page.getByPlaceholder(signInTexts.accountHint).fill(phone);
  await page.getByPlaceholder(signInTexts.passwordHint).fill(password);
  await button(page, signInTexts.signIn).tap();
  await button(page, signInTexts.signIn).waitFor({ state: 'detached' });
}
