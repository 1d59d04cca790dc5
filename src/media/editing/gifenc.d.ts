declare module 'gifenc' {
  export type Palette = readonly (readonly number[])[];

  /** Finds the palette that represents the colours of an RGBA picture best. */
  export function quantize(pixels: Uint8ClampedArray, most: number): Palette;

  export function GIFEncoder(): {
    writeFrame(
      colours: Uint8Array,
      width: number,
      height: number,
      options: { palette: Palette; delay: number },
    ): void;
    finish(): void;
    bytes(): Uint8Array<ArrayBuffer>;
  };
}
