declare module 'gifenc' {
  export type Palette = readonly (readonly number[])[];

  /** The colours that stand best for those of an RGBA picture. */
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
