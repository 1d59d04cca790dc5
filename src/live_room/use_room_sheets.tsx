/*
 * Gathers what the sheets, cards and dialogs of a room need and returns the functions that open
 * them. Sheets lead to one another here: the ranking opens user cards and the gift panel, and a
 * user card or the menu opens the messages. What belongs to the surrounding view, the chat input
 * and the drawer, comes in as callbacks.
 */
import { useContext } from 'preact/hooks';
import { newRoomChatLine, type RoomChatLine } from '#data/room_messages.ts';
import { RouteName } from '#data/route_name.ts';
import { newUserInfoFromProfile, type UserInfo } from '#data/user_info.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { giftSources } from '#gifts/wire.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { useNavigation } from '#ui_kit/layers/navigation.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { ProfileCard } from '#ui_kit/people/profile_card.tsx';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { RankingSheet } from './audience/ranking_sheet.tsx';
import { OfferCard } from './prompts/offer_card.tsx';
import { RoomMessagesContext } from './room_messages_context.ts';
import { RoomToolSheet } from './room_tool_sheet.tsx';
import { texts } from './texts.ts';
import { useGiftPanel } from './use_gift_panel.tsx';
import { useShareRoom } from './use_share_room.tsx';
import { RoomMediaController } from './video/room_media_controller.ts';

/**
 * Shared by the user card and the messages, so that the room stays visible behind both.
 */
const dim = 'rgb(20 18 24 / 20%)';

/**
 * What the sheets ask of the view that uses the hook, since neither action opens a layer here.
 */
interface RoomSheetActions {
  /** Opens the chat input, perhaps as a reply. */
  readonly speak: (to: RoomChatLine | null) => void;
  /**
   * Called from the entry for rooms in the menu.
   */
  readonly openDrawer: () => void;
}

/** Functions that open the sheets of a room. */
export function useRoomSheets({ speak, openDrawer }: RoomSheetActions) {
  // All hooks run here, on each rendering and in the same order; the functions below only use
  // their results.
  const layers = useLayers();
  const navigation = useNavigation();
  const media = useHolder(RoomMediaController);
  const telemetry = useHolder(Telemetry);
  const messages = useContext(RoomMessagesContext);
  const openGifts = useGiftPanel();
  const share = useShareRoom();

  // Accepts a bare profile as well as one with the details of a person in the room. Where these
  // are missing, masked is undefined and the comparison with true makes it false.
  const openUserCard = (user: UserProfile & Partial<UserInfo>) =>
    void layers.sheet(
      (sheet) => (
        <ProfileCard
          profile={user}
          masked={user.masked === true}
          inRoom={user}
          onMention={() => {
            // The card goes first, so that it does not stand over the chat input that opens next.
            sheet.close();
            // The line is never sent; it only carries the sender to whom the input is addressed,
            // hence the empty text.
            speak(newRoomChatLine({ kind: 'chat', text: '', sender: newUserInfoFromProfile(user) }));
          }}
          onChat={(profile) => {
            sheet.close();
            openMessages(profile.aliasId);
          }}
          onProfile={(profile) => {
            // Closed before the new page is pushed, so the card is not left open beneath it.
            sheet.close();
            void navigation.push(RouteName.userProfile, { userId: profile.id, profile });
          }}
        />
      ),
      { barrier: dim, label: texts.userCard },
    );

  // Only sets the shared signal, to which the stage reacts. A tap on the stage sets it back, and
  // so does the controller when a split layout or a shared stage begins.
  const clearStage = () => {
    media.stageHidden.value = true;
    telemetry.reportEventIfEnabled('roomControl', { control: 'hide_stage' });
  };

  const openRoomMenu = () =>
    void layers.showModalRoute(
      (sheet) => (
        <RoomToolSheet
          onClose={() => sheet.close()}
          onRooms={openDrawer}
          onMessages={() => openMessages()}
          onClearStage={clearStage}
          onShare={share}
        />
      ),
      { label: texts.tools },
    );

  const openRanking = () =>
    void layers.showModalRoute(
      (sheet) => (
        <RankingSheet
          onClose={() => sheet.close()}
          onUserTap={openUserCard}
          onGive={() => openGifts(undefined, giftSources.roomRanking)}
        />
      ),
      { label: texts.ranking },
    );

  // Declared after the functions that call it, which works because they run only once the whole
  // hook has run. The menu passes no peer, the user card the alias of the person shown.
  const openMessages = (peerId?: string | null) =>
    void layers.sheet(() => <div class="room-sheet">{messages(peerId)}</div>, {
      barrier: dim,
      label: texts.messages,
    });

  const showOffer = () =>
    void layers.dialog(() => <OfferCard />, { barrier: 'rgb(20 18 24 / 30%)', label: texts.offer });

  // Clearing the stage and opening messages are left out, as they are reached through the menu and
  // the card.
  return { openUserCard, openRoomMenu, openRanking, openGifts, showOffer };
}

/**
 * Derived from the hook, so that a function added there appears here by itself.
 */
export type RoomSheets = ReturnType<typeof useRoomSheets>;
