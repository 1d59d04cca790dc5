/*
 * Opens the sheet by holding a room near the bottom of the screen, where the sheet's first button
 * comes to lie under the same finger. A tap that follows too soon must not follow the host, while
 * a later one must.
 */
import { expect, test, vi } from 'vitest';
import { delay } from '#core/delay.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { DOUBLE_TAP_MS } from '#ui_kit/feedback/run_action.ts';
import { SEEN_MS } from '#ui_kit/layers/ignore_stray_taps.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { PostActionsSheet } from './post_actions_sheet.tsx';
import { texts } from './texts.ts';

test('another tap after holding a room low in the feed does not follow its host', async () => {
  const layers = releaseAfterTest(new LayerStack());
  const onOpen = vi.fn();
  const actions = { onOpen, onHide: vi.fn(), onCancel: vi.fn() };
  const open = () =>
    layers.sheet(() => <PostActionsSheet followed={false} {...actions} />, { label: '安歌' });
  const low = { position: 'absolute', inset: 'auto 0 130px', height: 40 } as const;
  const view = render(
    <LayerHost layers={layers}>
      <Pressable label="直播间" style={low} onLongPress={open} />
    </LayerHost>,
  );
  await view.getByRole('button', { name: '直播间' }).click({ button: 'right' });
  // Once the double-tap time is over, that guard can no longer be what stops the next click. Only
  // the wait for the sheet to have been seen is left to do so.
  await delay(DOUBLE_TAP_MS);
  const follow = view.getByRole('button', { name: texts.followAndOpen });
  await follow.click();
  expect(onOpen).not.toHaveBeenCalled();
  // After this wait the same button works, so the first click was ignored and the button was not
  // simply dead.
  await delay(SEEN_MS);
  await follow.click();
  expect(onOpen).toHaveBeenCalledOnce();
});
