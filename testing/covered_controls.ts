/**
 * Finds controls of the layer in front that no finger reaches: something else lies over their middle, or they take no
 * touches. Only what stays so for a second counts. Runs in the page.
 */
export async function findCoveredControls(): Promise<string[]> {
  const CONTROLS = 'button, a[href], input, textarea, select, [role=button], [role=slider], [role=tab]';
  const UNUSED = ':disabled, [inert], [inert] *, [aria-hidden=true], [aria-hidden=true] *';
  const visibility = { opacityProperty: true, visibilityProperty: true, contentVisibilityAuto: true };

  const nameOf = (element: Element) =>
    element.getAttribute('aria-label') ||
    element.textContent?.trim().slice(0, 20) ||
    element.outerHTML.slice(0, 80);
  const boxOf = (element: Element) => element.getBoundingClientRect();
  const holds = ({ left, top, right, bottom }: DOMRect, x: number, y: number) =>
    x >= left && x <= right && y >= top && y <= bottom;
  const liesUpon = (upper: DOMRect, lower: DOMRect) =>
    holds(lower, upper.left, upper.top) && holds(lower, upper.right, upper.bottom);
  const pathTo = (element: Element | null): Element[] =>
    element ? [element, ...pathTo(element.parentElement)] : [];
  /** Something as large as the page is meant to keep touches from what lies below. */
  const isShield = ({ width, height }: DOMRect) => width * height > 0.9 * innerWidth * innerHeight;

  const problemOf = (control: Element): string | null => {
    const [box] = control.getClientRects();
    if (!box || box.width * box.height === 0 || !control.checkVisibility(visibility)) return null;
    const [x, y] = [box.left + box.width / 2, box.top + box.height / 2];
    const hit = document.elementFromPoint(x, y);
    if (!hit || control.contains(hit) || control.closest('label')?.contains(hit)) return null;
    const over = pathTo(hit).filter((element) => !element.contains(control));
    for (const outer of pathTo(control.parentElement)) {
      const { overflow } = getComputedStyle(outer);
      if (overflow === 'visible') continue;
      if (!holds(boxOf(outer), x, y)) return null; // cut off there
      // It can be scrolled out from under a bar.
      const isBar = !outer.contains(hit) || over.some((one) => getComputedStyle(one).position === 'sticky');
      if (isBar && /auto|scroll/.test(overflow)) return null;
    }
    if (getComputedStyle(control).pointerEvents === 'none') return `${nameOf(control)} takes no touches`;
    const upper = hit.closest(CONTROLS);
    const isPart = upper && liesUpon(boxOf(upper), box); // such as a button on a card that is one itself
    if (isPart || over.length === 0 || over.some((element) => isShield(boxOf(element)))) return null;
    return `${nameOf(control)} lies under ${nameOf(hit)}`;
  };
  const look = () =>
    [...document.querySelectorAll(CONTROLS)].flatMap(
      (control) => (!control.matches(UNUSED) && problemOf(control)) || [],
    );

  let found = look();
  const end = performance.now() + 1000;
  while (found.length > 0 && performance.now() < end) {
    await new Promise((resolve) => setTimeout(resolve, 50));
    const now = look();
    found = found.filter((problem) => now.includes(problem));
  }
  return found;
}
