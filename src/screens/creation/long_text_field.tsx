/*
 * Wraps the shared text field and its counter in a box of fixed height. Both read the same holder
 * and limit, while props not used here pass straight through to the field.
 */
import { useRef } from 'preact/hooks';
import type { ValueHolder } from '#core/value_holder.ts';
import { type TextSize, textSizes } from '#ui_kit/frame/theme.ts';
import { TextField, TextLengthCounter } from '#ui_kit/text/text_field.tsx';
import './long_text_field.css';

interface LongTextFieldProps {
  label: string;
  hint: string;
  value: ValueHolder<string>;
  limit: number;
  height: number;
  size?: TextSize;
  autofocus?: boolean;
}

/** A text field of fixed height with a counter. The Enter key finishes it instead of adding a line. */
export function LongTextField({ value, limit, height, size = 'body', ...field }: LongTextFieldProps) {
  // Submitting takes the focus away through this ref, which may hold either kind of element.
  // Before mounting it is null, and nothing happens.
  const input = useRef<HTMLInputElement | HTMLTextAreaElement>(null);
  return (
    <div class="long-text" style={{ height, fontSize: textSizes[size] }}>
      <TextField
        {...field}
        look="bare"
        value={value}
        limit={limit}
        limitsUnits
        lines={2}
        enterKey="done"
        onSubmit={() => input.current?.blur()}
        inputRef={input}
      />
      <div class="counter">
        <TextLengthCounter text={value} limit={limit} />
      </div>
    </div>
  );
}
