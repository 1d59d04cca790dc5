import type { AlphaVideoLayout, Area } from './alpha_video_layout.ts';

/**
 * Draws videos with transparency: combines the colour half and the alpha half of each frame. The processor
 * does this in a few milliseconds. A graphics card would be faster, but without one WebGL takes hundreds of
 * milliseconds.
 */
export class VideoDrawing {
  private readonly image: ImageData;
  private readonly drawn: Uint32Array;
  private pixels = new Uint8Array();
  private next: readonly [VideoFrame, AlphaVideoLayout] | undefined;
  private busy = false;

  constructor(private readonly context: OffscreenCanvasRenderingContext2D) {
    const { width, height } = context.canvas;
    this.image = context.createImageData(width, height);
    this.drawn = new Uint32Array(this.image.data.buffer);
  }

  /** Draws a frame and closes it. Skips frames that are outdated by the time the last one is drawn. */
  async show(frame: VideoFrame, layout: AlphaVideoLayout): Promise<void> {
    this.release();
    this.next = [frame, layout];
    if (this.busy) return;
    this.busy = true;
    while (this.next) {
      const [frame, layout] = this.next;
      this.next = undefined;
      await this.draw(frame, layout).catch((error) => console.warn('a video could not be drawn', error));
      frame.close();
    }
    this.busy = false;
  }

  release(): void {
    this.next?.[0].close();
    this.next = undefined;
  }

  private async draw(frame: VideoFrame, { colors, alpha }: AlphaVideoLayout): Promise<void> {
    const format = { format: 'RGBA' } as const;
    const { width: videoWidth, height: videoHeight } = frame.visibleRect ?? frame.codedRect!;
    const size = frame.allocationSize(format);
    if (this.pixels.length !== size) this.pixels = new Uint8Array(size);
    await frame.copyTo(this.pixels, format);
    const { pixels, drawn } = this;
    const { width, height } = this.image;
    const video = new Uint32Array(pixels.buffer);
    const across = (area: Area) => placesOf(width, area[0] * videoWidth, area[2] * videoWidth);
    const down = (area: Area) => placesOf(height, area[1] * videoHeight, area[3] * videoHeight);
    const [colorColumns, alphaColumns] = [across(colors), across(alpha)];
    const [colorRows, alphaRows] = [down(colors), down(alpha)];
    for (let y = 0, at = 0; y < height; y++) {
      const colorRow = colorRows[y]! * videoWidth;
      const alphaRow = alphaRows[y]! * videoWidth;
      for (let x = 0; x < width; x++, at++) {
        const seen = pixels[(alphaRow + alphaColumns[x]!) * 4]!;
        // Compression turns black into a very dark grey.
        drawn[at] = seen < 4 ? 0 : (video[colorRow + colorColumns[x]!]! & 0xffffff) | (seen << 24);
      }
    }
    this.context.putImageData(this.image, 0, 0);
  }
}

/** Maps each of `count` drawn pixels to its column or row in the video. */
function placesOf(count: number, start: number, length: number): Uint16Array {
  return Uint16Array.from({ length: count }, (_, at) => Math.floor(start + ((at + 0.5) * length) / count));
}
