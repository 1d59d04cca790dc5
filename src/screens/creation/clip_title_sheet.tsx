/*
 * Lets a person edit a clip's title, with the clip's number above the field when it has one. A
 * single holder carries the text: the field edits it, the counter reads it, and the button passes
 * it on trimmed. Nothing is stored or closed here, so the caller also has to deal with a title
 * that is empty or unchanged.
 */
import { useState } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { Clip } from '#data/clip.ts';
import { PrimaryButton } from '#ui_kit/buttons.tsx';
import { Column } from '#ui_kit/layout.tsx';
import { Text } from '#ui_kit/text.tsx';
import { TextField, TextLengthCounter } from '#ui_kit/text_field.tsx';
import { colors } from '#ui_kit/theme.ts';
import { texts } from './texts.ts';

const LONGEST_TITLE = 140;

/** Changes what a clip is called. */
export function ClipTitleSheet({ clip, onSubmit }: { clip: Clip; onSubmit: (title: string) => void }) {
  // Made once per mounted sheet, so a later render keeps what was typed.
  const [title] = useState(() => new ValueHolder(clip.title));
  return (
    <Column
      gap={16}
      padding={[20, 20, 24, 20]}
      background={colors.card}
      style={{ borderRadius: '15px 15px 0 0' }}
    >
      <Text as="h2" size={17} weight={600}>
        {texts.renameClip}
      </Text>
      {clip.number !== null && (
        <Text size={14} color={colors.greyText}>
          {fillText(texts.clipNumber, { number: clip.number })}
        </Text>
      )}
      <TextField
        label={texts.renameClip}
        hint={texts.describeClip}
        value={title}
        limit={LONGEST_TITLE}
        lines={4}
        autofocus
        trailing={<TextLengthCounter text={title} limit={LONGEST_TITLE} />}
      />
      <PrimaryButton label={texts.save} width="100%" onPress={() => onSubmit(title.peek().trim())} />
    </Column>
  );
}
