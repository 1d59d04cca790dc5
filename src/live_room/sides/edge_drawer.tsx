import type { ComponentChildren } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import type { ValueHolder } from '#core/value_holder.ts';
import { useDrag } from '#ui_kit/controls/follow_drag.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import './edge_drawer.css';
import { texts } from '../texts.ts';

interface EdgeDrawerProps {
  side: 'left' | 'right';
  /** Whether the drawer is closed. Kept by the room, which outlives the drawer. */
  pushedAway: ValueHolder<boolean>;
  /** Opens the drawer, because something in it must be visible now. */
  needed?: boolean;
  children: ComponentChildren;
}

/** A drawer at the edge of the picture. A swipe over the edge closes it, a small tab opens it again. */
export function EdgeDrawer({ side, pushedAway, needed, children }: EdgeDrawerProps) {
  const content = useRef<HTMLDivElement>(null);
  const away = pushedAway.value;
  const put = (aside: boolean) => {
    pushedAway.value = aside;
  };
  useDrag(content, {
    axis: 'x',
    backwards: side === 'left',
    ended: (_, speed) => speed.x !== 0 && put(speed.x > 0 === (side === 'right')),
  });
  useEffect(() => {
    if (needed) put(false);
  }, [needed]);
  return (
    <div class={away ? `edge-drawer ${side} away` : `edge-drawer ${side}`}>
      <div ref={content} class="content" inert={away}>
        {children}
      </div>
      <div class="tab" inert={!away}>
        <Pressable label={texts.expand} onPress={() => put(false)}>
          <Icon name={side === 'right' ? 'back' : 'forward'} size={12} />
        </Pressable>
      </div>
    </div>
  );
}
