/*
 * Shows an id as pressable text and copies the bare id on a tap, while the visible text and the
 * label are both templates filled with it.
 */
import type { ComponentChildren } from 'preact';
import { fillText } from '#core/text_table.ts';
import type { UserId } from '#data/ids.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { figureFont } from '#ui_kit/text/figures.ts';
import { texts } from '../texts.ts';
import { useCopyText } from './use_copy_text.ts';

interface UserIdButtonProps {
  id: UserId;
  /**
   * The only prop besides `id` and `children`, so `look` in the component holds nothing else.
   */
  class?: string;
  /** Shown after the id. */
  children?: ComponentChildren;
}

/** A person's public id. A tap copies it. */
export function UserIdButton({ id, children, ...look }: UserIdButtonProps) {
  const copyText = useCopyText();
  return (
    <Pressable
      class={look.class}
      label={fillText(texts.copyUserId, { id })}
      onPress={() => copyText(id)}
      style={{ fontFamily: figureFont }}
    >
      {fillText(texts.userId, { id })}
      {children}
    </Pressable>
  );
}
