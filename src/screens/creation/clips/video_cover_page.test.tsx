/*
 * Drags and taps on the strip of the video cover page in a browser and checks the chosen moment
 * and the window's position. The moment is read from the slider's accessible value. The video is
 * declared to be 100 seconds long, so a share of the strip reads directly as seconds: 0.25 is
 * second 25.
 */
import { expect, test } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { Platform } from '#platform/platform.ts';
import { drag } from '#testing/drag.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { VideoCoverPage } from './video_cover_page.tsx';

test('the cover’s moment follows a finger on the strip, also from the edge of the screen', async () => {
  const film = await (await fetch('/testing/films/short.mp4')).blob();
  const layers = releaseAfterTest(new LayerStack());
  const holders = releaseAfterTest(new HolderScope()).lend(Platform, { gallery: {} } as never);
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>地面</LayerHost>
    </HolderProvider>,
  );
  // Pushed as a layer so that the test can notice if the drag from the edge closes the page.
  void layers.push(() => <VideoCoverPage file={new File([film], 'film.mp4')} durationSeconds={100} />);
  // The strip is measured once, so the layer has to be in place first.
  await expect.poll(() => layers.top?.entered.value).toBe(true);
  const slider = view.getByRole('slider');
  const moment = () => Number(slider.element().ariaValueNow);
  const strip = document.querySelector('.cover-strip')!.getBoundingClientRect();
  const y = strip.top + strip.height / 2;
  const place = (share: number) => ({ x: strip.left + share * strip.width, y });

  // The window is at the start. From there a swipe elsewhere on the page goes back.
  await (await drag(place(0.01), place(0.515))).lift();
  // The drag covers 0.505 of the strip, which is second 50.5, rounded down to 50. Aiming between
  // two seconds keeps small pixel errors from changing the result.
  await expect.poll(moment).toBe(50);
  expect(layers.top?.open).toBe(true);

  const tap = await drag(place(0.25), place(0.25));
  await tap.lift();
  const middle = () => {
    const { left, right } = slider.element().getBoundingClientRect();
    return (left + right) / 2;
  };
  // The tap fell beside the window, which therefore centres itself on the finger.
  await expect.poll(middle).toBeCloseTo(place(0.25).x, 0);

  await (await drag(place(0.25), { x: 420, y })).lift();
  // However far the finger goes, the window stops with its right edge at the end of the strip.
  await expect.poll(() => slider.element().getBoundingClientRect().right).toBeCloseTo(strip.right, 0);

  await (await drag(place(0.25), place(0.25))).lift();
  await expect.poll(moment).toBe(19); // the window begins there
  const stage = view.element() as HTMLElement;
  stage.style.width = '320px'; // the phone is turned
  // 320 less the 80 pixels beside the strip. The window's place is kept as a share of the strip,
  // so the moment survives the new width.
  await expect.poll(() => document.querySelector('.cover-strip')!.clientWidth).toBe(240);
  expect(moment()).toBe(19);
});
