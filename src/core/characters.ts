const segmenter = new Intl.Segmenter('zh', { granularity: 'grapheme' });

/** The characters of a text as a person counts them: a flag or a family emoji is one. */
export function charactersOf(text: string): string[] {
  return Array.from(segmenter.segment(text), ({ segment }) => segment);
}
