import { expect, test } from 'vitest';
import { render } from '#testing/render.tsx';
import { CropEditor, CropView } from './crop_editor.tsx';
import { texts } from './texts.ts';

test('after a picture that cannot be opened another one can be chosen', async () => {
  const cropped = new CropView();
  const show = (picture: Blob) =>
    render(
      <div style={{ height: 400 }}>
        <CropEditor picture={picture} ratio={1} view={cropped} />
      </div>,
    );
  const view = show(new Blob(['no picture'], { type: 'image/png' }));
  await expect.element(view.getByText(texts.unreadable)).toBeVisible();
  expect([cropped.unreadable, cropped.area]).toEqual([true, null]);
  const canvas = new OffscreenCanvas(30, 20);
  canvas.getContext('2d');
  show(await canvas.convertToBlob());
  await expect.poll(() => cropped.area).toEqual({ left: 5, top: 0, width: 20, height: 20 });
  expect(cropped.unreadable).toBe(false);
});
