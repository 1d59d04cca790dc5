/**
 * Finds visible parts of buttons where a tap would hit the invisible touch area of another button. A small
 * button that lies on a larger one may take taps around it. Runs in the page.
 */
export function findStolenTaps(): string[] {
  const STEPS = [0.1, 0.3, 0.5, 0.7, 0.9];
  const nameOf = (element: Element) =>
    element.getAttribute('aria-label') ?? element.textContent?.trim().slice(0, 20) ?? element.className;
  const holds = ({ left, top, right, bottom }: DOMRect, x: number, y: number) =>
    x >= left && x <= right && y >= top && y <= bottom;
  const stolen = new Set<string>();
  for (const button of document.querySelectorAll('.pressable:not([inert] *, [aria-hidden=true] *)')) {
    for (const seen of button.getClientRects()) {
      for (const [right, down] of STEPS.flatMap((right) => STEPS.map((down) => [right, down] as const))) {
        const [x, y] = [seen.left + seen.width * right, seen.top + seen.height * down];
        const hit = document.elementFromPoint(x, y)?.closest('.pressable');
        if (!hit || hit === button) continue;
        const shown = [...hit.getClientRects()];
        const upon = shown.every(
          (part) => holds(seen, part.left, part.top) && holds(seen, part.right, part.bottom),
        );
        if (!upon && !shown.some((part) => holds(part, x, y))) {
          stolen.add(`${nameOf(button)}: taken by ${nameOf(hit)}`);
        }
      }
    }
  }
  return [...stolen];
}
