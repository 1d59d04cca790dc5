import { prefersReducedMotion } from '#ui_kit/frame/reduced_motion.ts';

const GLIDE = { duration: 280, easing: 'cubic-bezier(0, 0, 0.58, 1)' };

/** People tap what they have seen this long before. */
const AIM_MS = 350;

interface Snapshot {
  readonly time: number;
  /** Where the rows lay, or were gliding to. */
  readonly places: ReadonlyMap<string, DOMRect>;
}

/** Attribute that identifies a row, wherever it stands in the list. */
export const rowKeyAttribute = 'data-row-key';

/** Animates rows that change places. */
export class RowGlide {
  private before: ReadonlyMap<string, DOMRect> = new Map();
  private frame = 0;
  /** The places before each of the latest changes, the oldest first. */
  private latest: readonly Snapshot[] = [];

  constructor(private readonly list: HTMLElement) {}

  /** Call before the rows change. */
  changing(): void {
    if (!this.list.checkVisibility({ visibilityProperty: true })) return;
    const rows = [...this.rows()];
    this.before = new Map(rows.map(([key, row]) => [key, row.getBoundingClientRect()]));
    const places = new Map(rows.map(([key, row]) => [key, row.parentElement!.getBoundingClientRect()]));
    const time = performance.now();
    this.latest = [...this.latest.filter((one) => time - one.time < AIM_MS), { time, places }];
  }

  /** The row that lay at this height when the person aimed at it, if rows have changed places since. */
  aimedAt(y: number): string | undefined {
    const now = performance.now();
    const rows = this.rows();
    const places = this.latest.flatMap((one) => (now - one.time < AIM_MS ? [...one.places] : []));
    return places.find(([key, { top, bottom }]) => top <= y && y < bottom && rows.has(key))?.[0];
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
