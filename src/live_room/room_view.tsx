/*
 * Lays the room's controls over the picture: header, call strip, chat, gift effects, footer and a
 * side drawer. `RoomView` keeps one piece of state of its own, whether the person is writing and
 * to whom, and it swaps the bottom bar for the input bar. Taps on people, ranking, gifts and tools
 * go to the sheets from `useRoomSheets`, which in turn can start writing or open the drawer. The
 * media controller's `stageHidden` replaces all of this with a single button.
 */
import { useCallback, useEffect, useRef, useState } from 'preact/hooks';
import type { RoomChatLine } from '#data/room_messages.ts';
import { IconButton } from '#ui_kit/buttons.tsx';
import { EmptyStateView } from '#ui_kit/empty_state_view.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { Center } from '#ui_kit/layout.tsx';
import { failureText } from '#ui_kit/run_action.ts';
import { headerBarHeight, screenMetrics } from '#ui_kit/screen_metrics.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { RoomBottomBar } from './room_bottom_bar.tsx';
import { RoomCallStrip } from './room_call_strip.tsx';
import { RoomChatInputBar } from './room_chat_input_bar.tsx';
import { RoomChatList } from './room_chat_list.tsx';
import { RoomCounterPill } from './room_counter_pill.tsx';
import { RoomGiftEffects } from './room_gift_effects.tsx';
import { RoomHostHeader } from './room_host_header.tsx';
import { chatHeight, RoomPanelModel } from './room_panel_model.ts';
import { RoomStateHolder } from './room_state_holder.ts';
import './room_view.css';
import { SideListDrawer, type SideListDrawerHandle } from './side_list_drawer.tsx';
import { texts } from './texts.ts';
import { useRoomSheets, useSwitchRoom } from './use_room_sheets.tsx';
import { UserStripView } from './user_strip.tsx';
import { RoomMediaController } from './video/room_media_controller.ts';

/** What lies over the picture of a room: who is there, what they say, and what one can do. */
export function RoomView() {
  const room = useHolder(RoomStateHolder);
  const media = useHolder(RoomMediaController);
  const page = useLayer().stack.around;
  // Null means nobody is writing; `{ to: null }` means writing without answering a line; `{ to:
  // line }` answers that line. The wrapper object is what keeps the first two apart.
  const [speaking, speak] = useState<{ to: RoomChatLine | null } | null>(null);
  const drawer = useRef<SideListDrawerHandle>(null);
  // The drawer's handle is read when the sheet calls, not now: on the first render the ref is
  // still empty.
  const sheets = useRoomSheets({ speak: (to) => speak({ to }), openDrawer: () => drawer.current?.open() });
  const switchRoom = useSwitchRoom();
  // Kept the same between renders, so the chat list does not get a new callback whenever writing
  // starts or ends.
  const answer = useCallback((line: RoomChatLine) => speak({ to: line }), []);
  const header = headerBarHeight();

  // Has to stand after the hooks above, which must run in the same order on every render.
  // `speaking` outlives the cleared stage, so an open input bar is there again afterwards.
  if (media.stageHidden.value) return <ClearedStage />;
  return (
    <div class={speaking ? 'room-view speaking' : 'room-view'} style={{ '--header': `${header}px` }}>
      <header>
        <div class="first">
          <IconButton icon="back" label={texts.back} onPress={() => page?.close()} />
          <RoomHostHeader onHostTap={sheets.openUserCard} />
          <UserStripView onUserTap={sheets.openUserCard} />
        </div>
        <div class="second">
          <RoomCounterPill onTap={sheets.openRanking} />
        </div>
      </header>
      <RoomCallStrip />
      {speaking && <button type="button" class="hush" aria-label={texts.close} onClick={() => speak(null)} />}
      {room.error.value ? (
        <Center class="room-error">
          <EmptyStateView message={failureText(room.error.value)} action={() => room.connect()} />
        </Center>
      ) : (
        <ChatArea onAnswer={answer} />
      )}
      <RoomGiftEffects onUserTap={sheets.openUserCard} />
      <footer>
        {speaking ? (
          <RoomChatInputBar target={speaking.to} onClose={() => speak(null)} />
        ) : (
          <RoomBottomBar
            panelOpen={false}
            onSpeak={() => speak({ to: null })}
            onTools={sheets.openRoomMenu}
            onGames={null}
            onGifts={() => sheets.openGifts()}
            onOfferPending={sheets.showOffer}
          />
        )}
      </footer>
      <SideListDrawer handle={drawer} onRoomTap={({ id }) => switchRoom(id)} />
    </div>
  );
}

/** The chat is as high as the person or a call wants it. */
function ChatArea({ onAnswer }: { onAnswer: (line: RoomChatLine) => void }) {
  const { mode } = useHolder(RoomPanelModel);
  const area = useRef<HTMLDivElement>(null);
  // Zero until the first effect has measured the area. A `high` or `full` chat therefore has no
  // height in the first render, while `low` starts at its minimum of 150.
  const [room, measure] = useState(0);
  const screen = screenMetrics.value;
  // Measures the outer element, not the inner one whose height is the result. With 600 pixels
  // measured, `low` gives 0.3 * 600 = 180, `high` gives 360 and `full` gives 600. It measures
  // again when the screen metrics change, not when the mode does.
  useEffect(() => measure(area.current?.clientHeight ?? 0), [screen]);
  return (
    <div ref={area} class="chat-area">
      <div style={{ height: chatHeight(mode.value, room, screen) }}>
        <RoomChatList onAnswer={onAnswer} />
      </div>
    </div>
  );
}

/** Nothing but the picture, and the way back to everything else. */
function ClearedStage() {
  const { stageHidden } = useHolder(RoomMediaController);
  return (
    <div class="cleared-stage">
      <IconButton
        icon="eye"
        label={texts.showStage}
        onPress={() => {
          // `RoomView` reads this signal while rendering, so setting it brings the header, chat
          // and footer back.
          stageHidden.value = false;
        }}
      />
    </div>
  );
}
