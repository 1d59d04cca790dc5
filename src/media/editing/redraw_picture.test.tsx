/*
 * Checks `redrawPicture` with real pictures in a real browser, where canvases, image decoders and
 * the worker do their actual work. A test picture has four coloured quarters. It is encoded as
 * JPEG, PNG or GIF and goes through `redrawPicture`, and `quartersOf` reads the colours of the
 * result back. The order of the colours therefore shows which part was kept, how it was turned and
 * which frame it came from. Other cases look at the size, the type and the text of the resulting
 * file.
 */
import { GIFEncoder, quantize } from 'gifenc';
import { expect, test, vi } from 'vitest';
import { type PictureArea, redrawPicture } from './redraw_picture.ts';

/**
 * The order is top left, top right, bottom left, bottom right; `draw` and `quartersOf` both count
 * in it. Every channel is 0 or 255, so a colour can be compared exactly after rounding.
 */
const QUARTERS = ['#ff0000', '#00ff00', '#0000ff', '#ffff00'];

/** Four coloured quarters: red and green above blue and yellow. */
function draw(width: number, height: number, colors = QUARTERS): OffscreenCanvas {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  for (const [at, color] of colors.entries()) {
    context.fillStyle = color;
    // The remainder picks the column and the quotient the row: in a picture of 40 × 80, number 3
    // starts at (20, 40) and is 20 × 40 large.
    context.fillRect((at % 2) * (width / 2), Math.floor(at / 2) * (height / 2), width / 2, height / 2);
  }
  return canvas;
}

const cropPicture = async (picture: Blob, area: PictureArea) => (await redrawPicture(picture, { area })).file;

/** The colour in the middle of each quarter, with every channel rounded to none, half or all. */
async function quartersOf(picture: Blob | ImageBitmapSource) {
  const { width, height } = await createImageBitmap(picture);
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.drawImage(await createImageBitmap(picture), 0, 0);
  const colors = QUARTERS.map((_, at) => {
    // Number 1 in a width of 40 is read at x = 1.5 × 20 = 30. The middle is far from the borders,
    // where JPEG and scaling blend neighbouring colours.
    const x = ((at % 2) + 0.5) * (width / 2);
    const y = (Math.floor(at / 2) + 0.5) * (height / 2);
    const parts = [...context.getImageData(x, y, 1, 1).data].slice(0, 3);
    // Splitting at 127 hides the small losses of JPEG: 254 still reads as ff and 3 as 00.
    return `#${parts.map((part) => (part > 127 ? 'ff' : '00')).join('')}`;
  });
  return { width, height, colors };
}

/** A photo of 40 × 80, lying on its side in the file, with EXIF data that asks for a quarter turn to the right. */
async function takePhoto(): Promise<Blob> {
  const jpeg = await draw(80, 40).convertToBlob({ type: 'image/jpeg', quality: 1 });
  const turned =
    'ff e1 00 22 45 78 69 66 00 00 4d 4d 00 2a 00 00 00 08 00 01 01 12 00 03 00 00 00 01 00 06 00 00 00 00 00 00';
  const mark = Uint8Array.from(turned.split(' '), (byte) => Number.parseInt(byte, 16));
  // The EXIF segment has to stand directly behind the two bytes that open a JPEG, ahead of the
  // image data.
  return new Blob([jpeg.slice(0, 2), mark, jpeg.slice(2)], { type: 'image/jpeg' });
}

test('applies the camera’s rotation before cropping', async () => {
  const photo = await takePhoto();
  const whole = await cropPicture(photo, { left: 0, top: 0, width: 40, height: 80 });
  const [red, green, blue, yellow] = QUARTERS;
  // A quarter turn to the right moves the left column to the top: blue, stored at the bottom left,
  // comes to the top left, and red from the top left to the top right.
  expect([whole.type, await quartersOf(whole)]).toEqual([
    'image/jpeg',
    { width: 40, height: 80, colors: [blue, red, yellow, green] },
  ]);
  // The upper half of the turned photo holds only blue and red, side by side. If the area were
  // applied before the rotation, other colours would show up here.
  const upper = await cropPicture(photo, { left: 0, top: 0, width: 40, height: 40 });
  expect((await quartersOf(upper)).colors).toEqual([blue, red, blue, red]);
});

/** Two frames; the second has the colours in reverse order. */
function drawMoving(): Uint8Array<ArrayBuffer> {
  const encoder = GIFEncoder();
  for (const colors of [QUARTERS, [...QUARTERS].reverse()]) {
    const { data } = draw(40, 40, colors).getContext('2d')!.getImageData(0, 0, 40, 40);
    const palette = quantize(data, 4);
    // The palette may differ slightly from the drawn colours, so a pixel takes the first entry
    // whose channels are all less than 9 away.
    const near = (pixel: number) =>
      palette.findIndex((color) => color.every((part, at) => Math.abs(part - data[pixel * 4 + at]!) < 9));
    encoder.writeFrame(
      Uint8Array.from({ length: 1600 }, (_, pixel) => near(pixel)),
      40,
      40,
      { palette, delay: 200 },
    );
  }
  encoder.finish();
  return new Uint8Array(encoder.bytes());
}

test('a moving picture with a missing end becomes a still one when it is cropped', async () => {
  const moving = drawMoving();
  const cutOff = new Blob([moving.slice(0, moving.length - 20)], { type: 'image/gif' });
  // The area is the right half. In the first frame that is green above yellow, in the second blue
  // above red, so the expected colours also prove that the still picture shows the first frame.
  const cropped = await cropPicture(cutOff, { left: 20, top: 0, width: 20, height: 40 });
  const [, green, , yellow] = QUARTERS;
  expect([cropped.type, (await quartersOf(cropped)).colors]).toEqual([
    'image/jpeg',
    [green, green, yellow, yellow],
  ]);
});

test('crops every frame of a moving picture', async () => {
  const moving = new Blob([drawMoving()], { type: 'image/gif' });
  const cropped = await cropPicture(moving, { left: 20, top: 0, width: 20, height: 40 });
  const decoder = new ImageDecoder({ data: cropped.stream(), type: 'image/gif' });
  const frames = [];
  for (const frameIndex of [0, 1]) {
    const { image } = await decoder.decode({ frameIndex });
    // A decoded frame gives its duration in microseconds: 200000 / 1000 = 200, the delay that
    // `drawMoving` wrote.
    frames.push({ ...(await quartersOf(image)), ms: image.duration! / 1000 });
  }
  const [red, green, blue, yellow] = QUARTERS;
  expect(frames).toEqual([
    { width: 20, height: 40, colors: [green, green, yellow, yellow], ms: 200 },
    { width: 20, height: 40, colors: [blue, blue, red, red], ms: 200 },
  ]);
});

/**
 * Has the same 40 × 80 as the photo and the screenshot, so that one expected size fits every row
 * below.
 */
const drawing = (content: string) =>
  new Blob([`<svg xmlns="http://www.w3.org/2000/svg" width="40" height="80">${content}</svg>`], {
    type: 'image/svg+xml',
  });

// The shortened photo names its type again because `slice` does not carry it over. Only the
// screenshot remains a PNG: it is neither cropped nor scaled down, and PNG is a type that is kept.
test.each<[string, () => Promise<Blob>, string]>([
  ['a photo', takePhoto, 'image/jpeg'],
  ['a photo with a missing end', async () => (await takePhoto()).slice(0, -20, 'image/jpeg'), 'image/jpeg'],
  ['a screenshot', () => draw(40, 80).convertToBlob(), 'image/png'],
  ['a vector drawing', async () => drawing('<script>Exif</script>'), 'image/jpeg'],
  [
    'a vector drawing with HTML in it',
    async () => drawing('<foreignObject><p xmlns="http://www.w3.org/1999/xhtml">Exif</p></foreignObject>'),
    'image/jpeg',
  ],
])('only what one sees is left of %s', async (_, make, type) => {
  const { file, width, height } = await redrawPicture(await make(), {});
  expect({ width, height, type: file.type }).toEqual({ width: 40, height: 80, type });
  // The drawings contain this word in their markup, so it would turn up here if the source were
  // passed on instead of drawn.
  expect(await file.text()).not.toContain('Exif');
  expect(await createImageBitmap(file)).toMatchObject({ width, height });
});

test('a browser that cannot tell whether a picture moves sends it as a still one', async () => {
  vi.stubGlobal('ImageDecoder', undefined);
  const moving = new Blob([drawMoving()], { type: 'image/gif' });
  // The stub must be in place until the redrawing has ended, and is removed even on failure,
  // because other tests here need the real decoder.
  const { file } = await redrawPicture(moving, {}).finally(() => vi.unstubAllGlobals());
  expect([file.type, (await quartersOf(file)).colors]).toEqual(['image/jpeg', QUARTERS]);
});

test('a long screenshot stays wide enough to read', async () => {
  const screenshot = await draw(1024, 16384).convertToBlob();
  const { file, width, height } = await redrawPicture(screenshot, {});
  // 1024 × 16384 is four times the 2048 × 2048 pixels allowed, so both sides are scaled by √(1/4)
  // = 0.5. Being scaled also turns the PNG into a JPEG.
  expect({ width, height, type: file.type }).toEqual({ width: 512, height: 8192, type: 'image/jpeg' });
  expect((await quartersOf(file)).colors).toEqual(QUARTERS);
});

test('fails with a message when the file is not a picture', async () => {
  const area = { left: 0, top: 0, width: 1, height: 1 };
  // The type claims a PNG, but neither the bitmap nor the image element can decode the text, so
  // the message from `texts` is what arrives.
  await expect(cropPicture(new Blob(['text'], { type: 'image/png' }), area)).rejects.toThrow('打不开');
});
