import type { Ref } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { fillText } from '#core/text_table.ts';
import type { RoomChatLine } from '#data/rooms/room_messages.ts';
import { nameOf } from '#shared/people/name_of.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { failureText, useRunAction } from '#ui_kit/feedback/run_action.ts';
import { useBusy } from '#ui_kit/feedback/use_busy.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useBack, useLayers } from '#ui_kit/layers/use_layers.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { TextField } from '#ui_kit/text/text_field.tsx';
import { RoomChatFeed } from './room_chat_feed.ts';
import './room_chat_input_bar.css';
import { texts } from '../texts.ts';

const MAX_TEXT_LENGTH = 100;

interface RoomChatInputBarProps {
  /** The line to reply to. */
  target: RoomChatLine | null;
  /** The person has removed the recipient: the text goes to everybody. */
  onNoAnswer: () => void;
  onClose: () => void;
}

/** The input bar of the room's chat, with quick phrases. It closes when a text has been sent. */
export function RoomChatInputBar({ target, onNoAnswer, onClose }: RoomChatInputBarProps) {
  const feed = useHolder(RoomChatFeed);
  const phrases = useHolder(CurrentUserStore).profile.value?.quickPhrases ?? [];
  const { draft } = feed;
  const input = useRef<HTMLInputElement>(null);
  const layers = useLayers();
  const run = useRunAction();
  const [sending, wait] = useBusy();
  const text = draft.value;
  const name = target && nameOf(target.sender);
  useEffect(() => input.current?.focus(), [target]); // also when another line becomes the target
  useBack(onClose, { byEscape: true });
  const latestTarget = useRef(target);
  latestTarget.current = target;

  /** On a slow network the person may go on writing or close the bar; a failure still shows a toast. */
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
    // By now the person may be about to answer somebody else.
    const close = (done: boolean) => done && latestTarget.current === target && onClose();
    void wait(() => run(speak, close, { overlay: false, key: line }));
  };

  return (
    <div class="room-input">
      <TextField
        label={texts.sayHint}
        hint={sending ? texts.sending : name ? fillText(texts.answerHint, { name }) : texts.sayHint}
        value={draft}
        limit={MAX_TEXT_LENGTH}
        enterKey="send"
        onSubmit={() => send(draft.peek())}
        inputRef={input as Ref<HTMLInputElement | HTMLTextAreaElement>}
        leading={
          name && (
            <Pressable class="recipient" label={texts.noAnswer} onPress={onNoAnswer} keepsFocus>
              <Text size="compact" weight={500} color={colors.noticeText} lines={1}>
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
          // The phrases appear under the finger that has opened the bar.
          <Pressable key={phrase} commits onPress={() => send(phrase)} keepsFocus>
            {phrase}
          </Pressable>
        ))}
      </div>
    </div>
  );
}
