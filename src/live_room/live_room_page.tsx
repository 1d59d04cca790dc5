/*
 * Shows a live room from entering it to leaving it. The page first runs an entrance, which finds
 * the host and builds the room's holders, and shows a spinner or a failure with a retry until
 * then. Once inside, it provides those holders to the subtree, where the header, chat, input bar
 * and notices each read the state they need. A person who is removed gets a dialog that closes the
 * page.
 */
import { useCallback, useEffect } from 'preact/hooks';
import { RemovableListState } from '#account/removable_list_state.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { FeedEntry } from '#data/feed_entry.ts';
import type { RoomChatLine } from '#data/room_messages.ts';
import { Badge } from '#ui_kit/badge.tsx';
import { IconButton } from '#ui_kit/buttons.tsx';
import { ConfirmDialogView } from '#ui_kit/confirm_dialog.tsx';
import { EmptyStateView } from '#ui_kit/empty_state_view.tsx';
import { useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { Center, Column, Positioned, Row, Stack } from '#ui_kit/layout.tsx';
import { PageFrame } from '#ui_kit/page_frame.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { failureText } from '#ui_kit/run_action.ts';
import { Spinner } from '#ui_kit/spinner.tsx';
import { Switcher } from '#ui_kit/switcher.tsx';
import { Text } from '#ui_kit/text.tsx';
import { colors } from '#ui_kit/theme.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { HolderProvider, useHolder, useHolderScope } from '#ui_kit/use_holder.tsx';
import { enterRoom } from './enter_room.ts';
import './live_room_page.css';
import { RoomCallStrip } from './room_call_strip.tsx';
import { RoomChatFeed } from './room_chat_feed.ts';
import { RoomChatList } from './room_chat_list.tsx';
import { RoomEntrance } from './room_entrance.ts';
import { RoomFiguresRow, RoomHostPill, RoomNotices } from './room_header.tsx';
import { RoomInputBar } from './room_input_bar.tsx';
import { nameOf } from './room_line_view.tsx';
import { RoomSideState } from './room_side_state.ts';
import { RoomStateHolder } from './room_state_holder.ts';
import { texts } from './texts.ts';

export interface LiveRoomPageProps {
  roomId: string;
  /** The room as the list told of it that the person comes from. */
  entry?: FeedEntry;
}

/** A live room, as far as it can be heard and read. */
export function LiveRoomPage({ roomId, entry }: LiveRoomPageProps) {
  // The scope outside the room. It is handed to the entering step, while the views inside get the
  // scope that comes out of it.
  const around = useHolderScope();
  const rooms = useHolder(RemovableListState);
  // The host comes from the list entry if there is one, which spares the lookup. Otherwise the
  // owner of the room's record is taken, as when the page is opened with just a room id.
  const entrance = useController(
    () =>
      new RoomEntrance(
        async () => entry?.host ?? (await rooms.fetchCachedRecord(roomId)).owner,
        (host) => enterRoom(around, roomId, host),
      ),
  );
  const state = entrance.entrance.value;
  // The room's views are rendered only in this state, because they look up holders that exist only
  // in the scope provided here.
  if (state.kind === 'inside') {
    return (
      <HolderProvider scope={state.holders}>
        <Room />
      </HolderProvider>
    );
  }
  return (
    <PageFrame title={texts.room}>
      <Center height="100%">
        {state.kind === 'opening' ? (
          <Spinner />
        ) : (
          <EmptyStateView message={failureText(state.error)} action={() => entrance.open()} />
        )}
      </Center>
    </PageFrame>
  );
}

/**
 * The room once entered. It must be rendered below the provider of the room's holders.
 */
function Room() {
  const room = useHolder(RoomStateHolder);
  // Carries the chat line being answered from the chat list to the input bar. The holder is passed
  // on as it is, and its value is not read here, so choosing a line does not render the whole room
  // again.
  const answered = useController(() => new ValueHolder<RoomChatLine | null>(null));
  // Keeps the same function across renders, so the chat list does not get a new callback each time
  // the room renders.
  const answer = useCallback((line: RoomChatLine) => {
    answered.value = line;
  }, []);
  useFarewell();
  // An ended room loses its input bar but keeps its chat, with a note below it. An error is
  // different: it takes the place of the chat and offers to connect again. Both can hold at once,
  // as they are read separately.
  return (
    <PageFrame
      leading={<Leading />}
      transparent
      scrolls={false}
      footer={!room.ended.value && <RoomInputBar answered={answered} />}
    >
      <Backdrop />
      <Column height="100%" style={{ position: 'relative', paddingTop: 'calc(52px + var(--inset-top))' }}>
        <RoomFiguresRow />
        <RoomNotices />
        <RoomCallStrip />
        {room.error.value ? (
          <Center grow={1}>
            <EmptyStateView message={failureText(room.error.value)} action={() => room.connect()} />
          </Center>
        ) : (
          <RoomChatList onAnswer={answer} />
        )}
        <LatestArrival />
        {room.ended.value && (
          <Text color={colors.greyText} align="center" style={{ padding: 16 }}>
            {texts.ended}
          </Text>
        )}
      </Column>
    </PageFrame>
  );
}

/** The room's cover, fading into the ground of the page. */
function Backdrop() {
  // The detail may still be missing, or have no cover. The backdrop then stays as an empty box of
  // the same size.
  const { detail } = useHolder(RoomStateHolder);
  const coverUrl = detail.value?.coverUrl;
  return (
    <Positioned top={0} left={0} right={0} height="70%" class="room-backdrop">
      {coverUrl && <RemoteImage src={coverUrl} height="100%" instead="" />}
    </Positioned>
  );
}

/** The way back leads to where the messages are. */
function Leading() {
  // The unread mark is also spoken as part of the button's label, since the dot alone says nothing
  // to a screen reader. The dot lets touches through, so it does not cover a part of the button.
  const { hasUnread } = useHolder(RoomSideState);
  const layer = useLayer();
  return (
    <Row>
      <Stack>
        <IconButton
          icon="back"
          label={hasUnread.value ? `${texts.back}，${texts.unread}` : texts.back}
          onPress={() => void layer.stack.back()}
        />
        <Positioned top={8} right={6} style={{ display: 'flex', pointerEvents: 'none' }}>
          <Badge count={hasUnread.value ? 1 : 0} dot />
        </Positioned>
      </Stack>
      <RoomHostPill />
    </Row>
  );
}

/** One line is kept for those who come without one of their own. */
function LatestArrival() {
  // The row keeps its height of 30 when there is no arrival, so the chat above does not jump when
  // the first one comes.
  const { latestArrival } = useHolder(RoomChatFeed);
  const line = latestArrival.value;
  return (
    <Row height={30} padding={[0, 12]}>
      {line && (
        <Switcher show={line.sender.id} how="up" ms={150}>
          <Text size={13} color={colors.greyText} lines={1}>
            {nameOf(line.sender)} {line.text}
          </Text>
        </Switcher>
      )}
    </Row>
  );
}

/** Whoever is sent out is told why, and can only leave. */
function useFarewell(): void {
  const { removed } = useHolder(RoomStateHolder);
  const layers = useLayers();
  const page = useLayer();
  const message = removed.value;
  // Runs again only when the message changes, so further renders do not stack up more dialogs.
  // Null means that the person is still in the room, while an empty message would still open the
  // dialog.
  useEffect(() => {
    if (message === null) return;
    void layers.dialog(
      (dialog) => {
        // The dialog lies above the page, so it is closed first and the page after it. As touches
        // outside and the back action do not close the dialog, its button is the way out that it
        // offers.
        const leave = () => {
          dialog.close();
          page.close();
        };
        return <ConfirmDialogView message={message} neutralButton={{ label: texts.leave, onTap: leave }} />;
      },
      { closesByTouch: false, closesByBack: false },
    );
  }, [message]);
}
