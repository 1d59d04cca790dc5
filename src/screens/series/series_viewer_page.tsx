/*
 * Shows one series as full-screen pages that turn vertically, with a bar below that opens the list
 * of its clips. The page component makes a SeriesViewer and a Visits, and draws a loading, failed
 * or empty view until the viewer has a series with at least one clip. From then on the pages
 * report starts and ends to the viewer, which stores the place to resume and turns to the next
 * clip. The viewer's page position and series state are shared by the pager, the bar and the clip
 * pages, so a change made in one shows in the others.
 */
import { useEffect, useRef } from 'preact/hooks';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { HolderScope } from '#core/holder_scope.ts';
import type { CollectionSummary } from '#data/posts/collection_summary.ts';
import type { SeriesClip, SeriesDetail } from '#data/posts/series.ts';
import { SettingsStore } from '#data/settings_store.ts';
import { openCoinPurchaseSheet } from '#gifts/coins/coin_purchase_sheet.tsx';
import { Gateway } from '#net/gateway.ts';
import { TopUpOpener } from '#shared/coins/top_up.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { Visits } from '#telemetry/visits.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { LoadingView } from '#ui_kit/feedback/loading_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { HolderProvider, useHolder, useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { Pager } from '#ui_kit/pager/pager.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { ClipPage } from './clip_page.tsx';
import { ClipPicker } from './clip_picker.tsx';
import { RoomPrompt } from './room_prompt.tsx';
import { seriesProgress } from './series_progress.ts';
import { SeriesViewerRequests } from './series_requests.ts';
import { SeriesViewer } from './series_viewer.ts';
import './series_viewer_page.css';
import { texts } from './texts.ts';
import { WatchedClips } from './watched_clips.ts';

interface SeriesViewerPageProps {
  seriesId: string;
  /** Number of the first clip to show, from 1. Defaults to the one where the person stopped. */
  firstNumber?: number;
  /** The series as the list has it. */
  summary?: CollectionSummary;
  /** Key of the visit report that the list has started. */
  visitKey?: string;
}

/** Reason in the report when a clip was watched to its end. */
const WATCHED_TO_END = 'finished';

/** Full-screen clips of a series, one below the other. */
export function SeriesViewerPage({ seriesId, firstNumber, summary, visitKey }: SeriesViewerPageProps) {
  const gateway = useHolder(Gateway);
  const settings = useHolder(SettingsStore);
  const telemetry = useHolder(Telemetry);
  const wallet = useHolder(WalletStore);
  const session = useHolder(AppSessionNotifier);
  const viewer = useController(() => {
    const requests = new SeriesViewerRequests(gateway, seriesId);
    // Both hints go to the viewer, which ranks them: the given number wins, then the place stored
    // on this device, then lastClip from the list. Without a summary the last one is simply
    // absent.
    const first = { number: firstNumber, lastClip: summary?.lastClip };
    const userId = session.userId ?? '';
    return new SeriesViewer(seriesId, first, { userId, requests, settings, telemetry, wallet });
  });
  useFresh(viewer);
  const visits = useController(() => new Visits(telemetry, visitKey));
  const around = useHolderScope();
  const layers = useLayers();
  // Lends the clips a TopUpOpener that opens the coin sheet in this page's layers. Everything
  // below HolderProvider can ask for a top-up without knowing about the sheet, while other holders
  // still come from the scope around the page.
  const holders = useController(() =>
    new HolderScope(around).lend(TopUpOpener, {
      open: (amount) => void openCoinPurchaseSheet(layers, amount),
    }),
  );
  // An empty series is ready as well, so the branch below tests the number of clips too. Otherwise
  // Clips would be drawn with nothing to show.
  const state = viewer.state.value;
  return (
    <PageFrame
      title={(state.kind === 'ready' && state.series.title) || summary?.title}
      transparent
      scrolls={false}
    >
      {state.kind === 'ready' && state.series.clips.length > 0 ? (
        <HolderProvider scope={holders}>
          <Clips series={state.series} viewer={viewer} visits={visits} />
        </HolderProvider>
      ) : (
        <LoadingView
          loading={state.kind === 'loading'}
          message={
            state.kind === 'ready'
              ? texts.noClips
              : (state.kind === 'failed' && failureText(state.error)) || texts.seriesFailed
          }
          onRetry={() => viewer.load()}
        />
      )}
    </PageFrame>
  );
}

interface ClipsProps {
  series: SeriesDetail;
  viewer: SeriesViewer;
  visits: Visits;
}

function Clips({ series, viewer, visits }: ClipsProps) {
  const { pages } = viewer;
  const watched = useHolder(WatchedClips);
  const layer = useLayer();
  const { clips } = series;
  // The video changes only once the pages rest: turning stays smooth, and half a turn interrupts nothing.
  const index = pages.resting.value;
  // Undefined when the resting index has no clip, so the uses below check it first.
  const shown = clips[index];

  // While something covers the page, the next clip waits.
  const covered = !layer.onTop.value;
  // Id of a clip that ended while the page was covered, kept in a ref because changing it need not
  // draw anything.
  const ended = useRef<number>(undefined);
  // Runs when the cover comes or goes. If clip 12 ended under the open list, its id waits here,
  // and uncovering calls goOn(12). That moves on only if the pages still rest at clip 12, so a
  // clip picked meanwhile is not skipped. Clearing the id keeps the next uncovering from turning
  // again.
  useEffect(() => {
    if (covered) return;
    if (ended.current !== undefined) viewer.goOn(ended.current);
    ended.current = undefined;
  }, [covered]);

  // Depends on the id, not the object: unlocking or locking a clip puts a new object with the same
  // id in the series, and that must not count as another visit.
  useEffect(() => {
    if (!shown) return;
    visits.turnTo(shown.id, { contentKind: 'drama', contentId: series.id, episode: shown.number });
  }, [shown?.id]);

  return (
    <div class="series-viewer">
      <div class="clips">
        <Pager
          pages={pages}
          count={clips.length}
          axis="y"
          near={1}
          keepsVisited={false}
          keyOf={(at) => clips[at]?.id ?? at}
          renderPage={(at) => {
            // The pager asks by position, so a position without a clip draws nothing.
            const clip = clips[at];
            if (!clip) return null;
            return (
              <ClipPage
                clip={clip}
                viewer={viewer}
                active={at === index}
                onStarted={() => {
                  // A start is recorded in three places: the visit report, the count that brings
                  // up the room prompt, and the stored place to resume. The last is not awaited,
                  // as the viewer handles a failed write itself.
                  visits.played(clip.id);
                  watched.countOne();
                  void viewer.watched(clip.id);
                }}
                onEnded={() => {
                  // The visit is closed with its reason before the pages turn, because turning
                  // starts the visit of the next clip.
                  visits.leave(clip.id, WATCHED_TO_END);
                  if (covered) ended.current = clip.id;
                  else viewer.goOn(clip.id);
                }}
              />
            );
          }}
        />
      </div>
      {shown && <SeriesBar series={series} current={shown} viewer={viewer} />}
      {watched.offerDue.value && <RoomPrompt onClose={() => watched.offerMade()} />}
    </div>
  );
}

/** Title and progress of the series. Opens the list of its clips. */
function SeriesBar({
  series,
  current,
  viewer,
}: {
  series: SeriesDetail;
  current: SeriesClip;
  viewer: SeriesViewer;
}) {
  const layers = useLayers();
  const pick = async () => {
    // The promise gives the picked clip, or nothing when the list closes without a choice. The
    // last watched clip is peeked at, since it is needed only at the moment of opening.
    const clip = await layers.showModalRoute<SeriesClip>(
      (layer) => (
        <ClipPicker
          series={series}
          current={current}
          lastWatched={viewer.lastWatched.peek()}
          onPick={(picked) => layer.close(picked)}
        />
      ),
      { label: series.title ?? texts.series },
    );
    // The viewer looks the clip up by id, so a pick still works if the series was replaced while
    // the list was open. An id that is gone leaves the pages where they are.
    if (clip) viewer.show(clip);
  };
  return (
    <Pressable class="series-bar" onPress={() => void pick()}>
      <Icon name="play" size={13} color={colors.greyText} />
      <Text size="compact" weight={600} color={colors.greyText} lines={1} grow={1}>
        {[series.title, seriesProgress(series)].filter(Boolean).join(' · ')}
      </Text>
      <Icon name="up" size={13} color={colors.greyText} />
    </Pressable>
  );
}
