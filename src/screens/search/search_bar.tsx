import { useEffect, useRef } from 'preact/hooks';
import { afterFrame } from '#core/after_frame.ts';
import type { ValueHolder } from '#core/value_holder.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { TextField } from '#ui_kit/text/text_field.tsx';
import './search_bar.css';
import { texts } from './texts.ts';

interface SearchBarProps {
  text: ValueHolder<string>;
  /** Called for an empty text too. */
  onSubmit: (text: string) => void;
  /** Called when the person clears the field with its button. */
  onClear: () => void;
}

/** The search field. Takes the focus when it first appears, and gives it up for the results. */
export function SearchBar({ text, onSubmit, onClear }: SearchBarProps) {
  const input = useRef<HTMLInputElement>(null);
  useEffect(() => afterFrame(() => input.current?.focus({ preventScroll: true })), []);
  const submit = () => {
    if (text.peek().trim()) input.current?.blur();
    onSubmit(text.peek());
  };
  return (
    <>
      <div class="search-field">
        <TextField
          label={texts.search}
          hint={texts.hint}
          value={text}
          keyboard="search"
          enterKey="search"
          onSubmit={submit}
          clearable
          onClear={onClear}
          inputRef={input as never}
          leading={<Icon name="search" size={17} color={colors.faintText} />}
        />
      </div>
      <Pressable class="search-submit" onPress={submit}>
        {texts.search}
      </Pressable>
    </>
  );
}
