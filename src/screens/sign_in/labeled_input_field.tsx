import { TextField, type TextFieldProps } from '#ui_kit/text_field.tsx';
import type { CheckedField } from './checked_field.ts';

interface LabeledInputFieldProps extends Omit<TextFieldProps, 'value' | 'error' | 'look'> {
  field: CheckedField;
}

/**
 * A line of the sign-in forms. What is wrong with its text stands in the gap below: nothing moves away
 * under the finger that goes on to the next thing.
 */
export function LabeledInputField({ field, ...props }: LabeledInputFieldProps) {
  return (
    <div style={{ height: 48 }}>
      <TextField
        {...props}
        look="line"
        value={field.text}
        error={field.error.value}
        onInput={() => field.typed()}
        onBlur={() => field.left()}
        style={{ fontSize: 18, fontWeight: 600 }}
      />
    </div>
  );
}
