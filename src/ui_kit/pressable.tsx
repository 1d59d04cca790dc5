import type { ComponentChildren, CSSProperties, TargetedEvent } from 'preact';
import { answerFirst } from './answer_first.ts';
import './pressable.css';

interface Press {
  readonly button: HTMLElement;
  /** On the clock of `performance.now`. */
  readonly time: number;
}

interface PressableProps {
  children?: ComponentChildren;
  /** Runs after the next frame: by then the button shows that it was pressed. */
  onPress?: (press: Press) => void;
  onLongPress?: () => void;
  /** The accessible name, where the content has no text of its own. */
  label?: string;
  disabled?: boolean;
  /** Pressed state of a toggle. */
  pressed?: boolean;
  role?: 'button' | 'tab' | 'switch' | 'radio' | 'checkbox' | 'menuitem' | 'option';
  selected?: boolean;
  /** A press leaves the focus, and with it the on-screen keyboard, where it is. */
  keepsFocus?: boolean;
  style?: CSSProperties;
  class?: string;
}

const LONG_PRESS_MS = 500;

/**
 * A real button without a look of its own. It dims while pressed, and its touch area is at least
 * 44 by 44 however small it is drawn.
 */
export function Pressable(props: PressableProps) {
  const { onPress } = props;
  const press = ({ currentTarget: button, timeStamp: time }: TargetedEvent<HTMLElement>) =>
    answerFirst(() => onPress?.({ button, time }));
  return (
    <button
      type="button"
      class={props.class ? `pressable ${props.class}` : 'pressable'}
      style={props.style}
      role={props.role}
      disabled={props.disabled}
      aria-label={props.label}
      aria-pressed={props.pressed}
      {...selection(props)}
      onClick={onPress && press}
      onMouseDown={props.keepsFocus ? preventDefault : undefined}
      {...(props.onLongPress && longPress(props.onLongPress))}
    >
      {props.children}
    </button>
  );
}

const preventDefault = (event: Event) => event.preventDefault();

/** Tabs and options are selected, switches and boxes are checked. */
function selection({ role, selected }: PressableProps) {
  if (role === 'tab' || role === 'option') return { 'aria-selected': selected };
  if (role === 'switch' || role === 'radio' || role === 'checkbox') return { 'aria-checked': selected };
  return undefined;
}

/** Only one press at a time can become a long one. The button may be rendered meanwhile. */
let timer: ReturnType<typeof setTimeout> | undefined;
const stopWaiting = () => clearTimeout(timer);

function longPress(action: () => void) {
  return {
    onPointerDown({ currentTarget }: { currentTarget: Element }) {
      stopWaiting();
      timer = setTimeout(() => {
        if (!currentTarget.isConnected) return;
        ignoreClickOfThisPress();
        action();
      }, LONG_PRESS_MS);
    },
    onPointerUp: stopWaiting,
    onPointerLeave: stopWaiting,
    onPointerCancel: stopWaiting,
    onContextMenu: preventDefault,
  };
}

/** The click that ends a long press is not a press, neither here nor on what has opened under the finger. */
function ignoreClickOfThisPress(): void {
  const over = new AbortController();
  const options = { capture: true, signal: over.signal };
  const ignore = (event: Event) => {
    event.stopPropagation();
    over.abort();
  };
  addEventListener('click', ignore, options);
  addEventListener('pointerdown', () => over.abort(), options); // some presses end without a click
}
