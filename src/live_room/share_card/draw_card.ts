import { create } from 'qrcode';
import { colors, fontFamily, shade } from '#ui_kit/frame/theme.ts';
import { figureFont } from '#ui_kit/text/figures.ts';

/** The content of the card, as far as it is loaded. */
export interface CardContent {
  /** A frame of the room's video, or the cover. */
  readonly background: ImageBitmap | null;
  readonly cover: ImageBitmap | null;
  readonly title: string;
  readonly subtitle: string;
  readonly hostLine: string;
  /** The text of the QR code; empty for none. */
  readonly qrText: string;
}

/** The width and height of the card in its own units. */
const UNITS = 1280;
/** Texts shrink on cards narrower than this many CSS pixels: otherwise they would overlap the cover. */
const FULL_SIZE = 385;
const BETWEEN_LANTERNS = 900;
const QR_GROUND = '#f9f9f9';
const QR_DARK = '#111111';
const FINDER = 7;

/** Draws the card on the whole canvas. `pixelsPerPoint` is the number of canvas pixels for each CSS pixel. */
export function drawCard(canvas: HTMLCanvasElement, content: CardContent, pixelsPerPoint: number): void {
  const context = canvas.getContext('2d') as CanvasRenderingContext2D;
  context.setTransform(canvas.width / UNITS, 0, 0, canvas.width / UNITS, 0, 0);
  const point = Math.min(pixelsPerPoint / canvas.width, 1 / FULL_SIZE) * UNITS;

  context.fillStyle = colors.background;
  context.fillRect(0, 0, UNITS, UNITS);
  if (content.background) {
    context.filter = `blur(${4 * pixelsPerPoint}px)`;
    drawFromTop(context, content.background);
    context.filter = 'none';
  }
  for (const tint of ['rgb(254 44 85 / 12%)', 'rgb(0 0 0 / 16%)']) {
    context.fillStyle = tint;
    context.fillRect(0, 0, UNITS, UNITS);
  }
  drawLanterns(context);
  drawTitle(context, content, point);
  drawFramedCover(context, content.cover);
  drawLine(context, content.hostLine, { top: 750, size: 14 * point, font: figureFont });
  if (content.qrText) drawQrCode(context, content.qrText, point);
}

/** Fills the card with a picture, cropped at the bottom. */
function drawFromTop(context: CanvasRenderingContext2D, picture: ImageBitmap): void {
  const height = Math.max(UNITS, (picture.height * UNITS) / picture.width);
  const width = (picture.width * height) / picture.height;
  context.drawImage(picture, (UNITS - width) / 2, 0, width, height);
}

function drawLanterns(context: CanvasRenderingContext2D): void {
  for (const [x, length, size] of [
    [110, 150, 1],
    [235, 70, 0.7],
    [1170, 150, 1],
    [1045, 70, 0.7],
  ] as const) {
    context.save();
    context.translate(x, length);
    context.strokeStyle = 'rgb(255 217 160 / 60%)';
    context.lineWidth = 4;
    context.beginPath();
    context.moveTo(0, -length);
    context.lineTo(0, 0);
    context.stroke();
    context.scale(size, size);
    context.shadowColor = '#ff9d6b';
    context.shadowBlur = 40;
    const glow = context.createLinearGradient(0, 0, 0, 110);
    glow.addColorStop(0, '#ffd9a0');
    glow.addColorStop(1, '#ff7d6e');
    context.fillStyle = glow;
    context.beginPath();
    context.ellipse(0, 55, 58, 50, 0, 0, 2 * Math.PI);
    context.fill();
    context.shadowBlur = 0;
    context.fillStyle = '#8c3b46';
    context.fillRect(-24, 0, 48, 12);
    context.fillRect(-24, 98, 48, 12);
    context.fillRect(-3, 110, 6, 46);
    context.restore();
  }
}

function drawTitle(context: CanvasRenderingContext2D, { title, subtitle }: CardContent, point: number): void {
  drawLine(context, title, { top: 60, size: 32 * point, font: fontFamily });
  drawLine(context, subtitle, {
    top: 60 + 44 * point,
    size: 14 * point,
    font: fontFamily,
    color: colors.greyText,
    width: BETWEEN_LANTERNS,
  });
}

interface LineLook {
  top: number;
  size: number;
  font: string;
  color?: string;
  /** A longer text is made narrower. */
  width?: number;
}

function drawLine(
  context: CanvasRenderingContext2D,
  text: string,
  { top, size, font, color, width = UNITS - 80 }: LineLook,
): void {
  context.font = `600 ${size}px ${font}`;
  context.fillStyle = color ?? colors.lightText;
  context.textAlign = 'center';
  context.textBaseline = 'top';
  context.fillText(text, UNITS / 2, top, width);
}

function drawFramedCover(context: CanvasRenderingContext2D, cover: ImageBitmap | null): void {
  context.save();
  context.strokeStyle = '#ffd9a0';
  context.lineWidth = 8;
  context.fillStyle = shade(55);
  context.beginPath();
  context.roundRect(440, 280, 400, 460, 28);
  context.fill();
  context.stroke();
  context.beginPath();
  context.roundRect(450, 320, 380, 380, 16);
  context.clip();
  if (cover) {
    const side = Math.min(cover.width, cover.height);
    const [x, y] = [(cover.width - side) / 2, (cover.height - side) / 2];
    context.drawImage(cover, x, y, side, side, 450, 320, 380, 380);
  }
  context.restore();
}

/** Draws the code with round dots. The three corner marks stay square: cameras find the code by them. */
function drawQrCode(context: CanvasRenderingContext2D, text: string, point: number): void {
  const { modules } = create(text, { errorCorrectionLevel: 'L' });
  const { size } = modules;
  const [left, top, side] = [480, 880, 320];
  context.fillStyle = QR_GROUND;
  context.fillRect(left, top, side, side);
  context.strokeStyle = colors.greyText;
  context.lineWidth = point;
  context.strokeRect(left, top, side, side);

  const dot = (side - 20) / size;
  context.fillStyle = QR_DARK;
  for (let row = 0; row < size; row++) {
    for (let column = 0; column < size; column++) {
      if (!modules.get(row, column)) continue;
      const [x, y] = [left + 10 + column * dot, top + 10 + row * dot];
      const atEdge = (place: number) => place < FINDER || place >= size - FINDER;
      const inFinder = atEdge(row) && atEdge(column) && !(row >= FINDER && column >= FINDER);
      context.beginPath();
      if (inFinder) context.rect(x, y, dot + 0.3, dot + 0.3);
      else context.arc(x + dot / 2, y + dot / 2, dot / 2, 0, 2 * Math.PI);
      context.fill();
    }
  }
}
