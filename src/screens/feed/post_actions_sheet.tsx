import { useState } from 'preact/hooks';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useSince } from '#ui_kit/layers/use_since.ts';
import './post_actions_sheet.css';
import { texts } from './texts.ts';

interface PostActionsSheetProps {
  /** The person follows the host already. */
  followed: boolean;
  /** Follows the host, if not yet followed, and opens the room. */
  onOpen: () => void;
  onHide: () => void;
  onCancel: () => void;
}

/** The actions for a room of the feed. Hiding it needs a second press. */
export function PostActionsSheet({ followed, onOpen, onHide, onCancel }: PostActionsSheetProps) {
  const [asks, setAsks] = useState(false);
  const since = useSince(asks); // a double tap does not confirm what nobody has read
  return (
    <div class="post-actions">
      <Pressable
        commits // it comes to lie where a finger has held a room low in the feed
        onPress={onOpen}
      >
        {followed ? texts.openRoom : texts.followAndOpen}
      </Pressable>
      <Pressable
        class={asks ? 'hide asks' : 'hide'}
        label={asks ? texts.hideWarning : texts.hide}
        since={since}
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
