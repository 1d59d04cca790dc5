/*
 * Decodes the pictures of a movie and paints single frames of it. The sprites are drawn in their
 * order in the file, so later ones cover earlier ones. A sprite with a mask is first combined with
 * it on a separate canvas; both ways end in `drawSprite`, which draws the picture and then the
 * shapes on top. Whoever opens the pictures has to close them once no more frames are to be drawn.
 */
import type { MovieFile, MovieShape, Sprite, SpriteFrame } from './movie_format.ts';

type Canvas = OffscreenCanvasRenderingContext2D;

/** A movie with decoded pictures. */
export interface DrawnMovie extends Pick<MovieFile, 'width' | 'height' | 'frameRate' | 'frameCount'> {
  readonly sprites: readonly Sprite[];
  /**
   * By image name. Names whose bytes could not be decoded are absent, and their sprites are drawn
   * without a picture.
   */
  readonly pictures: ReadonlyMap<string, ImageBitmap>;
}

export async function openPictures({ images, ...movie }: MovieFile): Promise<DrawnMovie> {
  const pictures = new Map<string, ImageBitmap>();
  await Promise.all(
    [...images].map(async ([name, bytes]) => {
      const blob = new Blob([bytes as Uint8Array<ArrayBuffer>]);
      // A failed decode becomes null here, because a single rejection would make `Promise.all`
      // reject for the whole movie.
      const picture = await createImageBitmap(blob).catch(() => null); // for example a sound
      if (picture) pictures.set(name, picture);
    }),
  );
  return { ...movie, pictures };
}

/**
 * A closed bitmap makes `drawImage` throw, so the movie cannot be drawn after this.
 */
export function closePictures({ pictures }: DrawnMovie): void {
  for (const picture of pictures.values()) picture.close();
}

/** Draws one frame, scaled to the canvas. */
export function drawMovieFrame(canvas: Canvas, movie: DrawnMovie, at: number): void {
  // The width alone decides the scale for both axes: 80 pixels for a movie 40 wide give 2.
  const scale = canvas.canvas.width / movie.width;
  // This clears the pixels and also all drawing state, so the smoothing quality has to be set
  // after it.
  canvas.reset();
  canvas.imageSmoothingQuality = 'low';
  // Collected before drawing, since a mask may come after the sprites that name it.
  const masks = new Map(movie.sprites.flatMap((sprite) => (isMask(sprite) ? [[sprite.image, sprite]] : [])));
  for (const sprite of movie.sprites) {
    const frame = sprite.frames[at];
    if (!frame || frame.alpha <= 0 || isMask(sprite)) continue;
    // When no sprite has the mask's name, the sprite is drawn unmasked.
    const mask = sprite.mask === null ? undefined : masks.get(sprite.mask);
    if (mask) drawMasked(canvas, movie, { sprite, mask, at, scale });
    else drawSprite(canvas, movie.pictures.get(sprite.image), frame, scale);
  }
}

/** The ending of the image names of masks. A mask limits where other sprites are visible. */
const MASK = '.matte';
const isMask = ({ image }: Sprite) => image.endsWith(MASK);

/** Draws a sprite where its mask covers it. Combines the two on a separate canvas first. */
function drawMasked(
  canvas: Canvas,
  { pictures }: DrawnMovie,
  { sprite, mask, at, scale }: { sprite: Sprite; mask: Sprite; at: number; scale: number },
): void {
  const [frame, maskFrame] = [sprite.frames[at], mask.frames[at]];
  // A mask that is absent or invisible in this frame covers nothing, so nothing of the sprite is
  // seen.
  if (!frame || !maskFrame || maskFrame.alpha <= 0) return;
  const { width, height } = canvas.canvas;
  // It has the size of the target, so the same scale applies and the result is copied back without
  // resizing.
  const aside = new OffscreenCanvas(width, height).getContext('2d') as Canvas;
  // The mask 'm.matte' uses the picture 'm'. A mask made only of shapes has no such picture.
  drawSprite(aside, pictures.get(mask.image.slice(0, -MASK.length)), maskFrame, scale);
  // In this mode a drawing keeps only what lies over existing pixels, weakened by their opacity.
  // The mask must therefore be drawn first.
  aside.globalCompositeOperation = 'source-in';
  drawSprite(aside, pictures.get(sprite.image), frame, scale);
  canvas.drawImage(aside.canvas, 0, 0);
}

function drawSprite(
  canvas: Canvas,
  picture: ImageBitmap | undefined,
  frame: SpriteFrame,
  scale: number,
): void {
  canvas.save();
  // Scaling comes before the frame's own transform, so its offsets count in movie units: 10 at
  // scale 2 lands on pixel 20.
  canvas.scale(scale, scale);
  canvas.transform(...frame.transform);
  canvas.globalAlpha = frame.alpha;
  // Set after the transform, so the clip path is in the sprite's own coordinates and moves with
  // it.
  if (frame.clip) canvas.clip(new Path2D(frame.clip));
  if (picture) canvas.drawImage(picture, 0, 0, frame.width, frame.height);
  for (const shape of frame.shapes) drawShape(canvas, shape);
  canvas.restore();
}

function drawShape(canvas: Canvas, { outline, ...shape }: MovieShape): void {
  // Without an outline the path stays empty and nothing is drawn.
  const path = new Path2D(outline?.kind === 'path' ? outline.d : undefined);
  if (outline?.kind === 'rect') {
    const [x = 0, y = 0, width = 0, height = 0] = outline.box;
    path.roundRect(x, y, width, height, outline.radius);
  }
  if (outline?.kind === 'ellipse') {
    path.ellipse(outline.x, outline.y, outline.rx, outline.ry, 0, 0, Math.PI * 2);
  }
  canvas.save();
  // This adds to the sprite's transform, and it also scales the line width and the dashes.
  canvas.transform(...shape.transform);
  if (shape.fill) {
    canvas.fillStyle = shape.fill;
    canvas.fill(path);
  }
  if (shape.stroke && shape.strokeWidth > 0) {
    const [drawn, left, offset] = shape.dash;
    canvas.strokeStyle = shape.stroke;
    canvas.lineWidth = shape.strokeWidth;
    canvas.lineCap = shape.cap;
    canvas.lineJoin = shape.join;
    // A canvas ignores a miter limit of 0, so its default of 10 is used instead.
    canvas.miterLimit = shape.miterLimit || 10;
    // An empty list gives a solid line. A dash of [5, 6, 7] draws 5, leaves out 6 and starts 7
    // into that pattern.
    canvas.setLineDash(drawn > 0 || left > 0 ? [drawn, left] : []);
    canvas.lineDashOffset = offset;
    canvas.stroke(path);
  }
  canvas.restore();
}
