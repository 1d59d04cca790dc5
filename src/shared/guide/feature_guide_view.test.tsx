/*
 * Checks on a real page where the guide's view draws a hint, when it holds the hint back, and
 * which gestures it passes on. Each test lends its own guide through a holder scope, registers
 * anchors for elements on the page and requests a tour. The settings read as null, so no step
 * counts as shown. Tours start only after that read, so the tests retry until a hint appears.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { HolderScope } from '#core/holder_scope.ts';
import { drag } from '#testing/drag.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useNestedLayers } from '#ui_kit/layers/use_layers.ts';
import { PagePosition } from '#ui_kit/pager/page_position.ts';
import { Pager } from '#ui_kit/pager/pager.tsx';
import { FeatureGuide, GuideStep } from './feature_guide.ts';
import { FeatureGuideView } from './feature_guide_view.tsx';

test('each hint highlights its view and points at it, until it is tapped', async () => {
  const guide = releaseAfterTest(new FeatureGuide({ readInt: async () => null, write: async () => {} }));
  const view = render(
    <HolderProvider scope={releaseAfterTest(new HolderScope()).lend(FeatureGuide, guide)}>
      <div style={{ position: 'absolute', inset: 0 }}>
        <button type="button" style={{ position: 'absolute', left: 20, top: 90, width: 80, height: 40 }}>
          上
        </button>
        <button type="button" style={{ position: 'absolute', right: 10, bottom: 0, width: 90, height: 48 }}>
          下
        </button>
        <FeatureGuideView />
      </div>
      <button type="button">别的页面</button>
    </HolderProvider>,
  );
  // The match must be exact, because the name of a hint, such as 这是上, contains the name of its
  // button.
  const boxOf = (name: string) =>
    view.getByRole('button', { name, exact: true }).element().getBoundingClientRect();
  // The third button lies outside the positioned box around the guide's view, so it stands for a
  // view on another page.
  const hints = [
    [GuideStep.firstTab, '上'],
    [GuideStep.secondTab, '下'],
    [GuideStep.feedPreview, '别的页面'],
  ] as const;
  for (const [step, name] of hints) {
    const element = view.getByRole('button', { name, exact: true }).element();
    guide.register(step, { element: () => element, hint: `这是${name}` });
  }
  void guide.show(hints.map(([step]) => step));
  for (const [name, side] of [
    ['上', 'below'],
    ['下', 'above'],
  ] as const) {
    const hint = view.getByRole('button', { name: `这是${name}` });
    await expect.element(hint).toBeVisible();
    const hole = document.querySelector('.feature-guide-hole')!.getBoundingClientRect();
    const { left, top, width, height } = boxOf(name);
    expect(hole).toMatchObject({ left, top, width, height });
    const bubble = document.querySelector<HTMLElement>('.feature-guide-bubble')!;
    // The bubble is polled because it may settle after the hint appears. The first button is near
    // the top and needs its bubble below; the second touches the bottom edge and needs it above.
    await expect
      .poll(() => {
        const { top, bottom, left, right } = bubble.getBoundingClientRect();
        return [side === 'below' ? top > hole.bottom : bottom < hole.top, left >= 0 && right <= 428];
      })
      .toEqual([true, true]);
    // The tap completes the step, so the next pass finds the hint of the following one.
    await hint.click({ position: { x: 200, y: 500 } });
  }
  // The last step is still current in the guide, but no hint for it is drawn here.
  expect(guide.current.value).toEqual([GuideStep.feedPreview]);
  await expect.element(view.getByText('这是别的页面')).not.toBeInTheDocument();
});

test('a hint waits until the page of its view has slid in, and follows the view when it moves', async () => {
  const guide = releaseAfterTest(new FeatureGuide({ readInt: async () => null, write: async () => {} }));
  // Starting on page 1 makes `goTo(0)` a real change of page, with the target view still on its
  // way when the tour is requested.
  const pages = releaseAfterTest(new PagePosition(1));
  const renderPage = (at: number) => (
    <div id={`view${at}`} style={{ position: 'absolute', left: 10, top: 100, width: 100, height: 100 }} />
  );
  render(
    <HolderProvider scope={releaseAfterTest(new HolderScope()).lend(FeatureGuide, guide)}>
      <Pager pages={pages} count={2} renderPage={renderPage} />
      <FeatureGuideView />
    </HolderProvider>,
  );
  pages.goTo(0);
  await expect.poll(() => document.querySelector('#view0')).not.toBeNull();
  const view = document.querySelector<HTMLElement>('#view0')!;
  guide.register(GuideStep.feedPreview, { element: () => view, hint: '点这里' });
  void guide.show([GuideStep.feedPreview]);
  // Collects each distinct left edge of the highlight, with -1 for none. A set keeps insertion
  // order, so -1 then 10 proves that the highlight appeared at its final place and never during
  // the slide.
  const places = new Set<number>();
  const hole = () => document.querySelector('.feature-guide-hole')?.getBoundingClientRect();
  // This is also true while there is no guide element at all, so the loop has to check `shownAt`
  // as well.
  const takesTaps = () => !document.querySelector('.feature-guide')?.matches('[data-unasked]');
  let shownAt = 0;
  while (shownAt === 0 || !takesTaps()) {
    places.add(hole()?.left ?? -1);
    // Keeps the time of the first frame with a highlight; later frames leave it alone.
    if (hole()) shownAt ||= performance.now();
    await new Promise(requestAnimationFrame);
  }
  expect([...places]).toEqual([-1, 10]);
  expect(performance.now() - shownAt, 'time for taps that were meant for the page').toBeGreaterThan(300);
  // Nothing is requested again here: the highlight has to notice the move by itself.
  view.style.top = '240px';
  await expect.poll(() => hole()?.top).toBe(240);
});

test('a tap or swipe on a hint also reaches its view', async () => {
  const guide = releaseAfterTest(new FeatureGuide({ readInt: async () => null, write: async () => {} }));
  render(
    <HolderProvider scope={releaseAfterTest(new HolderScope()).lend(FeatureGuide, guide)}>
      <div id="view" style={{ position: 'absolute', left: 20, top: 100, width: 100, height: 100 }} />
      <FeatureGuideView />
    </HolderProvider>,
  );
  const done: string[] = [];
  const anchor = {
    element: () => document.querySelector('#view'),
    hint: '试试看',
    onTap: () => done.push('tap'),
    onSwipe: (upwards: boolean) => done.push(upwards ? 'up' : 'down'),
  };
  const steps = [GuideStep.firstTab, GuideStep.secondTab, GuideStep.swipeRooms];
  // All steps share one anchor and one text, so the same locator finds the hint of whichever step
  // is current.
  for (const step of GuideStep.members) guide.register(step, anchor);
  void guide.show(steps);
  const hint = page.getByRole('button', { name: '试试看' });
  // This point is outside the view, which spans 20 to 120 across and 100 to 200 down. It completes
  // the first step without calling `onTap`; the next tap, at 60 and 150, is inside and calls it.
  await hint.click({ position: { x: 300, y: 600 } });
  await hint.click({ position: { x: 60, y: 150 } });
  await expect.element(hint).toBeVisible();
  // The finger moves from 600 to 400, which is upwards, and this completes the last step.
  await (await drag({ x: 200, y: 600 }, { x: 200, y: 400 })).lift();
  await expect.poll(() => done).toEqual(['tap', 'up']);
  await expect.element(hint).not.toBeInTheDocument();
  void guide.show([GuideStep.feedPreview]);
  await expect.element(hint).toBeVisible();
  // Wheeling down moves content up, so it counts as an upward swipe.
  await userEvent.wheel(hint, { direction: 'down' });
  await expect.poll(() => done).toEqual(['tap', 'up', 'up']);
});

/**
 * Has a layer stack of its own, so a panel can open inside the page without being a layer of the
 * outer stack.
 */
const Panels = () => <LayerHost layers={useNestedLayers()}>直播间</LayerHost>;

test('a hint hides while a dialog is open, or a panel inside the page', async () => {
  const guide = releaseAfterTest(new FeatureGuide({ readInt: async () => null, write: async () => {} }));
  const layers = releaseAfterTest(new LayerStack());
  render(
    <HolderProvider scope={releaseAfterTest(new HolderScope()).lend(FeatureGuide, guide)}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
  layers.open('page', () => (
    <>
      <div id="view" style={{ height: 100 }} />
      <Panels />
      <FeatureGuideView />
    </>
  ));
  // The view must exist before the tour is requested: a tour whose steps have no connected element
  // is dropped, not kept waiting.
  await expect.poll(() => document.querySelector('#view')).not.toBeNull();
  guide.register(GuideStep.firstTab, { element: () => document.querySelector('#view'), hint: '试试看' });
  void guide.show([GuideStep.firstTab]);
  await expect.element(page.getByText('试试看')).toBeVisible();
  const dialog = layers.open('dialog', () => '公告');
  await expect.element(page.getByText('公告')).toBeVisible();
  await expect.element(page.getByText('试试看')).not.toBeInTheDocument();
  dialog.close();
  await expect.element(page.getByText('试试看')).toBeVisible();
  // With the dialog closed the page is on top again, and its first inner stack is the one from
  // `Panels`.
  const panel = layers.top!.inner.value[0]!.open('sheet', () => '礼物');
  await expect.element(page.getByText('试试看')).not.toBeInTheDocument();
  panel.close();
  await expect.element(page.getByText('试试看')).toBeVisible();
});

test('a hint waits until the person has finished writing', async () => {
  const guide = releaseAfterTest(new FeatureGuide({ readInt: async () => null, write: async () => {} }));
  const view = render(
    <HolderProvider scope={releaseAfterTest(new HolderScope()).lend(FeatureGuide, guide)}>
      <input aria-label="说点什么" />
      <button type="button">礼物</button>
      <FeatureGuideView />
    </HolderProvider>,
  );
  const field = view.getByRole('textbox').element() as HTMLInputElement;
  const gifts = view.getByRole('button', { name: '礼物' }).element();
  guide.register(GuideStep.firstTab, { element: () => gifts, hint: '送一份礼物' });
  field.focus();
  void guide.show([GuideStep.firstTab]);
  // The guide has already made the step current, so from here on it is the view that holds the
  // hint back.
  await expect.poll(() => guide.current.value).toEqual([GuideStep.firstTab]);
  // Leaves a frame in which a hint shown too early could take the focus from the field.
  await new Promise(requestAnimationFrame);
  expect(document.activeElement).toBe(field);
  field.blur();
  await expect.element(view.getByRole('button', { name: '送一份礼物' })).toBeVisible();
});
