/**
 * Takes `focusout` and `click` events. Removes the caret that the browser leaves behind when a field loses the focus
 * or is removed, and where a finger taps on text. Otherwise the browser looks through the page for the caret's new
 * place in every frame, which takes a slow phone several milliseconds. A selected text stays selected.
 */
export function removeCaret({ target }: Event): void {
  if (!(target as Element).closest('input, textarea, .selectable')) return;
  const typing = document.activeElement?.matches('input, textarea');
  const selection = getSelection();
  if (!typing && selection?.isCollapsed) selection.removeAllRanges(); // also one that is out of sight
}
