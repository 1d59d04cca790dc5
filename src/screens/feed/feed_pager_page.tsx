/*
 * Draws the feed as a vertical pager with a strip of banners that folds away above it. FeedPager
 * turns the shared room list into pages, while the list ends load and refresh that list through
 * RefreshFrame. One holder, bannersOpen, ties the parts together: Banners opens it, a scroll,
 * click or refresh in the room area closes it, and RoomPreview receives it as `covered`. Until
 * there are rooms, Nothing takes the pager's place.
 */
import { useSignalEffect } from '@preact/signals';
import { computed } from '@preact/signals-core';
import { useCallback } from 'preact/hooks';
import { BannerEntryStore } from '#account/lists/banner_entry_store.ts';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { FeedLayout, SettingsProvider } from '#account/settings_provider.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { TabPageProps } from '#screens/home/lazy_tab_page.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { LoadingView } from '#ui_kit/feedback/loading_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { useInSight } from '#ui_kit/frame/in_sight.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { RefreshPhase } from '#ui_kit/lists/list_ends.ts';
import { RefreshFrame } from '#ui_kit/lists/refresh_frame.tsx';
import { useListEnds } from '#ui_kit/lists/use_list_ends.ts';
import { usePastEnd } from '#ui_kit/lists/use_past_end.ts';
import { Pager } from '#ui_kit/pager/pager.tsx';
import { BannerStripView } from './banner_strip_view.tsx';
import { FeedPager } from './feed_pager.ts';
import './feed_pager_page.css';
import { RoomPreview } from './room_preview.tsx';
import { texts } from './texts.ts';
import { useFeedList } from './use_feed_list.ts';

const PULLED_PX = 56;

/** The feed as full-screen rooms, one below the other. */
export function FeedPagerPage({ first = false }: TabPageProps) {
  const inSight = useInSight();
  const rooms = useHolder(RemovableListState);
  const list = useFeedList();
  const { settings } = useHolder(SettingsProvider);
  // The layout is read inside a computed signal, so the pager made here learns of a changed
  // setting without being built again.
  const pager = useController(
    () =>
      new FeedPager(
        rooms,
        computed(() => settings.value.feedLayout === FeedLayout.pager),
      ),
  );
  const ends = useListEnds(list, { refreshDistance: PULLED_PX, refreshFirst: false });
  // Banners show first when the application starts, but not after a switch of the layout.
  const bannersOpen = useController(() => new ValueHolder(first));
  const fold = () => {
    bannersOpen.value = false;
  };
  // The effect reads only refreshPhase. Opening the banners therefore does not run it, which would
  // fold them again at once.
  useSignalEffect(() => {
    if (ends.refreshPhase.value !== 'rest') fold();
  });
  // The empty dependency list keeps one function across renders. That works because it captures
  // holders, whose values change while the holders stay the same.
  const renderPage = useCallback(
    (at: number) => <RoomPreview at={at} pager={pager} inSight={inSight} covered={bannersOpen} />,
    [],
  );
  const pastEnd = usePastEnd(rooms);
  // A count of undefined means that there is no list yet, and 0 that the list is empty. Both lead
  // to Nothing, which tells them apart by `loaded`.
  const count = pager.items.value?.length;
  // Capture handlers also get scroll events, which do not bubble, and events that a child stops.
  // Banners lies outside their element, so a press on its button does not fold what it opens.
  return (
    <div class="feed-pager">
      <div style={{ height: '100%' }} onClickCapture={fold} onScrollCapture={fold} onWheelCapture={fold}>
        <RefreshFrame ends={ends} clamping>
          {count ? (
            <Pager
              pages={pager.pages}
              count={count}
              axis="y"
              keepsVisited={false}
              keyOf={(at) => pager.items.value?.[at]?.id ?? at}
              renderPage={renderPage}
              onPastEnd={pastEnd}
            />
          ) : (
            <Nothing loaded={count === 0} reload={() => ends.load()} />
          )}
        </RefreshFrame>
      </div>
      <Banners open={bannersOpen} refreshing={ends.refreshPhase} />
    </div>
  );
}

/**
 * An error decides first: its text shows even over a loaded, empty list. Without one, the view
 * loads until a list exists and then says that nobody is live.
 */
function Nothing({ loaded, reload }: { loaded: boolean; reload: () => Promise<unknown> }) {
  const { error } = useHolder(RemovableListState).state.value;
  return (
    <LoadingView
      loading={!loaded && error === undefined}
      message={error === undefined ? texts.nobodyLive : failureText(error)}
      onRetry={reload}
    />
  );
}

interface BannersProps {
  open: ValueHolder<boolean>;
  /** Shown at the button that opens the banners. */
  refreshing: ReadonlySignal<RefreshPhase>;
}

/** The banners above the rooms. They fold away when the person scrolls, and a button opens them again. */
function Banners({ open, refreshing }: BannersProps) {
  const inSight = useInSight();
  const store = useHolder(BannerEntryStore);
  // The banners open without waiting for the refresh, and its failure is dropped rather than left
  // as an unhandled rejection.
  const unfold = () => {
    void store.refresh().catch(() => {});
    open.value = true;
  };
  const shown = open.value;
  // Folded banners stay in the document, so `inert` has to keep focus and taps away from them. It
  // does the same while the page is out of sight.
  return (
    <>
      <Pressable
        class="feed-pill"
        style={{ opacity: shown || refreshing.value !== 'rest' ? 0 : 1 }}
        disabled={shown}
        onPress={unfold}
      >
        {texts.activities}
        <Icon name="down" size={12} />
      </Pressable>
      <div class={shown ? 'feed-banners open' : 'feed-banners'} inert={!shown || !inSight.value}>
        <div>
          <BannerStripView turns={shown} />
        </div>
      </div>
    </>
  );
}
