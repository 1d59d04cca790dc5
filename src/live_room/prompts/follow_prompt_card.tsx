import { useLayoutEffect, useRef } from 'preact/hooks';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { useSetFollowed } from '#shared/people/use_people.ts';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { followDrag } from '#ui_kit/controls/follow_drag.ts';
import { computeDialogWidth } from '#ui_kit/frame/screen_metrics.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import './follow_prompt_card.css';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';

/** A card that asks the person whether they want to follow the host. */
export function FollowPromptCard({ onDone }: { onDone: () => void }) {
  const { host, roomId } = useHolder(RoomStateHolder);
  const setFollowed = useSetFollowed();
  const { id, signature, followed } = host.value;
  const follow = async () => {
    if (followed || (await setFollowed(id, true, roomId))) onDone();
  };
  const card = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => closeBySwipe(card.current?.closest<HTMLElement>('.layer'), onDone), []);
  return (
    <div ref={card} class="follow-prompt" style={{ width: computeDialogWidth() }}>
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
    </div>
  );
}

/** The first swipe closes the card, wherever it begins, instead of going to the next room. */
function closeBySwipe(layer: HTMLElement | null | undefined, close: () => void): (() => void) | undefined {
  if (!layer) return;
  layer.addEventListener('wheel', close, { passive: true }); // removed together with the layer
  return followDrag(layer, {
    axis: 'y',
    bothWays: true,
    ended: (_by, _speed, cancelled) => cancelled || close(),
  });
}
