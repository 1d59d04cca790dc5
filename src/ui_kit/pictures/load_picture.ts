/** Preloads a picture. Resolves once it can be shown without a delay. */
export function loadPicture(url: string): Promise<void> {
  const picture = new Image();
  picture.src = url;
  return picture.decode();
}
