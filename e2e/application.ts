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
import type { Sandbox } from '#sandbox/sandbox.ts';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts as settingsTexts } from '#screens/settings/texts.ts';
import { texts as signInTexts } from '#screens/sign_in/texts.ts';
import { LogQueue } from '#telemetry/log_queue.ts';
import { findCoveredControls } from '#testing/covered_controls.ts';
import { keepSession } from '#testing/keep_session.ts';
import { watchMedia } from '#testing/running_media.ts';
import { DOUBLE_TAP_MS } from '#ui_kit/feedback/run_action.ts';
import { SEEN_MS } from '#ui_kit/layers/ignore_stray_taps.ts';

/** The folder for screenshots of failed journeys. */
const SCREENSHOT_FOLDER = 'dist/failed_journeys';
const PHONE = { width: 428, height: 926 };
/** How long an impatient person still taps after something else has appeared. */
const STOPPED_AFTER_MS = 600;
/** Long enough for a busy machine. */
const STEP_TIMEOUT_MS = 60_000;
/** How long the application needs to store a report on the device. */
const STORING_MS = 150;
/** How long microphones and players may take to stop, on a busy machine. */
const STOPPING_MS = 5000;

let browser: Promise<Browser> | undefined;
const open: Application[] = [];

afterEach(async ({ task }) => {
  const failed = task.result?.state === 'fail';
  const problems: string[] = [];
  for (const application of open.splice(0)) {
    if (failed) await application.takePictures(task.name);
    else problems.push(...(await application.findRunning()));
    problems.push(...(await application.end()));
  }
  expect(problems, 'problems found in the pages and reports').toEqual([]);
});

afterAll(async () => (await browser)?.close());

/** Starts the outside services for a test. Add people with `person()`. Everything ends with the test. */
export async function startApplication(): Promise<Application> {
  const application = new Application(await startSandbox());
  open.push(application);
  return application;
}

export class Application {
  private readonly people: Person[] = [];

  constructor(readonly sandbox: Sandbox) {}

  /**
   * Adds a person who opens the application on a phone of their own. Pass `account`, a phone number, for a person who
   * is already signed in. The hints for new users count as seen unless `seesHints` is set, because they cover pages.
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
      reducedMotion: 'reduce', // animations are slow to run here and have their own tests
    });
    context.setDefaultTimeout(STEP_TIMEOUT_MS);
    await context.addInitScript(watchMedia);
    const person = new Person(await context.newPage(), host, dataDir);
    this.people.push(person);
    await person.page.goto(host.address);
    return person;
  }

  async takePictures(name: string): Promise<void> {
    for (const [at, { page }] of this.people.entries()) {
      await page.screenshot({ path: `${SCREENSHOT_FOLDER}/${name.replaceAll('/', ' ')} ${at + 1}.png` });
    }
  }

  /** Lets everybody go back to their first page, and returns what still records or plays there. */
  async findRunning(): Promise<string[]> {
    return (await Promise.all(this.people.map((person) => person.findRunning()))).flat();
  }

  /**
   * Ends the application and returns all problems: errors in the pages' consoles, including breaches of the content
   * policy, controls that could not be reached, wrong calls to the service, and private texts or invalid events in the
   * application's reports.
   */
  async end(): Promise<string[]> {
    await delay(STORING_MS);
    const problems = this.people.flatMap((person) => [...person.problems, ...person.covered]);
    const unsent = await Promise.all(this.people.map((person) => person.end()));
    this.sandbox.logs.keep(unsent.flat());
    const typed = this.people.flatMap((person) => person.typed);
    problems.push(...this.sandbox.wrongCalls);
    problems.push(...findLeaks(this.sandbox, typed), ...findInvalidEvents(this.sandbox));
    await this.sandbox.release();
    return problems;
  }
}

/** Runs in the page: waits until the action of a tap has started, which is after the next frame. */
const afterAnswer = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

/** Runs in the page: returns what records or plays, unless it stops in time. */
const findRunning = async (timeout: number) => {
  const end = performance.now() + timeout;
  while (window.runningMedia.find().length > 0 && performance.now() < end) {
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  return window.runningMedia.find();
};

/**
 * Runs in the page: looks at a place all the time. Tells since when another control or layer is there than at first, or a
 * message on the screen, in milliseconds since the epoch. A view that waits for an answer still shows the first one.
 */
const watchPlace = ({ x, y }: Place) => {
  const at = () => document.elementFromPoint(x, y)?.closest('button, a, .loading-overlay, .layer');
  const message = () => document.querySelector('.toast.shown')?.textContent;
  const before = { thing: at(), message: message() };
  const isNew = (thing = at()) =>
    (thing !== before.thing && !thing?.matches('.loading-overlay')) ||
    (message() ?? before.message) !== before.message;
  let changedAt = Number.POSITIVE_INFINITY;
  const look = () => {
    if (changedAt === Number.POSITIVE_INFINITY && isNew()) changedAt = Date.now();
    return { now: Date.now(), changedAt };
  };
  const timer = setInterval(look, 16);
  return { look, end: () => clearInterval(timer) };
};

/** The tab's accessible name also contains the unread count. */
export const messagesTab = new RegExp(`^${homeTexts.messages}(，|$)`);

export interface Place {
  readonly x: number;
  readonly y: number;
}

/** A person who uses the application. Every step waits until it is possible. */
export class Person {
  /** The controls that a finger could not reach before a tap. */
  readonly covered = new Set<string>();
  readonly typed: string[] = [];
  private tapped = 0;

  constructor(
    readonly page: Page,
    private host: Host,
    /** The folder with the application's stored data. */
    readonly dataDir: string,
    readonly problems: string[] = [],
  ) {
    page.on('console', (message) => {
      if (message.type() === 'error') this.problems.push(message.text());
    });
    page.on('pageerror', (error) => this.problems.push(error.stack ?? error.message));
  }

  /** Opens the application in a second window on the same device. */
  async opensWindow(): Promise<Person> {
    const { page, host, dataDir, problems } = this;
    const window = new Person(await page.context().newPage(), host, dataDir, problems);
    await window.page.goto(host.address);
    return window;
  }

  async sees(text: string | RegExp): Promise<void> {
    await this.page.getByText(text).filter({ visible: true }).first().waitFor();
  }

  /** Waits until the text has disappeared. */
  async doesNotSee(text: string | RegExp): Promise<void> {
    await expect.poll(() => this.page.getByText(text).filter({ visible: true }).count()).toBe(0);
  }

  /**
   * Taps a control by its accessible name, or any locator. Waits until no page, sheet or dialog is moving, and looks for a
   * moment at what is new before a press that cannot be taken back, or on a conversation that may just have moved.
   */
  async taps(what: string | RegExp | Locator): Promise<void> {
    const target = typeof what === 'string' || what instanceof RegExp ? this.control(what) : what;
    await target.waitFor();
    await this.layersRest();
    for (const control of await this.page.evaluate(findCoveredControls)) this.covered.add(control);
    await delay(Math.max(0, this.tapped + DOUBLE_TAP_MS - performance.now()));
    const looks = await target.evaluate(
      (element) => element.closest('[data-commits], [data-since], [data-row-key]') !== null,
    );
    if (looks) await delay(SEEN_MS);
    await target.tap();
    await this.page.evaluate(afterAnswer).catch(() => {}); // the tap may open another document
    this.tapped = performance.now();
  }

  /** The middle of a control, once nothing moves. */
  async placeOf(what: string | RegExp | Locator): Promise<Place> {
    const target = typeof what === 'string' || what instanceof RegExp ? this.control(what) : what;
    await target.waitFor();
    await this.layersRest();
    await target.tap({ trial: true }); // waits until it rests
    const { x, y, width, height } = (await target.boundingBox())!;
    return { x: x + width / 2, y: y + height / 2 };
  }

  /**
   * Taps like somebody who is impatient: at the same place, every half second. Who sees that something else has appeared
   * there needs a moment to stop.
   */
  async keepsTapping(place: Place, times = 6): Promise<void> {
    const browser = await this.page.context().newCDPSession(this.page);
    const sight = await this.page.evaluateHandle(watchPlace, place);
    for (let tap = 0; tap < times; tap++) {
      const { now, changedAt } = await sight.evaluate(({ look }) => look());
      if (now - changedAt >= STOPPED_AFTER_MS) break;
      // The time of the finger, which a busy machine does not slow down.
      const timestamp = now / 1000;
      const touchPoints = [{ ...place }];
      await browser.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp });
      await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
      await delay(500);
    }
    await sight.evaluate(({ end }) => end());
    await browser.detach();
    this.tapped = performance.now();
  }

  /** Waits until no page, sheet or dialog is moving, and all views take touches. */
  private async layersRest(): Promise<void> {
    await this.page.waitForFunction(() => {
      if (document.querySelector('[data-unasked]')) return false;
      const parts = [...document.querySelectorAll('.layer-surface')];
      return parts.every((part) => part.getAnimations().every(({ playState }) => playState !== 'running'));
    });
  }

  /** The topmost control of this name. */
  private control(name: string | RegExp): Locator {
    const roles = ['button', 'link', 'tab', 'checkbox', 'switch', 'radio', 'menuitem', 'option'] as const;
    const [first, ...others] = roles.map((role) => this.page.getByRole(role, { name, exact: true }));
    const all = others.reduce((any, one) => any.or(one), first!);
    return all.filter({ visible: true }).last();
  }

  /** Signs in with a password, from the sign-in page. */
  async signsIn(phone = '13800000001', password = 'lantern1'): Promise<void> {
    const agreement = this.page.getByRole('checkbox', { name: signInTexts.agreement });
    if (!(await agreement.isChecked())) await this.taps(agreement);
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

  /** Opens the conversation with a person from the inbox. */
  async opensChat(name: string): Promise<void> {
    await this.taps(messagesTab);
    await this.taps(this.page.locator('.inbox-row.conversation', { hasText: name }));
  }

  /** Fills in the field with this label or placeholder. */
  async writes(field: string, text: string): Promise<void> {
    const { page } = this;
    this.typed.push(text);
    const target = page.getByLabel(field).and(page.locator('input, textarea'));
    await target.or(page.getByPlaceholder(field)).filter({ visible: true }).last().fill(text);
  }

  /** Turns the wheel, as a gesture of its own: one that follows sooner belongs to the last one. */
  async turnsWheel(by: number): Promise<void> {
    await delay(200);
    await this.page.mouse.wheel(0, by);
  }

  /** Presses the phone's Back and waits until a layer has closed. */
  async goesBack(): Promise<void> {
    await this.page.evaluate(async () => {
      const count = () => document.querySelectorAll('.layer').length;
      const before = count();
      const tooLate = performance.now() + 1000; // Back may also act inside a web page, which closes no layer
      history.back();
      while (count() >= before && performance.now() < tooLate) await new Promise(requestAnimationFrame);
    });
  }

  /** Locks the phone with the application open, and looks at it again after this time. */
  async sleeps(minutes: number): Promise<void> {
    const show = (state: DocumentVisibilityState) =>
      this.page.evaluate((value) => {
        Object.defineProperty(document, 'visibilityState', { value, configurable: true });
        document.dispatchEvent(new Event('visibilitychange'));
      }, state);
    await show('hidden');
    await this.looksOn(minutes);
    await delay(100);
    await show('visible');
  }

  /** Leaves the application in sight for this time, without touching it. */
  async looksOn(minutes: number): Promise<void> {
    await this.page.evaluate((ms) => {
      const now = performance.now.bind(performance);
      performance.now = () => now() + ms;
      const { get } = Object.getOwnPropertyDescriptor(Event.prototype, 'timeStamp')!;
      Object.defineProperty(Event.prototype, 'timeStamp', {
        configurable: true,
        get(this: Event) {
          return get!.call(this) + ms;
        },
      });
    }, minutes * 60_000);
  }

  /** Whether the microphone or a camera records. */
  isRecorded(): Promise<boolean> {
    return this.page.evaluate(() => window.runningMedia.records());
  }

  /** Returns what still records or plays on the first page; nothing when Back does not lead there. */
  async findRunning(): Promise<string[]> {
    let fewest = Number.POSITIVE_INFINITY;
    for (let tries = 0; tries < 3; tries++) {
      await this.layersRest();
      const layers = await this.page.locator('.layer').count();
      if (layers <= 1) return this.page.evaluate(findRunning, STOPPING_MS);
      if (layers < fewest) [fewest, tries] = [layers, 0];
      await this.goesBack();
    }
    return [];
  }

  /** Closes the application and opens it again, with its stored data. */
  async reopens(): Promise<void> {
    await this.layersRest(); // a closing layer steps back in the history, which would cancel the visit
    await this.page.goto(this.host.address, { waitUntil: 'commit' }); // some toasts disappear soon
  }

  /** Restarts the host, which may get another deployment. */
  async restartsHost(config: unknown): Promise<void> {
    const { dataDir, host } = this;
    const port = Number(new URL(host.address).port);
    await host.release();
    const reached = this.page.waitForEvent('websocket');
    this.host = await startHost({ config, dataDir, page: join(inject('build'), 'page'), port });
    await reached;
    this.problems.length = 0; // ignores the failed attempts to reach the host
  }

  /** The raw content of all files that the application has stored on the device. */
  async stored(): Promise<string> {
    const entries = await readdir(this.dataDir, { recursive: true, withFileTypes: true });
    const files = entries
      .filter((entry) => entry.isFile() && !entry.name.endsWith('.new')) // is about to replace another
      .map(({ parentPath, name }) => join(parentPath, name));
    return (await Promise.all(files.map((file) => readFile(file, 'utf8')))).join();
  }

  /** Closes the application and returns its unsent reports. */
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
