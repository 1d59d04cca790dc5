let segmenter: Intl.Segmenter | undefined; // making one takes longer than drawing a whole page

/** The characters of a text as a person counts them: a flag or a family emoji is one. */
export function charactersOf(text: string): string[] {
  segmenter ??= new Intl.Segmenter('zh', { granularity: 'grapheme' });
  return Array.from(segmenter.segment(text), ({ segment }) => segment);
}
