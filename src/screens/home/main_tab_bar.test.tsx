/*
 * Renders the real tab bar in a scope built by hand and checks its badge, its labels for screen
 * readers and what presses do to the shell and the mode. Tests change the signals or click tabs,
 * then read the page or the models.
 */
import { expect, test } from 'vitest';
import { AppStateStore } from '#account/chat/app_state_store.ts';
import { InboxStore } from '#account/lists/inbox_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { FeatureGuide } from '#shared/guide/feature_guide.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { HomeShellState } from './home_shell_state.ts';
import { MainTabBar } from './main_tab_bar.tsx';
import { TabModeController } from './tab_mode_controller.ts';

/**
 * Leaves AppStateStore out, so that the bar can also be tested without chats; a test that needs
 * them lends the store before calling show. The inbox has just the one signal that is read here,
 * hence the cast.
 */
function open() {
  const modes = new TabModeController();
  const shell = new HomeShellState(new RecordedTelemetry(), modes, Promise.resolve());
  const notices = new ValueHolder(0);
  const guide = new FeatureGuide({ readInt: async () => -1, write: async () => {} });
  const holders = releaseAfterTest(new HolderScope())
    .lend(TabModeController, modes)
    .lend(HomeShellState, shell)
    .lend(InboxStore, { unreadTotal: notices } as never)
    .lend(FeatureGuide, releaseAfterTest(guide));
  const show = () =>
    render(
      <HolderProvider scope={holders}>
        <MainTabBar />
      </HolderProvider>,
    );
  return { modes, shell, notices, holders, show };
}

test('the badge counts unread chats and notices together', async () => {
  const { holders, notices, show } = open();
  const chats = new ValueHolder(0);
  const badge = () => document.querySelector('.main-tab-badge')?.textContent;
  holders.lend(AppStateStore, { unreadTotal: chats } as never);
  show();
  // With nothing unread the badge element is still there, but without text.
  expect(badge()).toBe('');
  // The sum decides what is shown: 99 + 1 = 100 becomes "99+", and returning to zero clears the
  // text.
  for (const [chat, notice, shown] of [
    [1, 0, '1'],
    [1, 2, '3'],
    [99, 1, '99+'],
    [0, 0, ''],
  ] as const) {
    chats.value = chat;
    notices.value = notice;
    // Rendering follows a signal change with a delay, so the text is polled.
    await expect.poll(badge).toBe(shown);
  }
});

test('without chats the badge counts only notices', async () => {
  const { notices, show } = open();
  notices.value = 4;
  const view = show();
  await expect.element(view.getByText('4')).toBeVisible();
  // With unread messages the label replaces the tab's plain name.
  await expect.element(view.getByRole('tab', { name: '消息，4条未读' })).toBeVisible();
});

test('a press on the first tab returns to it; further presses open and close the choice of layouts', async () => {
  const { modes, shell, show } = open();
  const view = show();
  const press = (name: string) => view.getByRole('tab', { name, exact: true }).click();
  await press('我的');
  expect(shell.currentTab.value).toBe('me');
  await press('发现');
  // Coming back from another tab must not open the choice by the same press.
  expect([shell.currentTab.value, modes.mode.value]).toEqual(['discover', 'feed']);
  await press('发现');
  expect(modes.mode.value).toBe('choosingLayout');
  // While the choice is open, the first tab goes by this name instead of its usual one.
  await press('收起');
  expect(modes.mode.value).toBe('feed');
});
