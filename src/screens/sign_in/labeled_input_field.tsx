import { TextField, type TextFieldProps } from '#ui_kit/text_field.tsx';
import type { CheckedField } from './checked_field.ts';

export interface LabeledInputFieldProps extends Omit<TextFieldProps, 'value' | 'error' | 'look'> {
  field: CheckedField;
}

/** A line of the sign-in forms. What is wrong with its text stands below. */
export function LabeledInputField({ field, ...props }: LabeledInputFieldProps) {
  return (
    <TextField
      {...props}
      look="line"
      value={field.text}
      error={field.error.value}
      onInput={() => field.typed()}
      onBlur={() => field.left()}
      style={{ fontSize: 18, fontWeight: 600 }}
    />
  );
}
