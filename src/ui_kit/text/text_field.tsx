import type { ComponentChildren, CSSProperties, Ref, TargetedEvent } from 'preact';
import { useId, useRef, useState } from 'preact/hooks';
import { charactersOf } from '#core/characters.ts';
import type { ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { IconButton } from '../controls/buttons.tsx';
import { Text } from './text.tsx';
import './text_field.css';
import { colors } from '../frame/theme.ts';
import { texts } from '../texts.ts';

type Input = HTMLInputElement | HTMLTextAreaElement;

export interface TextFieldProps {
  /** The accessible name. */
  label: string;
  /** Shows the label to the left of the field, with this width. */
  labelWidth?: number;
  /** The text. A holder is updated while the person types. */
  value: string | ValueHolder<string>;
  onInput?: (text: string) => void;
  hint?: string;
  /** An error message, shown below the marked field. */
  error?: string | null;
  look?: 'filled' | 'line' | 'bare';
  keyboard?: 'text' | 'tel' | 'email' | 'url' | 'numeric' | 'decimal' | 'search';
  /** Shows dots, with a button that reveals the text. */
  hidden?: boolean;
  /** False keeps hidden text hidden: there is no button to reveal it. */
  revealable?: boolean;
  /** The `autocomplete` hint for password managers. */
  autocomplete?: string;
  /** The maximum number of characters. More cannot be typed. */
  limit?: number;
  /** The limit counts UTF-16 units, as `TextLengthCounter` and the services do. Many emoji have two or more. */
  limitsUnits?: boolean;
  /** Shows a button that clears the text. `keepsFocus` leaves the focus where it is. */
  clearable?: boolean | 'keepsFocus';
  /** Called after `onInput` when the person clears the field with its button. */
  onClear?: () => void;
  /** Called on the enter key. Without it, enter starts a new line in a field of several lines. */
  onSubmit?: () => void;
  /** Called on the arrow key that opens a list of suggestions. */
  onArrowDown?: () => void;
  enterKey?: 'done' | 'go' | 'next' | 'search' | 'send';
  onBlur?: () => void;
  disabled?: boolean;
  autofocus?: boolean;
  /** The maximum number of lines. The field grows with its text. */
  lines?: number;
  leading?: ComponentChildren;
  trailing?: ComponentChildren;
  inputRef?: Ref<Input>;
  style?: CSSProperties;
}

export function TextField({ look = 'filled', hidden = false, lines = 1, ...props }: TextFieldProps) {
  const text = typeof props.value === 'string' ? props.value : props.value.value;
  const [shown, reveal] = useState(false);
  const { revealable = true } = props;
  const revealed = shown && revealable;
  const input = useRef<Input>(null);
  const id = useId();
  const errorId = `${id}-error`;

  const write = (next: string) => {
    if (typeof props.value !== 'string') props.value.value = next;
    props.onInput?.(next);
  };
  /** The text's length and the caret before the present input, or before the composition that it belongs to. */
  const before = useRef({ length: 0, caret: 0 });
  const remember = ({ currentTarget, isComposing }: TargetedEvent<Input> & { isComposing?: boolean }) => {
    const { value, selectionStart } = currentTarget;
    if (!isComposing) before.current = { length: value.length, caret: selectionStart ?? value.length };
  };
  const take = (element: Input) => {
    if (props.limit !== undefined) cutInserted(element, before.current, props.limit, props.limitsUnits);
    write(element.value);
  };
  const clear = () => {
    write('');
    props.onClear?.();
    if (props.clearable !== 'keepsFocus') input.current?.focus();
  };

  const press = (event: TargetedEvent<Input, KeyboardEvent>) => {
    if (event.isComposing) return; // the input method takes the key
    if (event.key === 'ArrowDown' && props.onArrowDown) {
      event.preventDefault();
      props.onArrowDown();
    }
    if (event.key !== 'Enter') return;
    if (lines > 1 && (event.shiftKey || !props.onSubmit)) return;
    event.preventDefault();
    props.onSubmit?.();
  };

  const common = {
    id,
    ref: (element: Input | null) => {
      input.current = element;
      setRef(props.inputRef, element);
    },
    value: text,
    placeholder: props.hint,
    disabled: props.disabled,
    autoFocus: props.autofocus,
    autoComplete: props.autocomplete ?? 'off',
    'aria-label': props.label,
    'aria-invalid': Boolean(props.error),
    'aria-describedby': props.error ? errorId : undefined,
    inputMode: props.keyboard,
    enterKeyHint: props.enterKey,
    onBlur: props.onBlur,
    onBeforeInput: remember,
    onCompositionStart: remember,
    // Text that an input method is composing is not limited yet: cutting it would end the composition.
    onInput: (event: TargetedEvent<Input, InputEvent>) =>
      event.isComposing ? write(event.currentTarget.value) : take(event.currentTarget),
    onCompositionEnd: (event: TargetedEvent<Input, CompositionEvent>) => take(event.currentTarget),
    onKeyDown: press,
  };

  return (
    <div>
      <label
        htmlFor={id}
        class={`text-field ${look}${props.error ? ' wrong' : ''}`}
        style={props.style}
        onMouseDown={keepFocus}
      >
        {props.labelWidth !== undefined && (
          <Text
            as="span"
            weight={500}
            color={colors.faintText}
            lines={1}
            class="label"
            style={{ width: props.labelWidth }}
          >
            {props.label}
          </Text>
        )}
        {props.leading}
        {lines > 1 ? (
          <textarea {...common} rows={1} style={{ '--lines': lines }} />
        ) : (
          <input
            {...common}
            type={(hidden && !revealed ? 'password' : 'text') as 'text'} // the types accept only a single literal
            autoCapitalize="none"
            spellcheck={false}
          />
        )}
        {props.clearable && text !== '' && !props.disabled && (
          <IconButton
            icon="close"
            size={16}
            color={colors.faintText}
            label={texts.clear}
            onPress={clear}
            keepsFocus
            tabStop={false}
          />
        )}
        {hidden && revealable && (
          <IconButton
            icon={revealed ? 'eye' : 'eyeOff'}
            size={20}
            color={colors.greyText}
            label={revealed ? texts.hidePassword : texts.showPassword}
            onPress={() => {
              reveal(!revealed);
              input.current?.focus();
            }}
            keepsFocus
          />
        )}
        {props.trailing}
      </label>
      {props.error && (
        <Text size="small" color={look === 'line' ? colors.accent : colors.error} style={{ paddingTop: 6 }}>
          <span id={errorId} role="alert">
            {props.error}
          </span>
        </Text>
      )}
    </div>
  );
}

/** Keeps the focus, and the on-screen keyboard, when a press lands beside the text. */
function keepFocus(event: MouseEvent): void {
  if (!(event.target as Element).closest('input, textarea, button')) event.preventDefault();
}

/** Keeps the text within the limit by cutting what was just inserted, never what stood around it. */
function cutInserted(
  element: Input,
  before: { length: number; caret: number },
  limit: number,
  inUnits = false,
): void {
  const { value } = element;
  if (value.length <= limit) return;
  const end = element.selectionEnd ?? value.length;
  const start = Math.max(0, Math.min(before.caret, before.length - (value.length - end)));
  const sizeOf = (text: string) => (inUnits ? text.length : charactersOf(text).length);
  let room = limit - sizeOf(value.slice(0, start)) - sizeOf(value.slice(end));
  let caret = start;
  for (const character of charactersOf(value.slice(start, end))) {
    room -= sizeOf(character);
    if (room < 0) break;
    caret += character.length;
  }
  if (caret >= end) return;
  element.value = value.slice(0, caret) + value.slice(end);
  element.setSelectionRange(caret, caret);
}

function setRef(ref: Ref<Input> | undefined, element: Input | null): void {
  if (typeof ref === 'function') ref(element);
  else if (ref) ref.current = element;
}

/** Shows the length of a text, as `12/140`. It does not limit the text. */
export function TextLengthCounter({ text, limit = 140 }: { text: ReadonlySignal<string>; limit?: number }) {
  const { length } = text.value; // in UTF-16 units, as the services count
  return (
    <Text size="small" color={length > limit ? colors.error : colors.faintText}>
      {length}/{limit}
    </Text>
  );
}
