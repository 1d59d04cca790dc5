/** Ignores the click that ends the current press, also on a layer that has opened under the finger. */
export function ignoreClickOfThisPress(): void {
  const over = new AbortController();
  const options = { capture: true, signal: over.signal };
  const ignore = (event: PointerEvent) => {
    if (event.pointerId < 0) return; // from the keyboard
    event.stopPropagation();
    over.abort();
  };
  addEventListener('click', ignore, options);
  addEventListener('pointerdown', () => over.abort(), options); // some presses end without a click
}
