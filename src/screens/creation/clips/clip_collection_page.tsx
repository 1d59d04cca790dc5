import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { RouteName } from '#data/route_name.ts';
import { MAX_TRANSFERS, type NewClip, type TransferManager } from '#media/transfers/transfer_manager.ts';
import { Transfers } from '#media/transfers/transfers.ts';
import { Gateway } from '#net/gateway.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Center, Gap } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors, textStyles } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useBack, useLayer, useLayers, usePageTitle } from '#ui_kit/layers/use_layers.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { ClipCollection } from './clip_collection.ts';
import './clip_collection_page.css';
import { CreationButton } from '../series/creation_button.tsx';
import { SeriesRequests } from '../series/series_requests.ts';
import { texts } from '../texts.ts';
import { ClipList } from './clip_list.tsx';
import { ClipOrderList } from './clip_order_list.tsx';
import { TransferBanner } from './transfer_banner.tsx';

interface ClipCollectionPageProps {
  seriesId: string;
  /** The number of clips at the start of the series that are free. */
  freeClips: number;
}

const LARGE_TITLE_HEIGHT = 60;

/** The page where the maker of a series adds, names and reorders its clips. */
export function ClipCollectionPage({ seriesId, freeClips }: ClipCollectionPageProps) {
  const gateway = useHolder(Gateway);
  const transfers = useHolder(Transfers).managerOf(seriesId);
  const collection = useController(
    () => new ClipCollection(seriesId, freeClips, new SeriesRequests(gateway), transfers),
  );
  const hasClips = collection.state.value.items.length > 0;
  const order = collection.order.value;
  const title = hasClips ? texts.manageClips : texts.addClips;
  usePageTitle(title);
  useBackFromOrder(collection);
  const { openTransfers, addClip } = useUploads(collection, transfers);
  const scroll = useListScroll(order !== null);
  const barTitleHidden = hasClips && !order && !scroll.pastLargeTitle;

  return (
    <PageFrame
      title={<span class={barTitleHidden ? 'bar-title hidden' : 'bar-title'}>{title}</span>}
      scrolls={false}
      actions={hasClips && <OrderActions collection={collection} />}
    >
      <div class="clip-collection">
        <TransferBanner transfers={transfers} onPress={() => void openTransfers()} />
        <div class="list" onScrollCapture={scroll.follow}>
          {order ? (
            <ClipOrderList
              clips={order}
              firstTop={scroll.top.current - LARGE_TITLE_HEIGHT}
              onMove={(from, to) => collection.moveClip(from, to)}
            />
          ) : (
            <ClipList
              collection={collection}
              transfers={transfers}
              header={hasClips ? <LargeTitle text={title} /> : <Gap size={10} />}
            />
          )}
        </div>
      </div>
      <CreationButton
        floats
        label={hasClips ? texts.uploadMoreClips : texts.uploadClip}
        commits // it lies under the button that starts an upload: another tap there would open an empty form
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

/** Follows the scroll position of the list. */
function useListScroll(reordering: boolean) {
  const top = useRef(0);
  const [pastLargeTitle, setPastLargeTitle] = useState(false);
  const moveTo = (position: number) => {
    top.current = position;
    setPastLargeTitle(position > LARGE_TITLE_HEIGHT);
  };
  useLayoutEffect(() => {
    // The list starts at its top again. If it returns to an earlier position, a scroll event follows.
    if (!reordering) moveTo(0);
  }, [reordering]);
  return { top, pastLargeTitle, follow: ({ target }: Event) => moveTo((target as Element).scrollTop) };
}

/** The buttons in the bar to reorder the clips. */
function OrderActions({ collection }: { collection: ClipCollection }) {
  const layers = useLayers();
  const run = useRunAction();
  if (!collection.order.value) {
    return <BarAction label={texts.arrange} onPress={() => collection.beginEditing()} />;
  }
  const save = () =>
    run(
      (here) => collection.saveOrder(here),
      () => {
        // Whoever pressed Back meanwhile was asked about an order that is saved by now.
        if (layers.top?.options.label === texts.askLeaveOrder) layers.top.close();
      },
    );
  return (
    <>
      <BarAction label={texts.cancel} onPress={() => void leaveOrder(collection, layers)} />
      <BarAction accent label={texts.save} onPress={() => void save()} />
    </>
  );
}

function BarAction({ label, accent, onPress }: { label: string; accent?: boolean; onPress: () => void }) {
  return (
    <Pressable onPress={onPress} style={{ padding: '10px 9px' }}>
      <Text size="medium" weight={500} color={accent ? colors.accent : colors.greyText}>
        {label}
      </Text>
    </Pressable>
  );
}

/** Ends reordering. Asks first if changes would be lost; resolves to false when the person keeps them. */
async function leaveOrder(collection: ClipCollection, layers: LayerStack): Promise<boolean> {
  if (collection.changed && !(await confirm(layers, { message: texts.askDiscardOrder }))) return false;
  collection.leaveEditing();
  return true;
}

/** Makes Back ask first if a changed order would be lost. */
function useBackFromOrder(collection: ClipCollection): void {
  const layers = useLayers();
  const layer = useLayer();
  const leavePage = async () => {
    const leaves = !collection.changed || (await confirm(layers, { message: texts.askLeaveOrder }));
    if (leaves || !collection.changed) layer.close();
  };
  useBack(collection.order.value ? leavePage : undefined);
}

/** Returns functions that open the list of uploads and add a clip to it. */
function useUploads(collection: ClipCollection, transfers: TransferManager) {
  const layers = useLayers();
  const navigation = useNavigation();
  const openTransfers = async () => {
    await navigation.push(RouteName.transfers, { manager: transfers });
    collection.uploadsSeen();
  };
  const addClip = async () => {
    if (transfers.tasks.peek().length >= MAX_TRANSFERS) {
      const question = { message: texts.tooManyTransfers, accept: texts.seeTransfers };
      if (await confirm(layers, question)) void openTransfers();
      return;
    }
    if (!(await leaveOrder(collection, layers))) return;
    const clip: NewClip | undefined = await navigation.push(RouteName.clipCreation, {
      seriesId: collection.seriesId,
    });
    if (clip) transfers.addTask(clip);
  };
  return { openTransfers, addClip };
}
