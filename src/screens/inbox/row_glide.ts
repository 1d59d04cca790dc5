import { wantsStillness } from '#ui_kit/reduced_motion.ts';

const GLIDE = { duration: 280, easing: 'cubic-bezier(0, 0, 0.58, 1)' };

/** By which a list's rows are found, wherever they stand. */
export const rowKeyAttribute = 'data-row-key';

/**
 * Rows that change places glide from the old one to the new one. When the first row is out of sight, what
 * the person is reading stays where it is instead.
 */
export class RowGlide {
  private before: ReadonlyMap<string, DOMRect> = new Map();
  private frame = 0;

  constructor(private readonly list: HTMLElement) {}

  /** To be called before the rows change; they glide once they have. */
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
    if (wantsStillness()) return;
    for (const [key, row] of rows) {
      const before = this.before.get(key);
      const distance = before ? before.top - row.getBoundingClientRect().top : 0;
      if (distance === 0) continue;
      // What rises passes over the others.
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
