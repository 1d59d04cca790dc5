/*
 * Exercises the home tabs and the pages inside the first tab together, since both models share one
 * TabModeController and one telemetry recorder. The tests drive the models directly, without
 * rendering, and compare the reported page names and the resulting mode.
 */
import { expect, test } from 'vitest';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { StartupGate } from '#ui_kit/frame/startup_gate.ts';
import { DiscoverTabModel } from './discover_tab_model.ts';
import { HomeShellState } from './home_shell_state.ts';
import { TabModeController } from './tab_mode_controller.ts';

function open() {
  const telemetry = new RecordedTelemetry();
  const modes = new TabModeController();
  const gate = new StartupGate();
  const shell = new HomeShellState(telemetry, modes, gate.appReady);
  const discover = releaseAfterTest(new DiscoverTabModel(telemetry, modes, gate.appReady));
  shell.start();
  discover.start();
  // Taking the reports also empties the record, so each expectation lists only what came since the
  // one before.
  return { gate, modes, shell, discover, reported: () => telemetry.take().map(({ page }) => page) };
}

test('reports each tab that comes into sight, but not a repeated press', async () => {
  const { gate, shell, discover, reported } = open();
  expect(reported()).toEqual([]); // reporting has not started
  gate.complete(() => {});
  await gate.appReady;
  expect(reported()).toEqual(['home/discover', 'discover/feed']);
  // The first "discover" is already current and the second "me" repeats, so four calls give two
  // reports.
  for (const tab of ['discover', 'me', 'me', 'discover'] as const) shell.select(tab);
  expect(reported()).toEqual(['home/me', 'home/discover']);
  // Page 1, the feed, is the starting page. The second 2 reports nothing.
  for (const page of [2, 2, 3, 0]) discover.pages.goTo(page);
  expect(reported()).toEqual(['discover/voices', 'discover/items', 'discover/following']);
});

test('the layout can be chosen only on the feed, and returning to the tab ends the choice', () => {
  const { modes, shell, discover } = open();
  const press = () => {
    modes.toggleLayoutChoice();
    return modes.mode.value;
  };
  expect([press(), press(), press()]).toEqual(['choosingLayout', 'feed', 'choosingLayout']);
  shell.select('messages');
  shell.select('discover');
  expect(modes.mode.value).toBe('feed');
  discover.pages.goTo(0);
  // Away from the feed, a press leaves the mode as it is.
  expect(press()).toBe('otherPage');
  shell.select('me');
  shell.select('discover');
  // Ending the choice must not turn the mode into "feed" while page 0 is still open.
  expect(modes.mode.value).toBe('otherPage');
  discover.pages.goTo(1);
  expect(modes.mode.value).toBe('feed');
});
