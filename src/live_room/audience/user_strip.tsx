import type { VNode } from 'preact';
import { memo } from 'preact/compat';
import { useRef, useState } from 'preact/hooks';
import type { UserId } from '#data/ids.ts';
import type { UserInfo } from '#data/people/user_info.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RoomUserListModel } from './room_user_list_model.ts';
import './user_strip.css';

/** The maximum number of faces. Few people would scroll further. */
const MAX_FACES = 40;
/** The width of a face and its margin, in pixels. */
const FACE_WIDTH = 41;
/**
 * The number of faces that animate when people come and leave: about as many as are visible. The style sheet
 * has the same number.
 */
const MAX_ANIMATED = 8;

/** The audience as a row of faces. New ones grow into place, leaving ones shrink away. */
export function UserStripView() {
  const openProfile = useOpenProfile();
  // Until the strip is scrolled, only the visible faces are rendered. More would slow down a busy room.
  const [scrolled, setScrolled] = useState(false);
  const most = scrolled ? MAX_FACES : Math.ceil(screenMetrics.value.width / FACE_WIDTH);
  const users = useHolder(RoomUserListModel).users.value.slice(0, most);
  const drawn = useRef<readonly UserInfo[]>([]);
  const [, draw] = useState(0);
  const here = new Set(users.map(({ id }) => id));
  drawn.current = withLeaving(users, drawn.current, here);

  const drop = (gone: UserInfo) => {
    if (here.has(gone.id)) return;
    drawn.current = drawn.current.filter(({ id }) => id !== gone.id);
    draw((count) => count + 1);
  };
  return (
    <div class="user-strip" onScroll={({ currentTarget }) => setScrolled(currentTarget.scrollLeft > 0)}>
      {drawn.current.map((user) => (
        <div key={user.id} class={here.has(user.id) ? '' : 'leaving'} onTransitionEnd={() => drop(user)}>
          <Face user={user} onTap={openProfile} />
        </div>
      ))}
    </div>
  );
}

interface FaceProps {
  user: UserInfo;
  onTap: (user: UserInfo) => void;
}

/** Memoized: the other faces do not render again when somebody comes or leaves. */
const Face = memo(function Face({ user, onTap }: FaceProps) {
  return (
    <DecoratedAvatar
      profile={user}
      size={36}
      masked={user.masked === true}
      inRoom={user}
      onPress={() => onTap(user)}
    />
  );
}) as (props: FaceProps) => VNode;

/** Puts people who have just left back into the list, behind their former neighbour, while they shrink away. */
function withLeaving(
  users: readonly UserInfo[],
  before: readonly UserInfo[],
  here: ReadonlySet<UserId>,
): readonly UserInfo[] {
  const next = [...users];
  before.forEach((user, at) => {
    if (at < MAX_ANIMATED && !here.has(user.id)) next.splice(Math.min(at, next.length), 0, user);
  });
  return next;
}
