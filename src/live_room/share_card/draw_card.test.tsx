/*
 * Draws cards on a real canvas and checks their pixels: the QR code is readable, a long subtitle
 * stays off the left lantern, and the cover lands in its frame.
 */
import readQrCode from 'jsqr';
import { expect, test } from 'vitest';
import { type CardContent, drawCard } from './draw_card.ts';

/**
 * With the 2 pixels per point passed to `drawCard`, 770 pixels are 385 CSS pixels, the narrowest
 * card on which texts are not shrunk.
 */
const SIDE = 770;

async function picture(color: string): Promise<ImageBitmap> {
  const canvas = new OffscreenCanvas(90, 160);
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
  context.fillStyle = color;
  context.fillRect(0, 0, 90, 160);
  return createImageBitmap(canvas);
}

function draw(content: Partial<CardContent>): ImageData {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = SIDE;
  // Everything is empty by default, so a test names just the part it looks at.
  const nothing = { background: null, cover: null, title: '', subtitle: '', hostLine: '', qrText: '' };
  drawCard(canvas, { ...nothing, ...content }, 2);
  return (canvas.getContext('2d') as CanvasRenderingContext2D).getImageData(0, 0, SIDE, SIDE);
}

test("the card's code can be scanned and leads to the room", async () => {
  const background = await picture('#335577');
  const { data } = draw({ background, qrText: 'https://a.example/rooms?id=9005&from=卡片' });
  expect(readQrCode(data, SIDE, SIDE)?.data).toBe('https://a.example/rooms?id=9005&from=卡片');
});

test('a long line keeps clear of the lanterns', () => {
  const leftEdge = ({ data }: ImageData) => {
    // Cuts the first 110 pixels, 440 bytes, from each row. They are about 183 of the card's 1280
    // units, while a subtitle held to 900 units starts at 190.
    const rows = Array.from({ length: SIDE }, (_, row) =>
      data.subarray(4 * SIDE * row, 4 * (SIDE * row + 110)),
    );
    return rows.map((row) => row.join());
  };
  const long = '晚风里的小灯笼匠人呀正在廊灯直播，扫码就能进来';
  expect(leftEdge(draw({ subtitle: long }))).toEqual(leftEdge(draw({})));
});

test('shows the cover in the middle', async () => {
  const { data } = draw({ cover: await picture('#00ff00') });
  // The cover spans 320 to 700 units downwards, so its centre is at 510: row 307 of 770, column
  // 385, four bytes a pixel.
  const middle = 4 * (Math.round((SIDE * 510) / 1280) * SIDE + SIDE / 2);
  expect([...data.slice(middle, middle + 3)]).toEqual([0, 255, 0]);
});
