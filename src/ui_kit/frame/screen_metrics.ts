import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import './stage.css';
import { removeCaret } from '../text/remove_caret.ts';
import { colors, fontFamily, textSizes } from './theme.ts';

interface Insets {
  readonly top: number;
  readonly bottom: number;
}

export interface ScreenMetrics {
  /** In logical pixels. 0 while unknown. */
  readonly width: number;
  readonly height: number;
  /** The areas that the device covers at the top and the bottom: a camera, the home indicator. */
  readonly insets: Insets;
  /** The height that the on-screen keyboard covers at the bottom. */
  readonly keyboard: number;
}

const holder = new ValueHolder<ScreenMetrics>({
  width: globalThis.innerWidth ?? 0,
  height: globalThis.innerHeight ?? 0,
  insets: { top: 0, bottom: 0 },
  keyboard: 0,
});

/** The size of the application's screen. In a wide window that is the stage, not the window. */
export const screenMetrics: ReadonlySignal<ScreenMetrics> = holder;

/**
 * Makes an element the application's screen: it gets a phone's shape in a wide window, and its size is kept in
 * `screenMetrics`. Style sheets inside can use the theme's colours (`--accent` and so on) and text sizes
 * (`--text-body`), the insets (`--inset-top`) and the keyboard's height (`--keyboard`). Returns the function that
 * ends it.
 */
export function openScreen(stage: HTMLElement): () => void {
  const scope = new Scope();
  const measure = () => {
    const before = holder.peek();
    const next = measured(stage);
    const opens = before.keyboard === 0 || before.height !== next.height; // or the phone was turned above it
    const field = focusedField(stage);
    // An open keyboard gets higher by a line of suggestions. Whoever has scrolled away from the field then stays there.
    const shows = next.keyboard > 0 && field && (opens || isInSight(field));
    stage.style.setProperty('--keyboard', `${next.keyboard}px`);
    if (JSON.stringify(next) === JSON.stringify(before)) return;
    holder.value = next;
    if (shows) field.scrollIntoView({ block: 'nearest' });
  };
  stage.classList.add('stage');
  const variables = [
    ...Object.entries(colors).map(([name, color]) => `--${name}: ${color};`),
    ...Object.entries(textSizes).map(([name, size]) => `--text-${name}: ${size}px;`),
  ];
  stage.style.cssText += `${variables.join('')} font-family: ${fontFamily}`;
  const sizes = new ResizeObserver(measure);
  sizes.observe(stage);
  scope.own(() => sizes.disconnect());
  const viewport = window.visualViewport;
  for (const event of ['resize', 'scroll']) {
    viewport?.addEventListener(event, measure, { signal: scope.signal });
  }
  for (const event of ['focusout', 'click']) {
    stage.addEventListener(event, removeCaret, { capture: true, signal: scope.signal });
  }
  measure();
  return () => scope.release();
}

function measured(stage: HTMLElement): ScreenMetrics {
  const style = getComputedStyle(stage);
  const inset = (side: string) => Number.parseFloat(style.getPropertyValue(`--inset-${side}`)) || 0;
  return {
    width: stage.clientWidth,
    height: stage.clientHeight,
    insets: { top: inset('top'), bottom: inset('bottom') },
    keyboard: coveredByKeyboard(stage),
  };
}

/** An open keyboard shrinks the visual viewport. So does zooming, which is ignored. */
function coveredByKeyboard(stage: HTMLElement): number {
  const visible = window.visualViewport;
  if (!visible || visible.scale > 1.01) return 0;
  const bottom = stage.getBoundingClientRect().bottom;
  return Math.max(0, Math.round(bottom - visible.offsetTop - visible.height));
}

/** The focused field, with its label. */
function focusedField(stage: HTMLElement): Element | null {
  const field = stage.querySelector('input:focus, textarea:focus');
  return field?.closest('label') ?? field;
}

function isInSight(element: Element): boolean {
  const { left, top, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}

const MAX_LAYOUT_WIDTH = 520;
/** The width of the screen in the design. */
const DESIGN_WIDTH = 428;

/** The screen's width, limited to that of a large phone, so that a tablet uses the same layout. */
export function cappedScreenWidth(): number {
  return Math.min(screenMetrics.value.width, MAX_LAYOUT_WIDTH);
}

/** The height of a banner with proportions 75:22 and a margin of 10 on each side. */
export function scaleToDesignWidth(): number {
  return (cappedScreenWidth() - 20) / (75 / 22);
}

/** Scales a length of the design by the shorter side of the screen. */
export function scaleByShorterSide(length: number): number {
  const { width, height } = screenMetrics.value;
  return (length * Math.min(width, height)) / DESIGN_WIDTH;
}

/** The height of the last row of a live room's header, in which the room's offers stand. */
export const OFFERS_HEIGHT = 64;

/** The height of a live room's header: the top inset, a bar that shrinks on narrow screens, and two rows. */
export function headerBarHeight(): number {
  const bar = Math.min(scaleByShorterSide(56), 56);
  return screenMetrics.value.insets.top + bar + 30 + OFFERS_HEIGHT;
}

/** The width of dialogs, forms and wide buttons. */
export function computeDialogWidth(): number {
  const { width } = screenMetrics.value;
  if (width <= 0) return 280;
  return width < 320 ? width - 40 : cappedScreenWidth() * 0.9;
}

/** Scales a length of a grid, whose design is 375 wide. */
export function scaleByDesignWidth(length: number): number {
  return (length * cappedScreenWidth()) / 375;
}

/** The number of columns in a grid of cards. */
export function gridColumnsForWidth(): number {
  return Math.max(1, Math.round(screenMetrics.value.width / 200));
}
