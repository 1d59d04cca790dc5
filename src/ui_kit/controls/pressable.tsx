import type { ComponentChildren, CSSProperties, TargetedEvent } from 'preact';
import { ignoreClickOfThisPress } from './ignore_click.ts';
import { runAfterPress } from './run_after_press.ts';
import './pressable.css';

interface Press {
  readonly button: HTMLElement;
  /** When the press happened, on the clock of `performance.now`. */
  readonly time: number;
}

interface PressableProps {
  children?: ComponentChildren;
  /** Runs after the next frame, so that the button shows the press first. */
  onPress?: (press: Press) => void;
  /** Also runs on a click with the right button and on the key for context menus. */
  onLongPress?: () => void;
  /** The accessible name, where the content has no text of its own. */
  label?: string;
  /**
   * The press pays, gives, calls, blocks or deletes. A tap counts if the finger lies on the button, and not if something
   * else lay there a moment ago: see `ignoreStrayTaps`.
   */
  commits?: boolean;
  /** Since when the button means this, if that changes by itself. See `useSince`. */
  since?: number;
  disabled?: boolean;
  /** Pressed state of a toggle. */
  pressed?: boolean;
  role?: 'button' | 'tab' | 'switch' | 'radio' | 'checkbox' | 'menuitem' | 'option';
  selected?: boolean;
  /** A press does not move the focus, so the on-screen keyboard stays open. */
  keepsFocus?: boolean;
  /** Takes the focus when its layer opens, so that Enter presses it. */
  autofocus?: boolean;
  /** False for a button that a key replaces: Tab passes it by. */
  tabStop?: boolean;
  style?: CSSProperties;
  class?: string;
}

const LONG_PRESS_MS = 500;

/**
 * A `<button>` without a look of its own. It dims while pressed, and its touch area is at least 44 by 44.
 */
export function Pressable(props: PressableProps) {
  const { onPress } = props;
  const press = ({ currentTarget: button, timeStamp: time }: TargetedEvent<HTMLElement>) => {
    if (props.role === 'tab') markTab(button);
    runAfterPress(() => onPress?.({ button, time }));
  };
  return (
    <button
      type="button"
      class={props.class ? `pressable ${props.class}` : 'pressable'}
      style={props.style}
      role={props.role}
      disabled={props.disabled}
      // biome-ignore lint/a11y/noAutofocus: a dialog always takes the focus, this only says where it goes
      autoFocus={props.autofocus}
      tabIndex={props.tabStop === false ? -1 : undefined}
      aria-label={props.label}
      aria-pressed={props.pressed}
      {...selection(props)}
      data-commits={props.commits ? '' : undefined}
      data-since={props.since}
      onClick={onPress && press}
      onMouseDown={props.keepsFocus ? preventDefault : undefined}
      {...(props.onLongPress && longPress(props.onLongPress))}
    >
      {props.children}
    </button>
  );
}

/** Selects a pressed tab at once, before its page is rendered. The next rendering sets the same attributes. */
function markTab(pressed: HTMLElement): void {
  const tabs = pressed.closest('[role=tablist]')?.querySelectorAll('[role=tab]') ?? [];
  for (const tab of tabs) tab.ariaSelected = String(tab === pressed);
}

const preventDefault = (event: Event) => event.preventDefault();

/** The ARIA state by role: tabs and options are selected, switches and checkboxes are checked. */
function selection({ role, selected }: PressableProps) {
  if (role === 'tab' || role === 'option') return { 'aria-selected': selected };
  if (role === 'switch' || role === 'radio' || role === 'checkbox') return { 'aria-checked': selected };
  return undefined;
}

/** The press that may become a long press. Kept outside the component, which may render again meanwhile. */
let timer: ReturnType<typeof setTimeout> | undefined;
const stopWaiting = () => clearTimeout(timer);

function longPress(action: () => void) {
  return {
    onPointerDown({ currentTarget, button }: TargetedEvent<HTMLElement, PointerEvent>) {
      stopWaiting();
      if (button !== 0) return;
      timer = setTimeout(() => {
        if (!currentTarget.isConnected) return;
        ignoreClickOfThisPress();
        action();
      }, LONG_PRESS_MS);
    },
    onPointerUp: stopWaiting,
    onPointerLeave: stopWaiting,
    onPointerCancel: stopWaiting,
    // With a mouse or the keyboard, the context menu's click or key does the same.
    onContextMenu(event: Event) {
      event.preventDefault();
      if ((event as PointerEvent).pointerType === 'touch') return;
      stopWaiting();
      action();
    },
  };
}
