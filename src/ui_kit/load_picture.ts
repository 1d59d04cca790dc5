/** Ends once the picture can be shown without a wait. */
export function loadPicture(url: string): Promise<void> {
  const picture = new Image();
  picture.src = url;
  return picture.decode();
}
