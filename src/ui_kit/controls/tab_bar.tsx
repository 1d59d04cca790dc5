import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { scrollBehavior } from '../frame/reduced_motion.ts';
import type { PagePosition } from '../pager/page_position.ts';
import { Pressable } from './pressable.tsx';
import './tab_bar.css';

interface TabBarProps {
  pages: PagePosition;
  tabs: readonly ComponentChildren[];
  /** The tabs share the whole width. */
  stretched?: boolean;
  /** Called when the tab of the current page is pressed. */
  onPressAgain?: (index: number) => void;
}

/** A tab for each page of a `Pager`, with an underline that moves with the pages. */
export function TabBar({ pages, tabs, stretched, onPressAgain }: TabBarProps) {
  const bar = useRef<HTMLDivElement>(null);
  const mark = useRef<HTMLDivElement>(null);
  const index = pages.index.value;

  const placeMark = (between: number) => {
    const labels = bar.current?.querySelectorAll<HTMLElement>('.tab-label');
    if (!labels?.length || !mark.current) return;
    const label = (at: number) => labels[Math.min(Math.max(at, 0), labels.length - 1)]!;
    const [one, next] = [label(Math.floor(between)), label(Math.floor(between) + 1)];
    const share = between - Math.floor(between);
    const part = (from: number, to: number) => from + (to - from) * share;
    const left = (of: HTMLElement) => of.offsetLeft + of.parentElement!.offsetLeft;
    mark.current.style.transform = `translateX(${part(left(one), left(next))}px)`;
    mark.current.style.width = `${part(one.offsetWidth, next.offsetWidth)}px`;
  };
  useLayoutEffect(() => {
    // Before the first frame, asking for places would lay out the page once more.
    let laidOut = false;
    // A label may change its width: a count, a badge, a loaded font. Stretched tabs move with the bar's width.
    const sizes = new ResizeObserver(() => {
      laidOut = true;
      placeMark(pages.between.peek());
    });
    for (const part of [bar.current!, ...bar.current!.querySelectorAll('.tab-label')]) sizes.observe(part);
    const end = pages.between.subscribe((between) => laidOut && placeMark(between));
    return () => {
      end();
      sizes.disconnect();
    };
  }, [pages, tabs.length]);
  useLayoutEffect(() => {
    const tab = bar.current?.querySelectorAll<HTMLElement>('.tab')[index];
    if (!bar.current || !tab) return;
    const left = tab.offsetLeft - (bar.current.clientWidth - tab.offsetWidth) / 2;
    bar.current.scrollTo({ left, behavior: scrollBehavior() });
  }, [index]);

  return (
    <div ref={bar} class={stretched ? 'tab-bar stretched' : 'tab-bar'} role="tablist">
      {tabs.map((tab, at) => (
        <Pressable
          key={at}
          class="tab"
          role="tab"
          selected={at === index}
          onPress={() => (at === index ? onPressAgain?.(at) : pages.goTo(at))}
        >
          <span class="tab-label">{tab}</span>
        </Pressable>
      ))}
      <div ref={mark} class="mark" />
    </div>
  );
}
