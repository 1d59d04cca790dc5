import { useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks';
import type { LoadOutcome } from '#core/paged_list.ts';
import { fillText } from '#core/text_table.ts';
import type { Clip } from '#data/posts/clip.ts';
import { RouteName } from '#data/route_name.ts';
import { MAX_TRANSFERS, type NewClip, type TransferManager } from '#media/transfers/transfer_manager.ts';
import { Transfers } from '#media/transfers/transfers.ts';
import { Gateway } from '#net/gateway.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { failureText, useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Center, Gap, Spacer } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors, textStyles } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useBack, useLayer, useLayers, usePageTitle } from '#ui_kit/layers/use_layers.ts';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { ClipCollection } from './clip_collection.ts';
import './clip_collection_page.css';
import { CreationButton } from '../series/creation_button.tsx';
import { SeriesRequests } from '../series/series_requests.ts';
import { texts } from '../texts.ts';
import { ClipOrderList } from './clip_order_list.tsx';
import { ClipRow } from './clip_row.tsx';
import { ClipTitleSheet } from './clip_title_sheet.tsx';

interface ClipCollectionPageProps {
  seriesId: string;
  /** The first clips of a series are free, this many. */
  freeClips: number;
}

const LARGE_TITLE_HEIGHT = 60;
const PAID_COLOR = 'rgb(255 167 36)';

/** Where the maker of a series adds, names and reorders its clips. */
export function ClipCollectionPage({ seriesId, freeClips }: ClipCollectionPageProps) {
  const layers = useLayers();
  const layer = useLayer();
  const navigation = useNavigation();
  const run = useRunAction();
  const gateway = useHolder(Gateway);
  const transfers = useHolder(Transfers).managerOf(seriesId);
  const collection = useController(
    () =>
      new ClipCollection(seriesId, new SeriesRequests(gateway), transfers, (error) =>
        layers.toast(failureText(error)),
      ),
  );
  const { items } = collection.clips.state.value;
  const order = collection.order.value;
  const [scrolled, setScrolled] = useState(false);
  const scrollTop = useRef(0);
  const arranging = order !== null;
  useLayoutEffect(() => {
    if (arranging) return;
    // The list begins at its top, and says so only if it is scrolled to an earlier position.
    scrollTop.current = 0;
    setScrolled(false);
  }, [arranging]);
  const title = items.length > 0 ? texts.manageClips : texts.addClips;
  usePageTitle(title);
  const largeTitle = items.length > 0 && !order;

  const leaveEditMode = async () => {
    if (collection.changed && !(await confirm(layers, { message: texts.askDiscardOrder }))) return false;
    collection.leaveEditing();
    return true;
  };
  const leavePage = async () => {
    if (!collection.changed || (await confirm(layers, { message: texts.askLeaveOrder }))) layer.close();
  };
  useBack(order ? leavePage : undefined);

  const openTransfers = async () => {
    await navigation.push(RouteName.transfers, { manager: transfers });
    if (!collection.order.peek()) void list.reload(); // clips may have been published meanwhile
  };
  const addClip = async () => {
    if (transfers.tasks.peek().length >= MAX_TRANSFERS) {
      const question = { message: texts.tooManyTransfers, accept: texts.seeTransfers };
      if (await confirm(layers, question)) void openTransfers();
      return;
    }
    if (order && !(await leaveEditMode())) return;
    const clip: NewClip | undefined = await navigation.push(RouteName.clipCreation);
    if (clip) transfers.addTask(clip);
  };

  const list = useMemo(() => {
    const { clips } = collection;
    const withTransfers = (load: () => Promise<LoadOutcome>) => () => {
      transfers.restoreTasks().catch(() => {}); // the list shows the failure
      return load();
    };
    return {
      state: clips.state,
      refresh: withTransfers(() => clips.refresh()),
      reload: withTransfers(() => clips.reload()),
      loadMore: () => clips.loadMore(),
    };
  }, [collection, transfers]);
  const renderClip = useMemo(() => {
    const open = ({ number }: Clip) =>
      void navigation.push(RouteName.clipPlayer, { seriesId, firstNumber: number ?? undefined });
    const remove = async (clip: Clip) => {
      if (await confirm(layers, { message: texts.askDeleteClip }))
        await run(() => collection.deleteClip(clip));
    };
    const rename = async (clip: Clip, written = clip.title) => {
      const title = await layers.sheet<string>(
        (sheet) => (
          <ClipTitleSheet clip={{ ...clip, title: written }} onSubmit={(text) => sheet.close(text)} />
        ),
        { label: texts.clipTitle },
      );
      if (title === undefined) return;
      const writeAgain = () => {
        void rename(clip, title);
        return false; // the failure has yet to be shown
      };
      await run(() => collection.renameClip(clip, title), undefined, { failed: writeAgain });
    };
    return (clip: Clip) => (
      <ListedClip
        clip={clip}
        free={clip.number === null ? null : clip.number <= freeClips}
        onOpen={() => open(clip)}
        onRemove={() => void remove(clip)}
        onRename={() => void rename(clip)}
      />
    );
  }, [collection, freeClips]);

  return (
    <PageFrame
      title={<span class={largeTitle && !scrolled ? 'bar-title hidden' : 'bar-title'}>{title}</span>}
      scrolls={false}
      actions={
        items.length > 0 &&
        (order ? (
          <>
            <BarAction label={texts.cancel} onPress={() => void leaveEditMode()} />
            <BarAction accent label={texts.save} onPress={() => void run(() => collection.saveOrder())} />
          </>
        ) : (
          <BarAction label={texts.arrange} onPress={() => collection.beginEditing()} />
        ))
      }
    >
      <div class="clip-collection">
        <TransferBanner transfers={transfers} onPress={() => void openTransfers()} />
        <div
          class="list"
          onScrollCapture={({ target }) => {
            scrollTop.current = (target as Element).scrollTop;
            setScrolled(scrollTop.current > LARGE_TITLE_HEIGHT);
          }}
        >
          {order ? (
            <ClipOrderList
              clips={order}
              firstTop={scrollTop.current - LARGE_TITLE_HEIGHT}
              onArrange={(clips) => collection.arrange(clips)}
            />
          ) : (
            <RefreshList
              list={list}
              keyOf={keyOfClip}
              gap={15}
              header={largeTitle ? <LargeTitle text={title} /> : <Gap size={10} />}
              renderItem={renderClip}
              footer={texts.holdToDelete}
              empty={<NoClips transfers={transfers} />}
            />
          )}
        </div>
      </div>
      <CreationButton
        floats
        label={items.length > 0 ? texts.uploadMoreClips : texts.uploadClip}
        onPress={() => void addClip()}
      />
    </PageFrame>
  );
}

/** The title above the first rows. The bar repeats it once it has scrolled away. */
function LargeTitle({ text }: { text: string }) {
  const { size, ...style } = textStyles.barTitle;
  return (
    <div aria-hidden="true">
      <Center height={LARGE_TITLE_HEIGHT}>
        <Text {...style} size={1.5 * size}>
          {text}
        </Text>
      </Center>
    </div>
  );
}

/** Shown for a series without clips. The first one may be uploading. */
function NoClips({ transfers }: { transfers: TransferManager }) {
  return <EmptyStateView message={transfers.count.value > 0 ? texts.clipsToCome : texts.noClips} />;
}

const keyOfClip = ({ id }: Clip) => id;

function BarAction({ label, accent, onPress }: { label: string; accent?: boolean; onPress: () => void }) {
  return (
    <Pressable onPress={onPress} style={{ padding: '10px 9px' }}>
      <Text size="medium" weight={500} color={accent ? colors.accent : colors.greyText}>
        {label}
      </Text>
    </Pressable>
  );
}

/** Number of clips that are uploading or have stopped; hidden when there are none. */
function TransferBanner({ transfers, onPress }: { transfers: TransferManager; onPress: () => void }) {
  const count = transfers.count.value;
  const stopped = transfers.tasks.value.filter(({ status }) => status.value !== null).length;
  if (count < 1) return null;
  return (
    <Pressable class="transfer-banner" onPress={onPress}>
      <Icon name="upload" size={14} color={colors.greyText} />
      {stopped > 0 ? (
        <Text size="compact" color={colors.accent}>
          {fillText(texts.clipsStopped, { count: stopped })}
        </Text>
      ) : (
        <Text size="compact">{fillText(texts.clipsOnTheirWay, { count })}</Text>
      )}
      <Spacer />
      <Icon name="forward" size={12} color={colors.faintText} />
    </Pressable>
  );
}

interface ListedClipProps {
  clip: Clip;
  free: boolean | null;
  onOpen: () => void;
  onRemove: () => void;
  onRename: () => void;
}

function ListedClip({ clip, free, onOpen, onRemove, onRename }: ListedClipProps) {
  const number = clip.number === null ? '' : fillText(texts.clipNumber, { number: clip.number });
  const title = `${number}${clip.title}` || texts.untitledClip;
  return (
    <div style={{ position: 'relative' }}>
      <Pressable class="clip-open" onPress={onOpen} onLongPress={onRemove}>
        <ClipRow
          picture={<RemoteImage src={clip.coverUrl} height="100%" fit="cover" />}
          title={title}
          seconds={clip.seconds}
          note={
            free === null
              ? undefined
              : { text: free ? texts.free : texts.paid, color: free ? colors.faintText : PAID_COLOR }
          }
        >
          <div style={{ width: 44 }} />
        </ClipRow>
      </Pressable>
      <div style={{ position: 'absolute', top: 38, right: 9 }}>
        <IconButton
          icon="edit"
          size={20}
          color={colors.greyText}
          label={fillText(texts.renameThisClip, { title })}
          onPress={onRename}
        />
      </div>
    </div>
  );
}
