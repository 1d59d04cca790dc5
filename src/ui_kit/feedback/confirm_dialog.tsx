import type { ComponentChildren } from 'preact';
import './confirm_dialog.css';
import { Pressable } from '../controls/pressable.tsx';
import { computeDialogWidth } from '../frame/screen_metrics.ts';
import { colors } from '../frame/theme.ts';
import type { LayerOptions } from '../layers/layer_options.ts';
import type { LayerStack } from '../layers/layer_stack.ts';
import { Text } from '../text/text.tsx';
import { texts } from '../texts.ts';

interface DialogButtonSpec {
  readonly label: string;
  readonly onTap: () => void;
  readonly autofocus?: boolean;
  /** For a dialog that appears by itself: see `useSince`. */
  readonly since?: number;
}

interface ConfirmDialogViewProps {
  /** Replaces the background of the card. */
  background?: ComponentChildren;
  /** Space above the message: 40, or 30 in a dense dialog. */
  topPadding?: number;
  message?: string;
  /** Replaces the message. */
  body?: ComponentChildren;
  neutralButton: DialogButtonSpec;
  accentButton?: DialogButtonSpec;
}

/** A message with one or two buttons. The buttons' handlers close the dialog. */
export function ConfirmDialogView({ topPadding = 40, accentButton, ...props }: ConfirmDialogViewProps) {
  return (
    <div class="confirm-dialog" style={{ width: computeDialogWidth(), paddingTop: topPadding }}>
      <div
        class="confirm-dialog-background"
        style={props.background ? undefined : { borderRadius: 30, background: colors.background }}
      >
        {props.background}
      </div>
      <div class="confirm-dialog-message">
        {props.body ?? (
          <Text size="title" weight={500} color={colors.lightText} align="center" lineHeight={1.45}>
            {props.message}
          </Text>
        )}
      </div>
      <div class="confirm-dialog-buttons">
        <AnswerButton {...props.neutralButton} />
        {accentButton && <AnswerButton {...accentButton} accent />}
      </div>
    </div>
  );
}

interface AnswerButtonProps extends DialogButtonSpec {
  accent?: boolean;
  /** The button's share of the row's width. */
  shares?: number;
}

export function AnswerButton({ label, onTap, accent = false, shares = 1, ...props }: AnswerButtonProps) {
  return (
    <Pressable
      onPress={onTap}
      commits={accent}
      since={props.since}
      autofocus={props.autofocus}
      style={{
        flex: `${shares} 1 0%`,
        minWidth: 0,
        padding: '4px 8px',
        borderRadius: 22.5,
        background: accent ? colors.accent : colors.greyText,
        textAlign: 'center',
      }}
    >
      <Text
        lines={2}
        size="large"
        weight={accent ? 600 : 400}
        color={accent ? colors.lightText : colors.darkText}
      >
        {label}
      </Text>
    </Pressable>
  );
}

/** The outlined button below the text of a notice. */
export function PlainActionButton({ label, onTap }: DialogButtonSpec) {
  return (
    <Pressable
      onPress={onTap}
      style={{
        flex: 'none',
        width: '100%',
        height: 45,
        border: `0.5px solid ${colors.outline}`,
        borderRadius: 5,
        textAlign: 'center',
      }}
    >
      <Text lines={1} size="large" weight={400} color={colors.greyText}>
        {label}
      </Text>
    </Pressable>
  );
}

interface Question {
  readonly message: string;
  /** Replaces the message, which stays the dialog's accessible name. */
  readonly body?: ComponentChildren;
  /** The label of the button that cancels. */
  readonly cancel?: string;
  readonly accept?: string;
  /** Enter accepts. Not for what cannot be undone. */
  readonly byEnter?: boolean;
  readonly topPadding?: number;
}

/** Asks a question in a dialog. Resolves to true only when the accented button was pressed. */
export async function confirm(
  layers: Pick<LayerStack, 'dialog'>,
  { cancel = texts.cancel, accept = texts.accept, byEnter, ...question }: Question,
  options?: LayerOptions,
): Promise<boolean> {
  const answer = await layers.dialog<boolean>(
    (layer) => (
      <ConfirmDialogView
        {...question}
        neutralButton={{ label: cancel, onTap: () => layer.close(false) }}
        accentButton={{ label: accept, onTap: () => layer.close(true), autofocus: byEnter }}
      />
    ),
    { closesByTouch: false, label: question.message, ...options },
  );
  return answer === true;
}
