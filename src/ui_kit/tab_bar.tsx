import { useSignalEffect } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import type { PagePosition } from './page_position.ts';
import { Pressable } from './pressable.tsx';
import './tab_bar.css';

export interface TabBarProps {
  pages: PagePosition;
  tabs: readonly ComponentChildren[];
  /** Shares the whole width among the tabs. */
  stretched?: boolean;
  /** The tab of the page already shown was pressed. */
  onPressAgain?: (index: number) => void;
}

/** One tab a page, and a mark below them that moves with the pages. */
export function TabBar({ pages, tabs, stretched, onPressAgain }: TabBarProps) {
  const bar = useRef<HTMLDivElement>(null);
  const mark = useRef<HTMLDivElement>(null);
  const index = pages.index.value;

  const placeMark = (between: number) => {
    if (!bar.current || !mark.current) return;
    const all = bar.current.querySelectorAll<HTMLElement>('.tab');
    const middle = (at: number) => {
      const tab = all[Math.min(Math.max(at, 0), all.length - 1)];
      return tab ? tab.offsetLeft + tab.offsetWidth / 2 : 0;
    };
    const left = Math.floor(between);
    const share = between - left;
    const x = middle(left) * (1 - share) + middle(left + 1) * share;
    // It stretches on its way and is itself again when it arrives.
    mark.current.style.transform = `translateX(${x}px) scaleX(${1 + 3 * share * (1 - share)})`;
  };
  useSignalEffect(() => placeMark(pages.between.value));
  useLayoutEffect(() => placeMark(pages.between.peek()), [tabs.length]);
  useLayoutEffect(() => {
    const tab = bar.current?.querySelectorAll<HTMLElement>('.tab')[index];
    if (!bar.current || !tab) return;
    const left = tab.offsetLeft - (bar.current.clientWidth - tab.offsetWidth) / 2;
    bar.current.scrollTo({ left, behavior: 'smooth' });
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
          {tab}
        </Pressable>
      ))}
      <div ref={mark} class="mark" />
    </div>
  );
}
