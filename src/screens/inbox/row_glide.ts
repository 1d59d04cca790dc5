import { prefersReducedMotion } from '#ui_kit/frame/reduced_motion.ts';

const GLIDE = { duration: 280, easing: 'cubic-bezier(0, 0, 0.58, 1)' };

/** Attribute that identifies a row, wherever it stands in the list. */
export const rowKeyAttribute = 'data-row-key';

/**
 * Animates rows that change places. When the first row is out of sight, the list scrolls instead, so that the
 * rows being read stay where they are.
 */
export class RowGlide {
  private before: ReadonlyMap<string, DOMRect> = new Map();
  private frame = 0;

  constructor(private readonly list: HTMLElement) {}

  /** Call before the rows change; the animation starts after the change. */
  changing(firstKey: string | undefined): void {
    if (!this.list.checkVisibility({ visibilityProperty: true })) return;
    cancelAnimationFrame(this.frame);
    this.before = new Map([...this.rows()].map(([key, row]) => [key, row.getBoundingClientRect()]));
    this.frame = requestAnimationFrame(() => this.glide(firstKey));
  }

  release(): void {
    cancelAnimationFrame(this.frame);
  }

  private glide(firstKey: string | undefined): void {
    const rows = this.rows();
    this.holdPlace(rows, firstKey);
    if (prefersReducedMotion()) return;
    for (const [key, row] of rows) {
      const before = this.before.get(key);
      const distance = before ? before.top - row.getBoundingClientRect().top : 0;
      if (distance === 0) continue;
      // A rising row passes over the others.
      const zIndex = distance > 0 ? 1 : 0;
      row.animate(
        [
          { transform: `translateY(${distance}px)`, zIndex },
          { transform: 'none', zIndex },
        ],
        GLIDE,
      );
    }
  }

  private holdPlace(rows: ReadonlyMap<string, HTMLElement>, firstKey: string | undefined): void {
    const top = this.list.getBoundingClientRect().top;
    const [first] = this.before.values();
    if (!first || first.top >= top) return;
    for (const [key, { top: was, bottom }] of this.before) {
      const row = rows.get(key);
      if (bottom <= top || key === firstKey || !row) continue;
      const scroller = row.closest('[data-virtuoso-scroller]');
      if (scroller) scroller.scrollTop += row.getBoundingClientRect().top - was;
      return;
    }
  }

  private rows(): ReadonlyMap<string, HTMLElement> {
    const rows = this.list.querySelectorAll<HTMLElement>(`[${rowKeyAttribute}]`);
    return new Map([...rows].map((row) => [row.getAttribute(rowKeyAttribute) ?? '', row]));
  }
}
