import type { VNode } from 'preact';
import { expect, test, vi } from 'vitest';
import { drag } from '#testing/drag.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { OFFERS_HEIGHT } from '#ui_kit/frame/screen_metrics.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { TwoPageSwipeView } from '../sides/two_page_swipe_view.tsx';
import { nextMessagePanelMode } from './room_bottom_bar.tsx';
import { chatHeight, MessagePanelMode } from './room_panel_model.ts';

const { hidden, low, belowPicture, high, full } = MessagePanelMode;

test.each([
  [belowPicture, [high, full, belowPicture]],
  [low, [hidden, low]],
])('from %o taps lead on through the heights of the chat', (first, expected) => {
  let mode: MessagePanelMode = first;
  const seen = expected.map(() => {
    mode = nextMessagePanelMode(mode);
    return mode.name;
  });
  expect(seen).toEqual(expected.map(({ name }) => name));
});

test.each([
  ['a phone', 926, [0, 210, 275.495, 420, 700]],
  ['a small phone: some lines are always seen', 568, [0, 150, 150, 210, 350]],
])("the chat's heights on %s", (_, height, expected) => {
  const insets = { top: 0, right: 0, bottom: 0, left: 0 };
  const room = height === 926 ? 700 : 350;
  const modes = [hidden, low, belowPicture, high, full];
  const view = render(
    <div style={{ height: room + OFFERS_HEIGHT }}>
      {modes.map((mode) => (
        <p key={mode.name} style={{ height: chatHeight(mode, { height, insets }) }} />
      ))}
    </div>,
  );
  const heights = [...view.element().querySelectorAll('p')].map((one) => one.getBoundingClientRect().height);
  expect(heights).toEqual(expected.map((one) => expect.closeTo(one, 1)));
});

test('a swipe moves the overlay away, and another one brings it back', async () => {
  const tapped = vi.fn();
  const onAside = vi.fn();
  const layers = releaseAfterTest(new LayerStack());
  const show = (first: VNode | null) =>
    render(
      <LayerHost layers={layers}>
        <TwoPageSwipeView
          first={first}
          onAside={onAside}
          second={
            <button type="button" style={{ width: '100%', height: '100%' }} onClick={tapped}>
              聊天
            </button>
          }
        />
      </LayerHost>,
    );
  const view = show(<p>只看画面</p>);
  const push = async (from: number, to: number) =>
    (await drag({ x: from, y: 400 }, { x: to, y: 400 })).lift();
  const left = () => view.getByText('聊天').element().getBoundingClientRect().left;
  await view.getByText('聊天').click();
  expect(tapped).toHaveBeenCalledOnce();
  const picture = view.getByText('只看画面');
  const finger = await drag({ x: 60, y: 400 }, { x: 400, y: 400 });
  await expect.element(picture).toBeVisible(); // visible during the drag
  await finger.lift();
  await expect.poll(left).toBe(428);
  expect(onAside).toHaveBeenLastCalledWith(true);
  await push(400, 60);
  await expect.poll(left).toBe(0);
  expect(onAside).toHaveBeenLastCalledWith(false);
  await expect.poll(() => picture.query()).toBeNull();
  await push(60, 400);
  await expect.poll(left).toBe(428);
  await layers.back();
  await expect.poll(left).toBe(0);
  await push(60, 400);
  await expect.poll(left).toBe(428);
  show(null); // without a first page the second one returns
  await expect.poll(left).toBe(0);
});
