/**
 * Removes the caret that the browser leaves behind when a field loses the focus or is removed, and where a finger
 * taps on text. Otherwise the browser looks through the page for the caret's new place in every frame, which takes
 * a slow phone several milliseconds. A selected text stays selected.
 */
export function removeCaret(): void {
  const selection = getSelection();
  if (selection?.type !== 'None' && selection?.isCollapsed && !isTyping()) selection.removeAllRanges();
}

const isTyping = () => document.activeElement?.matches('input, textarea') ?? false;
