import type { CollectionSummary } from '#data/posts/collection_summary.ts';
import { type PlainRoute, RouteName } from '#data/route_name.ts';
import { Gateway } from '#net/gateway.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { openVisit } from '#telemetry/visits.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { SeriesList } from '../creation/series/series_list.ts';
import { SeriesRequests } from '../creation/series/series_requests.ts';
import './series_grid_tab.css';
import { requestSeriesPage } from './series_requests.ts';
import { texts } from './texts.ts';

/** The grid of all series. People who may create series also find the way there. */
export function SeriesGridTab() {
  const gateway = useHolder(Gateway);
  const navigation = useNavigation();
  const { list, createAllowed } = useController(
    () =>
      new SeriesList(new SeriesRequests(gateway), (position, signal) =>
        requestSeriesPage(gateway, position, signal),
      ),
  );
  const mayCreate = createAllowed.value;
  const openSeries = useOpenSeries();
  const openMaking = async (route: PlainRoute) => {
    await navigation.push(route);
    list.markStale(); // the person may have changed their own series
  };
  return (
    <PageFrame
      title={texts.collections}
      scrolls={false}
      actions={
        mayCreate && (
          <IconButton
            icon="collection"
            size={20}
            label={texts.mySeries}
            onPress={() => openMaking(RouteName.editableItems)}
          />
        )
      }
    >
      <div class="series-grid">
        <RefreshList
          list={list}
          columns={3}
          gap={5}
          margin={10}
          keyOf={({ id }) => id}
          loadDistance={48 + screenMetrics.value.insets.bottom}
          empty={<EmptyStateView message={texts.noSeries} action={() => list.refresh()} />}
          footer={<div class="end">{kitTexts.noMore}</div>}
          renderItem={(series) => <SeriesCard series={series} onPress={() => openSeries(series, 'grid')} />}
        />
        {mayCreate && (
          <Pressable class="create" label={texts.create} onPress={() => openMaking(RouteName.itemEditor)}>
            <Icon name="plus" size={26} color="#fff" />
          </Pressable>
        )}
      </div>
    </PageFrame>
  );
}

/** Returns a function that opens a series. `source` names the list in the report of the visit. */
export function useOpenSeries() {
  const navigation = useNavigation();
  const telemetry = useHolder(Telemetry);
  return (series: CollectionSummary, source: string) => {
    void navigation.push(RouteName.clipPlayer, {
      seriesId: series.id,
      summary: series,
      visitKey: openVisit(telemetry, { contentKind: 'drama', contentId: series.id, source }),
    });
  };
}

export function SeriesCard({ series, onPress }: { series: CollectionSummary; onPress: () => void }) {
  const { coverUrl, title, cornerLabel, tags } = series;
  return (
    <Pressable class="series-card" onPress={onPress}>
      <div class="cover">
        <RemoteImage src={coverUrl} height="100%" fit="cover" />
        <div class="title">
          <span>{title}</span>
        </div>
        {cornerLabel && <span class="corner">{cornerLabel}</span>}
      </div>
      <div class="tags">
        {tags?.map((tag) => (
          <span key={tag}>{tag}</span>
        ))}
      </div>
    </Pressable>
  );
}
