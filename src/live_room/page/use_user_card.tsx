import { newUserInfoFromProfile, type UserInfo } from '#data/people/user_info.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { newRoomChatLine } from '#data/rooms/room_messages.ts';
import { RouteName } from '#data/route_name.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { ProfileCard } from '#shared/people/profile_card.tsx';
import { shade } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import type { RoomChatInput } from '../chat/room_chat_input.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';
import { useOpenMessages } from './use_open_messages.tsx';

/** Opens the card of somebody in the room. */
export function useUserCard({ speak }: Pick<RoomChatInput, 'speak'>) {
  const layers = useLayers();
  const room = useHolder(RoomStateHolder);
  const navigation = useNavigation();
  const openMessages = useOpenMessages();
  return (user: UserProfile & Partial<UserInfo>) =>
    void layers.sheet(
      (sheet) => (
        <ProfileCard
          profile={user}
          masked={user.masked === true}
          inRoom={user}
          fan={room.detail.peek()?.fans.get(user.id)}
          onMention={() => {
            sheet.close();
            speak(newRoomChatLine({ kind: 'chat', text: '', sender: newUserInfoFromProfile(user) }));
          }}
          onChat={(profile) => {
            sheet.close();
            openMessages(profile.aliasId);
          }}
          onProfile={(profile) => {
            sheet.close();
            void navigation.push(RouteName.userProfile, { userId: profile.id, profile });
          }}
        />
      ),
      { barrier: shade(20), label: texts.userCard },
    );
}
