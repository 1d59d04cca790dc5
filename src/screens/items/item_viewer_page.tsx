/*
 * Shows one item over the full screen, from its cover to its video, caption or unlock panel. An
 * ItemViewer made per page holds the state, and the page derives everything it draws from that
 * state's kind: loading, retrying, failed or opened. Until the item is opened, the copy from the
 * list stands in, so the cover and caption do not wait for the answer. An opened item with an
 * offer gets the unlock panel in place of the caption. The active flag limits the page title, the
 * player and the report of a seen offer to the page in sight.
 */
import { useEffect, useState } from 'preact/hooks';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { Relations } from '#account/people/relations.ts';
import { type ItemOrigin, type LabeledItem, RecordKind } from '#data/posts/labeled_item.ts';
import { usePreparedVideo } from '#media/video/use_prepared_video.ts';
import { VideoView } from '#media/video/video_view.tsx';
import { Gateway } from '#net/gateway.ts';
import { useOpenProfile, useSetFollowed } from '#shared/people/use_people.ts';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { UserSummaryRow } from '#shared/people/user_summary_row.tsx';
import { Telemetry } from '#telemetry/telemetry.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { LoadingView } from '#ui_kit/feedback/loading_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer, usePageTitle } from '#ui_kit/layers/use_layers.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { SharedElement } from '#ui_kit/pictures/shared_element.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { pictureTag } from './item_cards.tsx';
import { ItemUnlockPanel } from './item_unlock_panel.tsx';
import { ItemViewer, type OpenedItems } from './item_viewer.ts';
import './item_viewer_page.css';
import { texts } from './texts.ts';

interface ItemViewerPageProps {
  origin: ItemOrigin;
  itemId: string;
  /** The item as the list has it, so that the cover shows at once. */
  item?: LabeledItem;
  items: OpenedItems;
  /** Whether the page is in sight, not preloaded next to the visible one. */
  active: boolean;
  /**
   * Handed on to the player, which exists only while the page is active and a video address is
   * known.
   */
  onPlaying: () => void;
}

/** A full-screen page for one item. */
export function ItemViewerPage({ origin, itemId, item, items, active, onPlaying }: ItemViewerPageProps) {
  const gateway = useHolder(Gateway);
  const telemetry = useHolder(Telemetry);
  const wallet = useHolder(WalletStore);
  const viewer = useController(() => new ItemViewer(itemId, { gateway, telemetry, wallet, items, origin }));
  useFresh(viewer);
  const layer = useLayer();
  // Set by the player while the person drags through the video, and used to take the caption out
  // of the way.
  const [seeking, setSeeking] = useState(false);
  const viewed = viewer.item.value;
  const opened = viewed.kind === 'opened' ? viewed.opened : null;
  // The opened item wins over the list's copy. With neither, the header shows no status and
  // LoadingView fills the page instead.
  const shown = opened?.item ?? item;
  const loading = viewed.kind === 'loading';
  // Loading and retrying both show the small spinner, but only loading counts as loading for
  // LoadingView, so a retry there keeps the message of the failure in view.
  const awaited = loading || viewed.kind === 'retrying';
  // Tests for the field and not for one kind, so whichever state carries an error has its text
  // shown.
  const reason = 'error' in viewed ? failureText(viewed.error) : '';
  // Before opening, the kind of the item decides; afterwards the address does. A replay that opens
  // with a null videoUrl therefore lets the caption move down.
  const hasVideo = opened ? opened.videoUrl !== null : shown?.kind === RecordKind.replay;
  // A preloaded neighbour passes undefined, so that it does not name the page in sight after its
  // own author.
  usePageTitle(active ? shown?.author.displayName : undefined);
  // Runs for inactive pages too, as soon as the address is known, under the same id that VideoView
  // gets once the page becomes active.
  usePreparedVideo(opened?.videoUrl, `post ${itemId}`);
  // Reduced to a boolean so that a new offer object with the same meaning does not run the effect
  // below again.
  const offered = Boolean(opened?.offer);
  // Waits for both conditions in either order: an offer that arrives on a preloaded page is
  // reported only when that page comes into sight, and again if the page leaves and returns.
  useEffect(() => {
    if (active && offered) viewer.offerSeen();
  }, [viewer, active, offered]);
  return (
    <div class="item-viewer">
      <header>
        <IconButton icon="back" label={texts.back} onPress={() => void layer.stack.back()} />
        <Switcher show={awaited}>
          {shown && awaited && <Spinner size={16} stroke={2} color={colors.lightText} />}
        </Switcher>
        {shown && reason && (
          <Text lines={1} style={{ margin: '0 8px' }}>
            {reason}
          </Text>
        )}
        {shown && viewed.kind === 'failed' && (
          <Pressable onPress={() => viewer.refreshIfStale()}>{kitTexts.moreFailed}</Pressable>
        )}
      </header>
      {shown && (
        <SharedElement tag={pictureTag(shown)} style={{ position: 'absolute', inset: 0 }}>
          <RemoteImage src={shown.imageUrl} height="100%" fit="cover" radius={8} eager />
        </SharedElement>
      )}
      {active && opened?.videoUrl && (
        <VideoView
          address={opened.videoUrl}
          id={`post ${itemId}`}
          covers
          onSeeking={setSeeking}
          onPlaying={onPlaying}
        />
      )}
      {shown && !opened?.offer && <Caption item={shown} hidden={seeking} above={hasVideo} />}
      {shown && opened?.offer && <ItemUnlockPanel item={shown} offer={opened.offer} viewer={viewer} />}
      {!shown && (
        <LoadingView
          loading={loading}
          message={reason || texts.itemFailed}
          onRetry={() => viewer.refreshIfStale()}
        />
      )}
    </div>
  );
}

interface CaptionProps {
  item: LabeledItem;
  /**
   * Makes the caption transparent and also inert, because opacity alone would leave its buttons
   * open to presses and keyboard focus. It stays mounted, so it comes back without being built
   * again.
   */
  hidden: boolean;
  /** Keeps the bottom free for the seek bar. */
  above: boolean;
}

function Caption({ item, hidden, above }: CaptionProps) {
  const relations = useHolder(Relations);
  // The row, its badges and the profile that opens all use this one result, so they agree with
  // each other even where it differs from the author stored in the item.
  const author = relations.current(item.author);
  const setFollowed = useSetFollowed();
  const openProfile = useOpenProfile();
  return (
    <div class={above ? 'caption above' : 'caption'} style={{ opacity: hidden ? 0 : 1 }} inert={hidden}>
      <UserSummaryRow
        profile={author}
        badges={<UserBadgeRow profile={author} withoutGrade />}
        onPress={() => openProfile(author)}
        onFollow={({ id }) => void setFollowed(id, true, item.id)}
      />
      <Text size="medium" color={colors.lightText} lineHeight={1.5} class="words">
        {item.caption}
      </Text>
    </div>
  );
}
