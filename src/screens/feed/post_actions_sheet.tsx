import { useState } from 'preact/hooks';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import './post_actions_sheet.css';
import { texts } from './texts.ts';

interface PostActionsSheetProps {
  onFollow: () => void;
  onHide: () => void;
  onCancel: () => void;
}

/** The actions for a room of the feed. Hiding it needs a second press. */
export function PostActionsSheet({ onFollow, onHide, onCancel }: PostActionsSheetProps) {
  const [asks, setAsks] = useState(false);
  return (
    <div class="post-actions">
      <Pressable onPress={onFollow}>{texts.followAndOpen}</Pressable>
      <Pressable
        class={asks ? 'hide asks' : 'hide'}
        label={asks ? texts.hideWarning : texts.hide}
        onPress={asks ? onHide : () => setAsks(true)}
      >
        <span class="label">{texts.hide}</span>
        <span class="warning">{texts.hideWarning}</span>
      </Pressable>
      <Pressable class="cancel" onPress={onCancel}>
        {texts.cancel}
      </Pressable>
    </div>
  );
}
