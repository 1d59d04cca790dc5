import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Locator, type Page } from 'playwright-core';
import { afterAll, afterEach, expect, inject } from 'vitest';
import { delay } from '#core/delay.ts';
import { SettingKey } from '#data/settings_store.ts';
import { SqliteDatabases } from '#host/databases.ts';
import { type Host, startHost } from '#host/host.ts';
import { findInvalidEvents, findLeaks } from '#sandbox/log_service/find_leaks.ts';
import type { LogRecord } from '#sandbox/log_service/log_service.ts';
import { type Sandbox, startSandbox } from '#sandbox/sandbox.ts';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts as settingsTexts } from '#screens/settings/texts.ts';
import { texts as signInTexts } from '#screens/sign_in/texts.ts';
import { LogQueue } from '#telemetry/log_queue.ts';
import { keepSession } from '#testing/keep_session.ts';

/** Failed journeys leave a picture of each page here. */
const PICTURES = 'dist/failed_journeys';
const PHONE = { width: 428, height: 926 };
/** On a busy machine. */
const LONGEST_STEP_MS = 60_000;
/** After so long a report is on the device, where it waits to be sent. */
const STORING_MS = 150;
/** Nobody taps faster on purpose: the application takes two such taps for one. */
const BETWEEN_TAPS_MS = 300;

let browser: Promise<Browser> | undefined;
const open: Application[] = [];

afterEach(async ({ task }) => {
  const failed = task.result?.state === 'fail';
  const problems: string[] = [];
  for (const application of open.splice(0)) {
    if (failed) await application.takePictures(task.name);
    problems.push(...(await application.end()));
  }
  expect(problems, 'problems that the pages told of').toEqual([]);
});

afterAll(async () => (await browser)?.close());

/** The outside services and any number of people with the application. It ends with its test. */
export async function startApplication(): Promise<Application> {
  const application = new Application(await startSandbox());
  open.push(application);
  return application;
}

export class Application {
  private readonly people: Person[] = [];

  constructor(readonly sandbox: Sandbox) {}

  /**
   * Someone with a phone of their own, who opens the application for the first time. The hints for newcomers
   * lie over the pages that they are about, so they count as seen unless a journey is about them. `account`
   * is the phone number of whoever has signed in before.
   */
  async person({
    account,
    seesHints = false,
  }: {
    account?: string;
    seesHints?: boolean;
  } = {}): Promise<Person> {
    const dataDir = await mkdtemp(join(tmpdir(), 'porchlight-'));
    const seen = { [SettingKey.shownTours.key]: -1 };
    if (!seesHints) await writeFile(join(dataDir, 'settings.json'), JSON.stringify(seen));
    if (account) await keepSession(this.sandbox, dataDir, this.sandbox.world.accounts.find(account)!.person);
    const host = await startHost({
      config: this.sandbox.deployment,
      dataDir,
      page: join(inject('build'), 'page'),
    });
    browser ??= chromium.connect(inject('browser'));
    const context = await (await browser).newContext({
      viewport: PHONE,
      hasTouch: true,
      isMobile: true,
      locale: 'zh-CN',
      reducedMotion: 'reduce', // movement costs the processor most of its time and has tests of its own
    });
    context.setDefaultTimeout(LONGEST_STEP_MS);
    const person = new Person(await context.newPage(), host, dataDir);
    this.people.push(person);
    await person.page.goto(host.address);
    return person;
  }

  async takePictures(name: string): Promise<void> {
    for (const [at, { page }] of this.people.entries()) {
      await page.screenshot({ path: `${PICTURES}/${name.replaceAll('/', ' ')} ${at + 1}.png` });
    }
  }

  /**
   * Gives the errors on the pages' consoles, breaches of the content policy among them, and what should not
   * stand in the application's reports: private texts, events that were filled in wrongly.
   */
  async end(): Promise<string[]> {
    await delay(STORING_MS);
    const problems = this.people.flatMap((person) => person.problems);
    const unsent = await Promise.all(this.people.map((person) => person.end()));
    this.sandbox.logs.keep(unsent.flat());
    const typed = this.people.flatMap((person) => person.typed);
    problems.push(...findLeaks(this.sandbox, typed), ...findInvalidEvents(this.sandbox));
    await this.sandbox.release();
    return problems;
  }
}

/** In the page: what a tap does begins after the next frame. */
const afterAnswer = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

/** Its name also tells how much is unread. */
export const messagesTab = new RegExp(`^${homeTexts.messages}(，|$)`);

/** What a person does and sees. A step waits until it is possible. */
export class Person {
  readonly problems: string[] = [];
  readonly typed: string[] = [];
  private tapped = 0;

  constructor(
    readonly page: Page,
    private host: Host,
    /** Where the application keeps everything. */
    readonly dataDir: string,
  ) {
    page.on('console', (message) => {
      if (message.type() === 'error') this.problems.push(message.text());
    });
    page.on('pageerror', (error) => this.problems.push(error.stack ?? error.message));
  }

  async sees(text: string | RegExp): Promise<void> {
    await this.page.getByText(text).filter({ visible: true }).first().waitFor();
  }

  /** Also waits for what is still leaving. */
  async doesNotSee(text: string | RegExp): Promise<void> {
    await expect.poll(() => this.page.getByText(text).filter({ visible: true }).count()).toBe(0);
  }

  /**
   * Taps a button, link, tab or the like by its accessible name, or whatever else is given, once nothing
   * comes or goes any more.
   */
  async taps(what: string | RegExp | Locator): Promise<void> {
    const target = typeof what === 'string' || what instanceof RegExp ? this.control(what) : what;
    await target.waitFor();
    await this.page.waitForFunction(() => {
      const parts = [...document.querySelectorAll('.layer-surface')];
      return parts.every((part) => part.getAnimations().every(({ playState }) => playState !== 'running'));
    });
    await delay(this.tapped + BETWEEN_TAPS_MS - performance.now());
    await target.tap();
    await this.page.evaluate(afterAnswer).catch(() => {}); // it may lead away from the document
    this.tapped = performance.now();
  }

  /** The uppermost one of this name. */
  private control(name: string | RegExp): Locator {
    const roles = ['button', 'link', 'tab', 'checkbox', 'switch', 'radio', 'menuitem', 'option'] as const;
    const [first, ...others] = roles.map((role) => this.page.getByRole(role, { name, exact: true }));
    const all = others.reduce((any, one) => any.or(one), first!);
    return all.filter({ visible: true }).last();
  }

  /** Signs in with a password, from the first page of whoever is not signed in. */
  async signsIn(phone = '13800000001', password = 'lantern1'): Promise<void> {
    await this.taps(signInTexts.agreement);
    await this.taps(signInTexts.passwordTitle);
    await this.writes(signInTexts.accountHint, phone);
    await this.writes(signInTexts.passwordHint, password);
    await this.taps(signInTexts.signIn);
    const button = this.page.getByRole('button', { name: signInTexts.signIn, exact: true });
    await button.first().waitFor({ state: 'detached' });
  }

  async opensSettings(): Promise<void> {
    await this.taps(homeTexts.me);
    await this.taps(homeTexts.settings);
    await this.sees(settingsTexts.signOut);
  }

  /** Opens the conversation with somebody from the list of them. */
  async opensChat(name: string): Promise<void> {
    await this.taps(messagesTab);
    await this.taps(this.page.locator('.inbox-row.conversation', { hasText: name }));
  }

  /** Writes into the field of this label or placeholder. */
  async writes(field: string, text: string): Promise<void> {
    const { page } = this;
    this.typed.push(text);
    const target = page.getByLabel(field).and(page.locator('input, textarea'));
    await target.or(page.getByPlaceholder(field)).filter({ visible: true }).last().fill(text);
  }

  /** The phone's own way back. */
  async goesBack(): Promise<void> {
    await this.page.evaluate(async () => {
      const count = () => document.querySelectorAll('.layer').length;
      const before = count();
      const tooLate = performance.now() + 1000; // a web page inside goes back by itself
      history.back();
      while (count() >= before && performance.now() < tooLate) await new Promise(requestAnimationFrame);
    });
  }

  /** Closes the application and opens it again; what it has stored is still there. */
  async reopens(): Promise<void> {
    await this.page.goto(this.host.address, { waitUntil: 'commit' }); // some notices do not stay for long
  }

  /** The program beside the page ends and comes back, perhaps with another deployment. */
  async restartsHost(config: unknown): Promise<void> {
    const { dataDir, host } = this;
    const port = Number(new URL(host.address).port);
    await host.release();
    const reached = this.page.waitForEvent('websocket');
    this.host = await startHost({ config, dataDir, page: join(inject('build'), 'page'), port });
    await reached;
    this.problems.length = 0; // it looked for the host in vain
  }

  /** Everything that the application has written on the device, as it stands in the files. */
  async stored(): Promise<string> {
    const entries = await readdir(this.dataDir, { recursive: true, withFileTypes: true });
    const files = entries
      .filter((entry) => entry.isFile())
      .map(({ parentPath, name }) => join(parentPath, name));
    return (await Promise.all(files.map((file) => readFile(file, 'utf8')))).join();
  }

  /** Gives the reports that the application would have sent next. */
  async end(): Promise<LogRecord[]> {
    await this.page.context().close();
    await this.host.release();
    const databases = new SqliteDatabases(join(this.dataDir, 'databases'));
    const waiting = await new LogQueue(databases).next(10_000);
    await databases.release();
    await rm(this.dataDir, { recursive: true });
    const records: object[] = waiting?.records.map((json) => JSON.parse(json)) ?? [];
    return records.map((record) =>
      Object.fromEntries(Object.entries(record).map(([key, value]) => [key, String(value)])),
    );
  }
}
