import { textSizes } from '#ui_kit/frame/theme.ts';
import { TextField, type TextFieldProps } from '#ui_kit/text/text_field.tsx';
import type { CheckedField } from './checked_field.ts';

interface LabeledInputFieldProps extends Omit<TextFieldProps, 'value' | 'error' | 'look'> {
  field: CheckedField;
}

/**
 * A field of the sign-in forms. Its error fits into the gap below, so that nothing moves while the person taps
 * the next control.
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
        style={{ fontSize: textSizes.title, fontWeight: 600 }}
      />
    </div>
  );
}
