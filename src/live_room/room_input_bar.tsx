/*
 * Lets the person write to the room, either to all or as an answer to a line. The line being
 * answered lives in a holder that the parent owns: the parent sets it, and this bar clears it
 * after sending or when the person drops it. Sending empties the field at once and puts things
 * back if it fails.
 */
import type { Ref } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { RoomChatLine } from '#data/room_messages.ts';
import { IconButton } from '#ui_kit/buttons.tsx';
import { Box, Row } from '#ui_kit/layout.tsx';
import { useRunAction } from '#ui_kit/run_action.ts';
import { TextField } from '#ui_kit/text_field.tsx';
import { colors } from '#ui_kit/theme.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { RoomChatFeed } from './room_chat_feed.ts';
import { nameOf } from './room_line_view.tsx';
import { RoomStateHolder } from './room_state_holder.ts';
import { texts } from './texts.ts';

const LONGEST_TEXT = 100;

export interface RoomInputBarProps {
  /** The line that is being answered. */
  answered: ValueHolder<RoomChatLine | null>;
}

/** Where the person speaks to the room. */
export function RoomInputBar({ answered }: RoomInputBarProps) {
  const room = useHolder(RoomStateHolder);
  const feed = useHolder(RoomChatFeed);
  const text = useController(() => new ValueHolder(''));
  const input = useRef<HTMLInputElement>(null);
  const run = useRunAction();
  const target = answered.value;
  // Only an explicit chatOff closes the field; while the entry is not there yet, the person can
  // already type.
  const silent = room.entry.value?.chatOff === true;

  // Choosing a line to answer moves the focus to the field. Clearing it leaves the focus where it
  // is.
  useEffect(() => {
    if (target) input.current?.focus();
  }, [target]);

  const send = () => {
    const said = text.peek().trim();
    if (said === '') return;
    // Clears before the request goes out, so a second press finds an empty field and sends nothing
    // twice. The text and the target were taken beforehand and are still at hand for giveBack.
    const speak = () => {
      text.value = '';
      answered.value = null;
      return feed.sendRoomChatText(said, target ?? undefined);
    };
    const giveBack = () => {
      // Given back only into an empty field, so newer typing wins. If "hello" fails while "wait"
      // is already typed, "wait" stays. The answered line likewise returns only if no other was
      // chosen meanwhile.
      text.value ||= said;
      answered.value ??= target;
      return false;
    };
    void run(speak, undefined, { overlay: false, failed: giveBack });
  };

  return (
    <Row gap={4} padding={[8, 12]}>
      <Box grow={1}>
        <TextField
          label={texts.sayHint}
          hint={
            silent
              ? texts.chatOff
              : target
                ? fillText(texts.answerHint, { name: nameOf(target.sender) })
                : texts.sayHint
          }
          value={text}
          limit={LONGEST_TEXT}
          enterKey="send"
          onSubmit={send}
          disabled={silent}
          inputRef={input as Ref<HTMLInputElement | HTMLTextAreaElement>}
          trailing={
            target && (
              <IconButton
                icon="close"
                size={16}
                label={texts.noAnswer}
                onPress={() => {
                  // Drops only the link to the line; what was typed stays.
                  answered.value = null;
                }}
                keepsFocus
              />
            )
          }
          style={{ minHeight: 44, borderRadius: 22 }}
        />
      </Box>
      <IconButton
        icon="send"
        label={texts.send}
        color={text.value.trim() ? colors.accent : colors.faintText}
        onPress={send}
        disabled={silent}
        keepsFocus
      />
    </Row>
  );
}
