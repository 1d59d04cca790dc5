/*
 * Lets a person edit a clip's title in a sheet and hands the trimmed text to the caller, who does
 * the saving and closing. The text lives in a holder shared with the text field. It starts from
 * earlier input or the collection's present title, and as long as it is unchanged it follows that
 * title. Once it differs, going back asks for confirmation first.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { Clip } from '#data/posts/clip.ts';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { Column, Row } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useBack, useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { LongTextField } from '../long_text_field.tsx';
import { CreationButton } from '../series/creation_button.tsx';
import { texts } from '../texts.ts';
import type { ClipCollection } from './clip_collection.ts';

const MAX_TITLE_LENGTH = 140;

interface ClipTitleSheetProps {
  clip: Clip;
  collection: ClipCollection;
  /** What the person has typed before; by default the present title, which the field follows until they change it. */
  written?: string;
  onSubmit: (title: string) => void;
}

/** A sheet to rename a clip. */
export function ClipTitleSheet({ clip, collection, written, onSubmit }: ClipTitleSheetProps) {
  const present = collection.titleOf(clip);
  // An empty `written` counts as input and is kept; only undefined falls back to the present
  // title.
  const [title] = useState(() => new ValueHolder(written ?? present));
  // The title that the sheet itself last put in the field. Null for text carried over from an
  // earlier attempt: no string equals null, so the effect below leaves such text alone.
  const before = useRef(written === undefined ? present : null);
  useLayoutEffect(() => {
    // If the title goes from A to B, a field still holding A becomes B, and `before` moves along
    // for the next change. A field that holds anything else keeps what was typed.
    if (title.peek() === before.current) title.value = before.current = present;
  }, [present]);
  const layer = useLayer();
  const layers = useLayers();
  const leave = async () => {
    // Closes without a value, which the rename action takes as giving up.
    if (await confirm(layers, { message: texts.askLeaveEditor })) layer.close();
  };
  // Both sides are trimmed, so added spaces alone do not bring up the question.
  useBack(title.value.trim() === present.trim() ? undefined : leave);
  return (
    <Column
      gap={20}
      padding={[20, 20, 0, 20]}
      background={colors.card}
      style={{
        overflowY: 'auto',
        borderRadius: '15px 15px 0 0',
        paddingBottom: 'var(--inset-bottom, 0px)',
      }}
    >
      <Text as="h2" size="medium">
        {texts.renameClip}
      </Text>
      {clip.number !== null && (
        <Row gap={20}>
          <Text size="body" color={colors.greyText}>
            {texts.clipPlace}
          </Text>
          <Text size="body">{fillText(texts.clipNumber, { number: clip.number })}</Text>
        </Row>
      )}
      <Row gap={20} align="start">
        <Text size="body" color={colors.greyText} style={{ flex: 'none', paddingTop: 17 }}>
          {texts.clipTitle}
        </Text>
        <LongTextField
          label={texts.renameClip}
          hint={texts.describeClip}
          value={title}
          limit={MAX_TITLE_LENGTH}
          height={110}
          autofocus
        />
      </Row>
      <CreationButton wide label={texts.save} onPress={() => onSubmit(title.peek().trim())} />
    </Column>
  );
}
