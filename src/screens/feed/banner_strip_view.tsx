/*
 * Shows the feed's banners in a carousel, either in a full form with a heading or in a compact one
 * that can fold away. The store's entries are narrowed to those for the feed, and the state of
 * that list decides between a placeholder, a message and the carousel. The carousel reports the
 * banner it shows back to the store, which is where the strip looks for the banner to begin with.
 */
import { useCallback, useMemo } from 'preact/hooks';
import { BannerEntryStore } from '#account/lists/banner_entry_store.ts';
import { type BannerEntry, BannerPlace } from '#data/banner_entry.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { scaleToDesignWidth } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { Carousel } from '#ui_kit/pager/carousel.tsx';
import { LanternArt } from '#ui_kit/pictures/illustration.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Skeleton } from '#ui_kit/pictures/skeleton.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import './banner_strip_view.css';
import { texts } from './texts.ts';

interface BannerStripViewProps {
  /** Has no heading, and is hidden when there are no banners. */
  compact?: boolean;
  /** The compact strip takes no space until the banners are loaded. */
  late?: boolean;
  /** False while the strip is folded away. */
  turns?: boolean;
}

/** The service's banners above the feed. */
export function BannerStripView({ compact = false, late, turns }: BannerStripViewProps) {
  const store = useHolder(BannerEntryStore);
  const entries = store.entries.value;
  // Undefined while the entries are null, which keeps loading apart from a loaded list without
  // feed banners.
  const shown = useMemo(() => entries?.filter(({ kind }) => kind === BannerPlace.feed), [entries]);
  const remember = useCallback((entry: BannerEntry) => {
    store.lastShown = entry;
  }, []);
  // A failure counts only while there are no entries, so banners that are already loaded stay when
  // a later load fails.
  const failure = entries === null ? store.failure.value : null;
  // While banners load, `shown` is undefined and its length is not 0, so a compact strip keeps its
  // placeholder unless `late` is set. An empty list or a failure folds it. The full form does not
  // fold and shows a message instead.
  const folded = compact && (shown?.length === 0 || failure !== null || (late && !shown));
  const kind = folded ? 'compact folded' : compact ? 'compact' : '';
  // This is -1 when the banner shown last is not in the list, and undefined while there is no
  // list.
  const first = shown?.findIndex(({ id }) => id === store.lastShown?.id);
  return (
    <div class={`banner-strip ${kind}`} style={{ '--height': `${scaleToDesignWidth()}px` }}>
      {!compact && (
        <div class="heading">
          <Icon name="flag" size={20} />
          {texts.activities}
        </div>
      )}
      {folded ? null : shown?.length === 0 || failure !== null ? (
        <div class="nothing">
          <LanternArt />
          <Text size="large" weight={500} color={colors.nameText} align="center" lines={2}>
            {failure === null ? texts.noActivities : failureText(failure)}
          </Text>
        </div>
      ) : (
        <div class="carousel">
          {shown ? (
            <Carousel
              items={shown}
              first={first}
              renderItem={renderBanner}
              keyOf={({ id }) => id}
              onShown={remember}
              turns={turns}
              share={compact ? 1 : 0.8}
            />
          ) : (
            <Skeleton height="100%" radius={6} /> // the rooms below already have a spinner
          )}
        </div>
      )}
    </div>
  );
}

const renderBanner = (entry: BannerEntry) => <Banner entry={entry} />;

function Banner({ entry }: { entry: BannerEntry }) {
  const telemetry = useHolder(Telemetry);
  const openLink = useOpenLink();
  const open = () => {
    openLink(entry.linkUrl);
    telemetry.reportEventIfEnabled('bannerTap', { entry: entry.id, scene: 'feed' });
  };
  return (
    <Pressable class="banner" label={texts.activities} onPress={open}>
      <RemoteImage src={entry.imageUrl} height="100%" fit="cover" />
    </Pressable>
  );
}
