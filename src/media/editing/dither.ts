import type { Palette } from 'gifenc';

/**
 * Maps each pixel to a colour of the palette. The difference is spread over the pixels beside and below it
 * (Floyd–Steinberg dithering), so that gradients stay smooth. Runs for millions of pixels: no arrays or functions are
 * made for each.
 */
export function dither({ data, width, height }: ImageData, palette: Palette): Uint8Array {
  const chosen = new Uint8Array(width * height);
  /** Colour differences carried into this line and the next, with one extra pixel at both ends. */
  let here = new Float32Array((width + 2) * 3);
  let below = new Float32Array((width + 2) * 3);
  const wanted = new Float64Array(3);
  const colors = Uint8Array.from(palette.flatMap((color) => color.slice(0, 3)));
  const nearest = nearestIn(colors);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const pixel = (y * width + x) * 4;
      const error = (x + 1) * 3;
      for (let part = 0; part < 3; part++) {
        wanted[part] = Math.min(255, Math.max(0, data[pixel + part]! + here[error + part]!));
      }
      const index = nearest(wanted[0]!, wanted[1]!, wanted[2]!);
      chosen[y * width + x] = index;
      for (let part = 0; part < 3; part++) {
        const lacks = wanted[part]! - colors[index * 3 + part]!;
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
function nearestIn(colors: Uint8Array): (red: number, green: number, blue: number) => number {
  const known = new Int16Array(1 << 15).fill(-1);
  return (red, green, blue) => {
    const key = ((red >> 3) << 10) | ((green >> 3) << 5) | (blue >> 3);
    if (known[key]! < 0) {
      let least = Number.POSITIVE_INFINITY;
      for (let at = 0; at < colors.length; at += 3) {
        const distance =
          (colors[at]! - red) ** 2 + (colors[at + 1]! - green) ** 2 + (colors[at + 2]! - blue) ** 2;
        if (distance < least) {
          least = distance;
          known[key] = at / 3;
        }
      }
    }
    return known[key]!;
  };
}
