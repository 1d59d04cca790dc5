import type { ComponentChildren } from 'preact';
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { Relations } from '#account/people/relations.ts';
import { giftSources } from '#gifts/wire.ts';
import { FeatureGuide } from '#shared/guide/feature_guide.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Center } from '#ui_kit/frame/layout.tsx';
import { RenderLater } from '#ui_kit/frame/render_later.tsx';
import { headerBarHeight, screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { useEvents } from '#ui_kit/hooks/use_events.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useBack, useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { Text } from '#ui_kit/text/text.tsx';
import '../audience/room_counter_pill.css';
import { RoomCounterPill } from '../audience/room_counter_pill.tsx';
import { useHeldBanners } from '../banners/room_banner_queue.ts';
import { useHostCall } from '../call_offer/use_host_call.ts';
import { ChallengeStage } from '../challenge/challenge_stage.tsx';
import { RoomChatFeed } from '../chat/room_chat_feed.ts';
import { useRoomChatInput } from '../chat/room_chat_input.ts';
import { RoomChatInputBar } from '../chat/room_chat_input_bar.tsx';
import { RoomChatList, type RoomChatListProps } from '../chat/room_chat_list.tsx';
import { ContestStage } from '../contest/contest_stage.tsx';
import { CompletionOverlayView } from '../doors/completion_overlay.tsx';
import { EntryListPanel } from '../games/entry_list_panel.tsx';
import { RoomNoticeBanner } from '../notices/room_notice_banner.tsx';
import { FollowPrompt } from '../prompts/follow_prompt_card.tsx';
import { NoticeOverlayPanel } from '../prompts/notice_overlay_panel.tsx';
import { RoomEventCarousel } from '../sides/room_event_carousel.tsx';
import { RoomCards } from '../sides/room_side_columns.tsx';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { AboveChat } from './above_chat.tsx';
import { useSwipeLock } from './feed_swipe_lock.ts';
import { useOpenGifts } from './open_gifts.ts';
import { RoomBottomBar } from './room_bottom_bar.tsx';
import { RoomHostHeader } from './room_host_header.tsx';
import { chatHeight, MessagePanelMode, RoomPanelModel } from './room_panel_model.ts';
import './room_view.css';
import { UserStripView } from '../audience/user_strip.tsx';
import { SideListDrawer, type SideListDrawerHandle } from '../sides/side_list_drawer.tsx';
import { TwoPageSwipeView } from '../sides/two_page_swipe_view.tsx';
import { texts } from '../texts.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import { type RoomSheets, useRoomSheets } from './use_room_sheets.tsx';
import { useSwitchRoom } from './use_switch_room.ts';

const REMINDER_MS = 60_000;
/** If something else is open by then, the reminder waits this long and tries again. */
const REMIND_LATER_MS = 5000;

/** Everything over a room's picture. A swipe moves it aside. */
export function RoomView() {
  const { stageHidden, overlayAside, closed } = useHolder(RoomMediaController);
  const ended = useHolder(RoomStateHolder).ended.value;
  const switchRoom = useSwitchRoom();
  const page = useLayer().stack.around;
  useHostCall();
  const reminder = useFollowReminder();
  useFocusOnBar(stageHidden.value);
  useEffect(() => {
    closed.value = ended;
    if (ended) stageHidden.value = false; // only the chat is left to show
  }, [ended]);
  return (
    <>
      <Switcher show={stageHidden.value} fills>
        {stageHidden.value ? (
          <ClearedStage />
        ) : (
          <TwoPageSwipeView
            first={ended ? null : <NoticeOverlayPanel />}
            second={<Foreground reminder={reminder} />}
            onAside={(aside) => {
              overlayAside.value = aside;
            }}
          />
        )}
      </Switcher>
      <CompletionOverlayView onLeave={() => page?.close()} onRoomTap={({ id }) => switchRoom(id)} />
    </>
  );
}

/** The room's header, chat, cards and controls. */
function Foreground({ reminder }: { reminder: FollowReminder }) {
  const drawer = useRef<SideListDrawerHandle>(null);
  const { speaking, speak, closeInput } = useRoomChatInput();
  const sheets = useRoomSheets(() => drawer.current?.open());
  const openGifts = useOpenGifts();
  const openGiftsFromChat = useOpenGifts(giftSources.roomChat);
  const layers = useLayers();
  const openGiftsFromNotice = useOpenGifts(giftSources.roomNotice);
  const games = useGames();
  const switchRoom = useSwitchRoom();
  const ended = useHolder(RoomStateHolder).ended.value;
  const gamesOffered = useHolder(CurrentUserStore).profile.value?.gamesOffered === true;
  const writing = speaking !== null;
  const busy = writing || games.open;
  const { height, keyboard } = screenMetrics.value;
  const hasSpace = height >= 430;
  const asksToFollow = reminder.due && hasSpace && !ended && !busy;
  useSwipeLock(busy); // going to the next room would discard the text or the game
  useLowChat(busy);
  useHeldBanners(writing && height - keyboard < 430); // they would cover the chat
  useFocusOnBar(writing);
  useFocusOnBar(games.open);
  useFollowLine();
  useEffect(() => {
    if (!ended) return;
    closeInput();
    games.close();
    drawer.current?.close();
    layers.viewEnded();
  }, [ended]);
  const gamesHeight = Math.max(0, games.height - screenMetrics.value.insets.bottom);
  const state = speaking ? ' speaking' : games.open ? ' playing' : '';
  return (
    <div class={`room-view${state}`} style={{ '--header': `${headerBarHeight()}px` }}>
      {!ended && <ContestStage />}
      {!ended && <ChallengeStage />}
      <RoomHeader sheets={sheets} onNotice={gamesOffered ? games.show : () => openGiftsFromNotice()} />
      {speaking && (
        <button type="button" class="input-backdrop" aria-label={texts.close} onClick={closeInput} />
      )}
      <div class="middle">
        <AboveChat busy={busy} />
        <ChatRow>
          <ChatArea onAnswer={speak} onGiftTap={openGiftsFromChat} />
          <RenderLater>{!ended && <RoomCards away={busy} />}</RenderLater>
        </ChatRow>
      </div>
      <FollowPrompt open={asksToFollow} onDone={reminder.end} />
      {games.open && (
        <EntryListPanel onClose={games.askToClose} onLeaveList={games.close} onShift={games.setHeight} />
      )}
      <footer style={{ '--panel': `${gamesHeight}px` }}>
        {speaking ? (
          <RoomChatInputBar target={speaking.to} onNoAnswer={() => speak(null)} onClose={closeInput} />
        ) : (
          <RoomBottomBar
            panelOpen={games.open}
            onSpeak={() => speak(null)}
            onTools={sheets.openRoomMenu}
            onGames={gamesOffered ? games.show : null}
            onGifts={ended ? null : () => openGifts()}
            onOfferPending={sheets.showOffer}
          />
        )}
      </footer>
      {!busy && <SideListDrawer handle={drawer} onRoomTap={({ id }) => switchRoom(id)} />}
    </div>
  );
}

interface RoomHeaderProps {
  sheets: RoomSheets;
  onNotice: () => void;
}

function RoomHeader({ sheets, onNotice }: RoomHeaderProps) {
  const { ended } = useHolder(RoomStateHolder);
  const page = useLayer().stack.around;
  return (
    <header>
      <div class="first">
        <IconButton icon="back" label={texts.back} onPress={() => page?.close()} />
        <RoomHostHeader />
        <UserStripView />
      </div>
      <div class="second">
        {ended.value && (
          <Text size="small" class="room-pill">
            {texts.over}
          </Text>
        )}
        <RoomCounterPill onTap={sheets.openRanking} />
        <RoomNoticeBanner onPress={onNotice} />
        {!ended.value && <RoomEventCarousel />}
      </div>
    </header>
  );
}

/** Lowers the chat while a keyboard or a game is open, so that some of the picture stays visible. */
function useLowChat(low: boolean): void {
  const panel = useHolder(RoomPanelModel);
  useLayoutEffect(() => {
    if (!low) return;
    panel.setSelectedTab(MessagePanelMode.low);
    return () => panel.restoreHeight();
  }, [low, panel]);
}

/** When a view that had the focus closes, the button for the text field takes it. Enter then opens the field again. */
function useFocusOnBar(open: boolean): void {
  useLayoutEffect(() => {
    if (!open) return;
    return () => {
      const { activeElement } = document;
      if (activeElement !== document.body && !activeElement?.closest('[inert]')) return;
      const button = document.querySelector<HTMLElement>('.room-bar > .say:not([inert] *)');
      button?.focus({ preventScroll: true, focusVisible: false });
    };
  }, [open]);
}

/** Adds a chat line when the person follows the host from any place in the room. */
function useFollowLine(): void {
  const { host } = useHolder(RoomStateHolder);
  const feed = useHolder(RoomChatFeed);
  useEvents(useHolder(Relations).relationChanges, ({ userId, followed }) => {
    if (followed && userId === host.peek().id) feed.addFollowLine();
  });
}

interface FollowReminder {
  readonly due: boolean;
  readonly end: () => void;
}

/** Becomes due once, after the person has stayed for a while, unless they follow the host. */
function useFollowReminder(): FollowReminder {
  const { host, ended } = useHolder(RoomStateHolder);
  const { stageHidden, overlayAside, coveredBelow } = useHolder(RoomMediaController);
  const panel = useHolder(RoomPanelModel);
  const hints = useHolder(FeatureGuide);
  const { covered } = useLayer();
  const layers = useLayers();
  const [due, setDue] = useState(false);
  useEvents(useHolder(Relations).relationChanges, ({ userId }) => {
    if (userId === host.peek().id) setDue(false); // the person has decided
  });
  useEffect(() => {
    const isBusy = () =>
      panel.busy ||
      coveredBelow.peek() > 0 || // a game is open, whatever the height of the chat
      stageHidden.peek() ||
      overlayAside.peek() ||
      covered.peek() ||
      layers.depth.peek() > 0 ||
      hints.current.peek().length > 0;
    const remind = () => {
      if (host.peek().followed === true || ended.peek()) return;
      if (isBusy()) timer = setTimeout(remind, REMIND_LATER_MS);
      else setDue(true);
    };
    let timer = setTimeout(remind, REMINDER_MS);
    return () => clearTimeout(timer);
  }, []);
  return { due, end: () => setDue(false) };
}

/** The panel of small games. */
function useGames() {
  const media = useHolder(RoomMediaController);
  const layers = useLayers();
  const [open, setOpen] = useState(false);
  const setHeight = (height: number) => {
    media.coveredBelow.value = height;
  };
  const show = () => {
    media.resetCallView();
    setOpen(true);
  };
  const close = () => {
    setOpen(false);
    setHeight(0);
  };
  const askToClose = async () => {
    if (await confirm(layers, { message: texts.leaveGame })) close();
  };
  return { open, height: media.coveredBelow.value, setHeight, show, close, askToClose };
}

/** The chat, at the height that the person or a contest has set, and the cards beside it. */
function ChatRow({ children }: { children: ComponentChildren }) {
  const { mode, card } = useHolder(RoomPanelModel);
  return (
    <div class="chat-row" style={{ height: chatHeight(mode.value, screenMetrics.value, card.value) }}>
      {children}
    </div>
  );
}

function ChatArea(taps: RoomChatListProps) {
  const { error, connect } = useConnection();
  return (
    <div class="chat-area">
      {error ? (
        <Center class="room-error">
          <EmptyStateView message={failureText(error)} action={connect} />
        </Center>
      ) : (
        <RoomChatList {...taps} />
      )}
    </div>
  );
}

function useConnection() {
  const room = useHolder(RoomStateHolder);
  return { error: room.error.value, connect: () => room.connect() };
}

/** Only the picture, with a button that brings everything else back. */
function ClearedStage() {
  const { stageHidden } = useHolder(RoomMediaController);
  const show = () => {
    stageHidden.value = false;
  };
  useBack(show, { byEscape: true });
  return (
    <div class="cleared-stage">
      <IconButton icon="eye" label={texts.showStage} onPress={show} />
    </div>
  );
}
