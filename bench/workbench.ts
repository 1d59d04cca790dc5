import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, type CDPSession, chromium, type Page } from 'playwright-core';
import { SettingKey } from '#data/settings_store.ts';
import { type Host, startHost } from '#host/host.ts';
import type { Sandbox } from '#sandbox/sandbox.ts';
import { startSandbox } from '#sandbox/start_sandbox.ts';
import { keepSession } from '#testing/keep_session.ts';
import { findChromium } from '../testing/find_chromium.mjs';

/** How many times slower than this machine a phone is. */
const SLOWED = 4;

export interface Phone {
  readonly page: Page;
  readonly session: CDPSession;
  slowDown(): Promise<void>;
}

export function launchBrowser(): Promise<Browser> {
  return chromium.launch({ executablePath: findChromium() });
}

/** The built application, the sandbox, and phones that open it. */
export class Workbench {
  private readonly hosts: Host[] = [];

  private constructor(
    readonly folder: string,
    readonly sandbox: Sandbox,
    private readonly browser: Browser,
  ) {}

  static async open(): Promise<Workbench> {
    const folder = mkdtempSync(join(tmpdir(), 'porchlight-'));
    execFileSync(process.execPath, ['scripts/build.mjs', folder], { stdio: 'inherit' });
    return new Workbench(folder, await startSandbox(), await launchBrowser());
  }

  /** Creates an empty data folder, to be filled before a host opens it. */
  makeDataDir(): string {
    return mkdtempSync(join(this.folder, 'data-'));
  }

  /** Serves the application or another built page, and returns its address. */
  async serve(dataDir = this.makeDataDir(), page = join(this.folder, 'page')): Promise<string> {
    const host = await startHost({ config: this.sandbox.deployment, dataDir, page });
    this.hosts.push(host);
    return host.address;
  }

  /** Like `serve`, for someone who has signed in before and has seen the hints for newcomers. */
  async serveSignedIn(dataDir = this.makeDataDir()): Promise<string> {
    writeFileSync(join(dataDir, 'settings.json'), JSON.stringify({ [SettingKey.shownTours.key]: -1 }));
    await keepSession(this.sandbox, dataDir, this.sandbox.world.accounts.all[0]!.person);
    return this.serve(dataDir);
  }

  /** Opens a phone that has never loaded the application, with the given pixel density. */
  async takePhone(deviceScaleFactor = 1, browser = this.browser): Promise<Phone> {
    const context = await browser.newContext({
      viewport: { width: 428, height: 926 },
      deviceScaleFactor,
      isMobile: true,
      hasTouch: true,
      locale: 'zh-CN',
    });
    const page = await context.newPage();
    const session = await context.newCDPSession(page);
    const slowDown = async () => {
      await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
    };
    return { page, session, slowDown };
  }

  async close(): Promise<void> {
    await this.browser.close();
    for (const part of [...this.hosts, this.sandbox]) await part.release();
    rmSync(this.folder, { recursive: true });
  }
}
