import type { Palette } from 'gifenc';

/**
 * Maps each pixel to a colour of the palette. The difference is spread over the pixels beside and below it
 * (Floyd–Steinberg dithering), so that gradients stay smooth.
 */
export function dither({ data, width, height }: ImageData, palette: Palette): Uint8Array {
  const chosen = new Uint8Array(width * height);
  /** Colour differences carried into this line and the next, with one extra pixel at both ends. */
  let here = new Float32Array((width + 2) * 3);
  let below = new Float32Array((width + 2) * 3);
  const nearest = nearestIn(palette);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const pixel = (y * width + x) * 4;
      const error = (x + 1) * 3;
      const wanted = [0, 1, 2].map((part) =>
        Math.min(255, Math.max(0, data[pixel + part]! + here[error + part]!)),
      );
      const index = nearest(wanted[0]!, wanted[1]!, wanted[2]!);
      chosen[y * width + x] = index;
      for (let part = 0; part < 3; part++) {
        const lacks = wanted[part]! - palette[index]![part]!;
        here[error + 3 + part]! += (lacks * 7) / 16;
        below[error - 3 + part]! += (lacks * 3) / 16;
        below[error + part]! += (lacks * 5) / 16;
        below[error + 3 + part]! += lacks / 16;
      }
    }
    [here, below] = [below, here.fill(0)];
  }
  return chosen;
}

/** Finds the nearest palette colour. Caches the result for colours that differ only in their lowest bits. */
function nearestIn(palette: Palette): (red: number, green: number, blue: number) => number {
  const known = new Int16Array(1 << 15).fill(-1);
  return (red, green, blue) => {
    const key = ((red >> 3) << 10) | ((green >> 3) << 5) | (blue >> 3);
    if (known[key]! < 0) {
      let least = Number.POSITIVE_INFINITY;
      for (const [index, [r, g, b]] of palette.entries()) {
        const distance = (r! - red) ** 2 + (g! - green) ** 2 + (b! - blue) ** 2;
        if (distance < least) [least, known[key]] = [distance, index];
      }
    }
    return known[key]!;
  };
}
