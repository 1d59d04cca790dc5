let segmenter: Intl.Segmenter | undefined; // creating one takes longer than drawing a whole page

/** Splits a text into the characters that a person sees: a flag or a family emoji is one. */
export function charactersOf(text: string): string[] {
  segmenter ??= new Intl.Segmenter('zh', { granularity: 'grapheme' });
  return Array.from(segmenter.segment(text), ({ segment }) => segment);
}
