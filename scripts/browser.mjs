import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { findChromium } from '../testing/find_chromium.mjs';
import { end, run } from './programs.mjs';

/** Installs the browser and the Chinese fonts that the tests need. */
export async function installBrowser() {
  const missing = [];
  if (!findChromium()) missing.push('chromium');
  if (process.platform === 'linux' && !hasChineseFont()) missing.push('fonts-noto-cjk');
  if (missing.length === 0) return;
  const install = ['apt-get', 'install', '--yes', '--no-install-recommends', ...missing];
  if (process.getuid?.() !== 0 || !existsSync('/etc/debian_version')) {
    await end(
      1,
      `The tests need ${missing.join(' and ')}. On Debian: sudo ${install.join(' ')}\n` +
        'A browser that stands elsewhere is named with CHROMIUM=PATH.',
    );
  }
  console.log(`Installing ${missing.join(' and ')} ...`);
  await run('apt-get', ['update', '-qq']);
  await run(install[0], [...install.slice(1), '-qq']);
}

function hasChineseFont() {
  return Boolean(spawnSync('fc-list', [':lang=zh-cn']).stdout?.length);
}
