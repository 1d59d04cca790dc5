import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { followDrag } from '#ui_kit/layers/follow_drag.ts';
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
  const latest = useRef({ open, ...props });
  latest.current = { open, ...props };

  useLayoutEffect(() => {
    const element = row.current;
    if (!element) return;
    let shift = 0;
    const follow = (distance: number) => {
      const base = latest.current.open ? OPEN : 0;
      shift = withResistance(Math.min(FURTHEST.right, Math.max(FURTHEST.left, base + distance)));
      place(element, shift);
    };
    return followDrag(element, {
      axis: 'x',
      bothWays: true,
      canBegin: (event) => event.clientX - element.getBoundingClientRect().left > EDGE,
      moved(distance) {
        if (!element.classList.contains('dragged')) latest.current.onGrab();
        element.classList.add('dragged');
        follow(distance);
      },
      ended(distance, speed) {
        follow(distance);
        element.classList.remove('dragged');
        const opens = shift < HALF || speed < FLICK;
        place(element, opens ? OPEN : 0);
        latest.current.onOpenChange(opens);
      },
    });
  }, []);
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
