/** Repairs a text whose UTF-8 bytes were read as characters: 'Ã©' becomes 'é'. Returns any other text unchanged. */
export function repairContentText(text: string): string {
  if (!/[\u00c0-\u00ff]/.test(text)) return text;
  const bytes = Uint8Array.from(text, (character) => character.charCodeAt(0));
  if (bytes.some((byte, at) => byte !== text.charCodeAt(at))) return text;
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return text;
  }
}
