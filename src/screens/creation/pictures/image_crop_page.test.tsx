/*
 * Opens the crop page on a real layer stack and makes the encoding of the result fail once. The
 * page must then show a message and stay open, and a second press must deliver the cropped
 * picture.
 */
import { expect, test, vi } from 'vitest';
import { delay } from '#core/delay.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { DOUBLE_TAP_MS } from '#ui_kit/feedback/run_action.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { ImageCropPage } from './image_crop_page.tsx';

test('a picture that cannot be drawn stays on the page: the original is not given in its place', async () => {
  const canvas = new OffscreenCanvas(40, 30);
  canvas.getContext('2d');
  const picture = new File([await canvas.convertToBlob()], 'photo.png', { type: 'image/png' });
  const layers = releaseAfterTest(new LayerStack());
  const view = render(<LayerHost layers={layers}>地面</LayerHost>);
  const given = vi.fn();
  void layers.push(() => <ImageCropPage file={picture} ratio={1} />).then(given);
  await expect.poll(() => layers.top?.entered.value).toBe(true);

  // Installed only now, because the test picture above is itself encoded with `convertToBlob`.
  const tooLarge = vi
    .spyOn(OffscreenCanvas.prototype, 'convertToBlob')
    .mockRejectedValue(new DOMException('Out of memory', 'EncodingError'));
  await view.getByRole('button', { name: '完成' }).click();
  await expect.element(view.getByText('这张图片打不开，换一张试试')).toBeVisible();
  expect(given).not.toHaveBeenCalled();

  tooLarge.mockRestore();
  // Lets the double tap interval pass, so that the next press counts as a new one.
  await delay(DOUBLE_TAP_MS);
  await view.getByRole('button', { name: '完成' }).click();
  // The source is a PNG, so a JPEG proves that the redrawn picture was given.
  await expect.poll(() => given.mock.lastCall?.[0]?.type).toBe('image/jpeg');
});
