import type { RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { useSetFollowed } from '#shared/people/use_people.ts';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { computeDialogWidth } from '#ui_kit/frame/screen_metrics.ts';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useBack } from '#ui_kit/layers/use_layers.ts';
import { useUnasked } from '#ui_kit/layers/use_unasked.ts';
import './follow_prompt_card.css';
import { RoomPanelModel } from '../page/room_panel_model.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';

const HEIGHT = 84;

interface FollowPromptProps {
  open: boolean;
  /** The person follows the host, or has seen the card and does something else. */
  onDone: () => void;
}

/** A card between the chat and the bottom bar that asks the person whether they want to follow the host. */
export function FollowPrompt({ open, onDone }: FollowPromptProps) {
  const { host } = useHolder(RoomStateHolder);
  const asks = open && host.value.followed !== true;
  const panel = useHolder(RoomPanelModel);
  useLayoutEffect(() => {
    if (!asks) return;
    panel.card.value = HEIGHT;
    return () => {
      panel.card.value = 0;
    };
  }, [asks, panel]);
  useBack(asks ? onDone : undefined); // not by Escape, which is for views that cover the room
  return (
    <div class="follow-prompt-place" aria-live="polite" style={{ height: panel.card.value }}>
      <Switcher show={asks} how="up">
        {asks && <FollowPromptCard onDone={onDone} />}
      </Switcher>
    </div>
  );
}

function FollowPromptCard({ onDone }: Pick<FollowPromptProps, 'onDone'>) {
  const { host, roomId } = useHolder(RoomStateHolder);
  const setFollowed = useSetFollowed();
  const { id, signature, followed } = host.value;
  const follow = async () => {
    if (followed || (await setFollowed(id, true, roomId))) onDone();
  };
  const card = useRef<HTMLElement>(null);
  useUnasked(card);
  useClosingTaps(card, onDone);
  return (
    <section
      ref={card}
      class="follow-prompt"
      style={{ width: computeDialogWidth(), height: HEIGHT }}
      aria-label={texts.followPrompt}
    >
      <DecoratedAvatar profile={host.value} size={55} />
      <div class="words">
        <UserNameLine profile={host.value} size="title" weight={600} color="#333" />
        <p>{signature || texts.invitation}</p>
      </div>
      <PrimaryButton
        label={texts.follow}
        width={70}
        height={36}
        radius={18}
        labelStyle={{ size: 'medium', spacing: 0 }}
        onPress={follow}
      />
    </section>
  );
}

/** A tap beside the card closes it once people have had the time to see it, and also does what it is for. */
function useClosingTaps(card: RefObject<HTMLElement | null>, close: () => void): void {
  useLayoutEffect(() => {
    const view = card.current;
    const room = view?.closest('.layer');
    const tapped = ({ target }: Event) => {
      if (!view?.contains(target as Node) && !view?.matches('[data-unasked]')) close();
    };
    room?.addEventListener('click', tapped);
    return () => room?.removeEventListener('click', tapped);
  }, [close]);
}
