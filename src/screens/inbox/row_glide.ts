import { prefersReducedMotion } from '#ui_kit/frame/reduced_motion.ts';

const GLIDE = { duration: 280, easing: 'cubic-bezier(0, 0, 0.58, 1)' };

/** Attribute that identifies a row, wherever it stands in the list. */
export const rowKeyAttribute = 'data-row-key';

/** Animates rows that change places. */
export class RowGlide {
  private before: ReadonlyMap<string, DOMRect> = new Map();
  private frame = 0;

  constructor(private readonly list: HTMLElement) {}

  /** Call before the rows change. */
  changing(): void {
    if (!this.list.checkVisibility({ visibilityProperty: true })) return;
    this.before = new Map([...this.rows()].map(([key, row]) => [key, row.getBoundingClientRect()]));
  }

  /** Call after the rows have changed. The animation starts once the list has put them in their places. */
  changed(): void {
    cancelAnimationFrame(this.frame);
    this.frame = requestAnimationFrame(() => this.glide());
  }

  release(): void {
    cancelAnimationFrame(this.frame);
  }

  private glide(): void {
    const places = this.before;
    this.before = new Map();
    if (prefersReducedMotion()) return;
    for (const [key, row] of this.rows()) {
      const before = places.get(key);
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

  private rows(): ReadonlyMap<string, HTMLElement> {
    const rows = this.list.querySelectorAll<HTMLElement>(`[${rowKeyAttribute}]`);
    return new Map([...rows].map((row) => [row.getAttribute(rowKeyAttribute) ?? '', row]));
  }
}
