const steps: Partial<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

/** Lets the arrow keys move through tabs and radio buttons, and choose the next one. Returns whether it did. */
export function chooseByArrow(event: KeyboardEvent): boolean {
  const step = steps[event.key];
  const from = event.target;
  if (!step || event.ctrlKey || event.altKey || event.metaKey || event.shiftKey) return false;
  if (!(from instanceof Element) || !from.matches('[role=tab], [role=radio]')) return false;
  const role = from.getAttribute('role');
  const group = from.closest('[role=tablist], [role=radiogroup]');
  const all = [...(group?.querySelectorAll<HTMLElement>(`[role=${role}]:enabled`) ?? [])];
  const next = all.at((all.indexOf(from as HTMLElement) + step) % all.length);
  if (!next || next === from) return false;
  event.preventDefault(); // prevents scrolling
  next.focus();
  next.click();
  return true;
}
