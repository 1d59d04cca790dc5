/*
 * Lists the person's series and leads to the editor and to the clips of each one. `SeriesList`
 * loads the pages and also tells whether another series may be created, which decides if the
 * button at the bottom appears. Coming back from either page marks the list as stale, and a series
 * saved in the editor is put into the list at once.
 */
import { useMemo } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import type { EditableItem } from '#data/posts/editable_item.ts';
import { RouteName } from '#data/route_name.ts';
import { Gateway } from '#net/gateway.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { Gap, Row } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { CreationButton } from './creation_button.tsx';
import './editable_items_page.css';
import { texts } from '../texts.ts';
import { SeriesList } from './series_list.ts';
import { SeriesRequests } from './series_requests.ts';

/** The signed-in person's own series, with the way to edit them or create another. */
export function EditableItemsPage() {
  const navigation = useNavigation();
  const gateway = useHolder(Gateway);
  const { list, createAllowed } = useController(() => {
    const requests = new SeriesRequests(gateway);
    // Bound because it is handed over as a plain function and would otherwise lose its `this`.
    const loadPage = requests.fetchEditableItemPage.bind(requests);
    return new SeriesList(requests, loadPage);
  });
  // Without an item the editor begins a new series. The list becomes stale even when the editor
  // returns nothing.
  const openEditor = async (item?: EditableItem) => {
    const saved: EditableItem | undefined = await navigation.push(RouteName.itemEditor, { item });
    // Shows the result without waiting for a reload. A known id is replaced in place, an unknown
    // one goes first: with series 5 and 3, saving 3 keeps the order, while saving 8 gives 8, 5, 3.
    if (saved) list.change((all) => withSaved(all, saved));
    list.markStale();
  };
  // Keeps the same function between renders until `list` changes. It also keeps the `openEditor`
  // of the render that made it, so any further changing value read in there has to join the
  // dependencies.
  const renderItem = useMemo(() => {
    const open = async ({ id, freeClips }: EditableItem) => {
      await navigation.push(RouteName.clipCollection, { seriesId: id, freeClips });
      list.markStale();
    };
    return (item: EditableItem) => (
      <EditableItemRow item={item} onEdit={() => void openEditor(item)} onOpen={() => void open(item)} />
    );
  }, [list]);
  return (
    <PageFrame title={texts.ownSeries} scrolls={false}>
      <RefreshList
        list={list}
        keyOf={keyOfItem}
        gap={10}
        header={<Gap size={10} />}
        renderItem={renderItem}
        empty={<EmptyStateView message={texts.noSeries} />}
      />
      {createAllowed.value && (
        <CreationButton floats label={texts.beginSeries} onPress={() => void openEditor()} />
      )}
    </PageFrame>
  );
}

/**
 * The same id by which `withSaved` matches, so an edited series keeps its key.
 */
const keyOfItem = ({ id }: EditableItem) => id;

/** A new series comes first. */
const withSaved = (all: readonly EditableItem[], saved: EditableItem) =>
  all.some(({ id }) => id === saved.id)
    ? all.map((one) => (one.id === saved.id ? saved : one))
    : [saved, ...all];

interface EditableItemRowProps {
  item: EditableItem;
  onEdit: () => void;
  onOpen: () => void;
}

/**
 * The cover and the last button both call `onOpen`. The cover has no words of its own, so the
 * title serves as its label.
 */
function EditableItemRow({ item, onEdit, onOpen }: EditableItemRowProps) {
  // The number of free clips shown is capped at the clips that exist: 3 free of 2 clips shows 2.
  // With no clips yet, `clipCount || freeClips` falls back to the setting, so 3 free of 0 shows 3
  // and not 0.
  const { coverUrl, title, clipCount, waitingClips, wholePrice, clipPrice, freeClips } = item;
  return (
    <div class="series-row">
      <Pressable label={title} onPress={onOpen}>
        <RemoteImage src={coverUrl} width={120} height={160} radius={5} fit="cover" />
      </Pressable>
      <div class="words">
        <Text
          as="h2"
          size="large"
          weight={600}
          lines={2}
          style={{ color: colors.lightText, paddingBottom: 4 }}
        >
          {title}
        </Text>
        <Row gap={10} wrap>
          <span>{fillText(texts.clipCount, { count: clipCount })}</span>
          {waitingClips > 0 && <span>{fillText(texts.waitingCount, { count: waitingClips })}</span>}
        </Row>
        <Row gap={10} wrap>
          <span>
            <b>{wholePrice}</b>
            {texts.coinsForAll}
          </span>
          <span>
            <b>{clipPrice}</b>
            {texts.coinsForOne}
          </span>
        </Row>
        <span>
          {texts.freeBefore}
          <b>{fillText(texts.firstClips, { count: Math.min(freeClips, clipCount || freeClips) })}</b>
          {texts.freeAfter}
        </span>
        <div class="buttons">
          <Pressable onPress={onEdit} style={{ border: '0.5px solid #e8e8e8', color: colors.mutedText }}>
            {texts.editSeries}
          </Pressable>
          <Pressable
            onPress={onOpen}
            style={{ background: 'linear-gradient(90deg, #907e48, #7b5f2a)', fontWeight: 500 }}
          >
            {texts.manageClips}
          </Pressable>
        </div>
      </div>
    </div>
  );
}
