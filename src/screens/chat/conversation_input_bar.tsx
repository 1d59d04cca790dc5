import type { ComponentChildren, Ref } from 'preact';
import { useEffect, useLayoutEffect, useRef } from 'preact/hooks';
import type { ChatAccess } from '#account/chat/chat_access.ts';
import type { ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { Icon, type IconName } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { useBack, useInFront } from '#ui_kit/layers/use_layers.ts';
import { TextField } from '#ui_kit/text/text_field.tsx';
import './conversation_input_bar.css';
import type { ExtraPanel } from './extra_panel.ts';
import { texts } from './texts.ts';

interface ConversationInputBarProps {
  text: ValueHolder<string>;
  access: ReadonlySignal<ChatAccess>;
  inputRef: { current: HTMLElement | null };
  onSend: () => void;
  onInputTapped: () => void;
  /** Checks again whether the person may write, after the first check failed. */
  onAskAgain: () => void;
  /** Offers a way to open the conversation to a person who may not write yet. */
  onRequestAccess?: () => void;
  panel: ExtraPanel;
  /** Entries of the extra panel. Without them there is no panel. */
  entries?: ComponentChildren;
}

/** The input bar of a conversation: the text field, the send button and the extra panel. */
export function ConversationInputBar({ text, access, panel, entries, ...props }: ConversationInputBarProps) {
  const { availability, message, error } = access.value;
  const allowed = availability === 'allowed';
  const refused = availability === 'refused';
  const unanswered = availability === 'pending' && error !== null;
  const hint = unanswered ? failureText(error) : refused && (message || texts.refusedHint);
  const tapped = () => {
    panel.close();
    props.onInputTapped();
  };
  const tappedEarly = useFocusOnceAllowed(availability, () => {
    props.inputRef.current?.focus({ preventScroll: true });
    tapped();
  });
  const askAgain = () => {
    tappedEarly();
    props.onAskAgain();
  };
  const fieldTapped = { allowed: tapped, pending: askAgain, refused: undefined }[availability];
  const canSend = allowed && text.value !== '';
  useLayoutEffect(() => {
    // The send button makes the field narrower: a long text that was just pasted would end below it.
    const field = props.inputRef.current;
    if (canSend) field?.scrollTo(0, field.scrollHeight);
  }, [canSend]);
  const togglePanel = () => {
    panel.toggle();
    props.inputRef.current?.blur();
  };
  const open = panel.open.value;
  useBack(open ? () => panel.close() : undefined, { byEscape: true });
  const bar = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    // When the panel closes with the focus inside, its button takes the focus.
    if (open || !bar.current?.querySelector('.panel')?.contains(document.activeElement)) return;
    bar.current.querySelector<HTMLElement>('.more')?.focus({ preventScroll: true });
  }, [open]);
  return (
    <div ref={bar} class="conversation-input">
      <div class="line">
        {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the text field inside handles the keys */}
        <div class="field" onClick={fieldTapped}>
          <TextField
            look="bare"
            label={texts.message}
            hint={hint || texts.inputHint}
            value={text}
            lines={4}
            disabled={!allowed}
            enterKey="send"
            onSubmit={props.onSend}
            inputRef={props.inputRef as Ref<HTMLInputElement | HTMLTextAreaElement>}
          />
        </div>
        {availability === 'pending' && !unanswered && <div class="button-place" />}
        {unanswered && (
          <Pressable class="ask" onPress={props.onAskAgain}>
            {texts.askAgain}
          </Pressable>
        )}
        {refused && props.onRequestAccess && (
          <Pressable class="more gift" label={texts.openWithGift} onPress={props.onRequestAccess}>
            <Icon name="gift" size={28} />
          </Pressable>
        )}
        {canSend && (
          <Pressable class="send" onPress={props.onSend} keepsFocus>
            {texts.send}
          </Pressable>
        )}
        {allowed && text.value === '' && entries && (
          <Pressable class="more" label={texts.more} pressed={open} onPress={togglePanel} keepsFocus>
            <Icon name="plus" size={28} style={{ transform: `rotate(${panel.turns.value}turn)` }} />
          </Pressable>
        )}
      </div>
      {allowed && entries && (
        <div class={open ? 'panel open' : 'panel'} inert={!open}>
          <div>{entries}</div>
        </div>
      )}
    </div>
  );
}

/**
 * On a slow line people tap the field before it takes texts. Call the returned function then: `focus` runs once the answer
 * allows writing, unless they have touched something else meanwhile.
 */
function useFocusOnceAllowed(availability: ChatAccess['availability'], focus: () => void): () => void {
  const inFront = useInFront();
  const wanted = useRef(false);
  useLayoutEffect(() => {
    if (wanted.current && availability === 'allowed' && inFront()) focus();
    wanted.current = false;
  }, [availability]);
  useEffect(() => {
    if (availability !== 'pending') return;
    const touched = () => {
      wanted.current = false;
    };
    document.addEventListener('pointerdown', touched, { capture: true });
    return () => document.removeEventListener('pointerdown', touched, { capture: true });
  }, [availability]);
  return () => {
    wanted.current = true;
  };
}

interface ComposerPanelEntryProps {
  icon: IconName;
  label: string;
  onPress: () => void;
}

export function ComposerPanelEntry({ icon, label, onPress }: ComposerPanelEntryProps) {
  return (
    <Pressable class="composer-panel-entry" onPress={onPress}>
      <span>
        <Icon name={icon} size={26} />
      </span>
      {label}
    </Pressable>
  );
}
