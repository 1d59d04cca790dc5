import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { useDrag } from '#ui_kit/controls/follow_drag.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import './swipe_reveal_row.css';

interface SwipeRevealRowProps {
  /** Whether the action is revealed. Only one of several rows is open at a time. */
  open: boolean;
  /** Called when a finger starts to swipe the row. */
  onGrab: () => void;
  onOpenChange: (open: boolean) => void;
  /** Text of the action's button. */
  action: string;
  /** Label for screen readers, which also names the row. */
  actionLabel: string;
  onAction: () => void;
  /** While the row is open, a tap here closes it instead of reaching the content. */
  children: ComponentChildren;
}

const OPEN = -80;
const FURTHEST = { left: -110, right: 80 };
/** Released beyond this offset, the row opens. */
const HALF = -40;
/** In pixels per millisecond: a faster flick opens the row however short it is. */
const FLICK = -0.5;
/** Touches that start this close to the screen's edge belong to the Back gesture. */
const EDGE = 24;

/** A row that slides left under a finger and reveals an action. */
export function SwipeRevealRow({
  open,
  action,
  actionLabel,
  onAction,
  children,
  ...props
}: SwipeRevealRowProps) {
  const row = useRef<HTMLDivElement>(null);
  const drag = useRef({ moved: 0, offset: 0 });
  /** Limits each movement by itself: a finger that turns back at the limit moves the row at once. */
  const shiftAfter = (moved: number) => {
    const offset = drag.current.offset + moved - drag.current.moved;
    drag.current = { moved, offset: Math.min(FURTHEST.right, Math.max(FURTHEST.left, offset)) };
    return withResistance(drag.current.offset);
  };

  useDrag(row, {
    axis: 'x',
    bothWays: true,
    canBegin: ({ clientX }) => clientX - row.current!.getBoundingClientRect().left > EDGE,
    begun() {
      row.current!.classList.add('dragged');
      drag.current = { moved: 0, offset: open ? OPEN : 0 };
      props.onGrab();
    },
    moved: ({ x }) => place(row.current!, shiftAfter(x)),
    ended({ x }, speed, cancelled) {
      row.current!.classList.remove('dragged');
      const opens = cancelled ? open : shiftAfter(x) < HALF || speed.x < FLICK;
      place(row.current!, opens ? OPEN : 0);
      props.onOpenChange(opens);
    },
  });
  useLayoutEffect(() => {
    if (row.current) place(row.current, open ? OPEN : 0);
  }, [open]);

  return (
    <div ref={row} class="swipe-row" style={{ '--shift': 0 }}>
      <div class="content" inert={open}>
        {children}
      </div>
      {open && (
        <button
          type="button"
          class="cover"
          onClick={() => props.onOpenChange(false)}
          tabIndex={-1}
          aria-hidden="true"
        />
      )}
      <div class="action" onFocusIn={() => props.onOpenChange(true)}>
        <Pressable onPress={onAction} label={actionLabel}>
          {action}
        </Pressable>
      </div>
    </div>
  );
}

function place(row: HTMLElement, shift: number): void {
  row.style.setProperty('--shift', String(shift));
}

/** Beyond its two resting places, the row follows the finger only in part. */
function withResistance(offset: number): number {
  if (offset < OPEN) return ((offset - OPEN) * 2) / 3 + OPEN;
  return offset > 0 ? offset * 0.35 : offset;
}
