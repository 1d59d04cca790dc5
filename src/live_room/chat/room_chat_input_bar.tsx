import type { Ref } from 'preact';
import { useEffect, useRef, useState } from 'preact/hooks';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { fillText } from '#core/text_table.ts';
import type { RoomChatLine } from '#data/room_messages.ts';
import { IconButton } from '#ui_kit/buttons.tsx';
import { useBack, useLayers } from '#ui_kit/layers/use_layers.ts';
import { nameOf } from '#ui_kit/people/name_of.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { DOUBLE_TAP_MS, failureText, useRunAction } from '#ui_kit/run_action.ts';
import { Text } from '#ui_kit/text.tsx';
import { TextField } from '#ui_kit/text_field.tsx';
import { colors } from '#ui_kit/theme.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { RoomChatFeed } from './room_chat_feed.ts';
import './room_chat_input_bar.css';
import { texts } from '../texts.ts';

const LONGEST_TEXT = 100;

interface RoomChatInputBarProps {
  /** The line that is answered. */
  target: RoomChatLine | null;
  /** The person wants to say it to everybody instead. */
  onNoAnswer: () => void;
  onClose: () => void;
}

/** Where the person speaks to the room, in their own words or in ready ones. What is said closes it. */
export function RoomChatInputBar({ target, onNoAnswer, onClose }: RoomChatInputBarProps) {
  const feed = useHolder(RoomChatFeed);
  const phrases = useHolder(CurrentUserStore).profile.value?.quickPhrases ?? [];
  const { draft } = feed;
  const [openedAt] = useState(() => performance.now());
  const input = useRef<HTMLInputElement>(null);
  const layers = useLayers();
  const run = useRunAction();
  const text = draft.value;
  const name = target && nameOf(target.sender);
  useEffect(() => input.current?.focus(), [target]); // also after a tap on another line
  useBack(onClose, { byEscape: true });

  /** On a slow way the person may write on, or close it: a failure is told all the same. */
  const send = (said: string) => {
    const line = said.trim();
    if (line === '') {
      onClose();
      return;
    }
    const speak = () =>
      feed.speak(line, target ?? undefined).then(
        () => draft.peek() === '',
        (error) => {
          layers.toast(failureText(error));
          return false;
        },
      );
    void run(speak, (done) => done && onClose(), { overlay: false, key: line });
  };

  return (
    <div class="room-input">
      <TextField
        label={texts.sayHint}
        hint={name ? fillText(texts.answerHint, { name }) : texts.sayHint}
        value={draft}
        limit={LONGEST_TEXT}
        enterKey="send"
        onSubmit={() => send(draft.peek())}
        inputRef={input as Ref<HTMLInputElement | HTMLTextAreaElement>}
        leading={
          name && (
            <Pressable label={texts.noAnswer} onPress={onNoAnswer} style={{ maxWidth: '50%' }} keepsFocus>
              <Text size={13} weight={500} color="#ffe56b" lines={1}>
                @{name}
              </Text>
            </Pressable>
          )
        }
        trailing={
          <IconButton
            icon="send"
            label={texts.send}
            color={text.trim() ? colors.accent : colors.faintText}
            onPress={() => send(draft.peek())}
            keepsFocus
          />
        }
        style={{ minHeight: 45, borderRadius: 22.5 }}
      />
      <div class="phrases">
        {phrases.map((phrase) => (
          <Pressable
            key={phrase}
            // They come under the finger that has opened this, and its second tap is none on them.
            onPress={({ time }) => time - openedAt > DOUBLE_TAP_MS && send(phrase)}
            keepsFocus
          >
            {phrase}
          </Pressable>
        ))}
      </div>
    </div>
  );
}
