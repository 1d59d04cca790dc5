/*
 * Builds the search page around one SearchState, which the field, the landing body and the results
 * all receive. Two stacks of layers are in play: the outer one is used for the back button, while
 * the nested one lays the results over the landing body. Submitted text and tapped history
 * keywords both pass through search, which updates the state first and then decides whether the
 * nested stack has to change.
 */
import { Relations } from '#account/people/relations.ts';
import { SettingsStore } from '#data/settings_store.ts';
import { Gateway } from '#net/gateway.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import type { Transition } from '#ui_kit/layers/transitions.ts';
import { useLayers, useNestedLayers, usePageTitle } from '#ui_kit/layers/use_layers.ts';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { SearchBar } from './search_bar.tsx';
import { SearchLandingBody } from './search_landing_body.tsx';
import './search_page.css';
import { SearchResultsTabs } from './search_results_tabs.tsx';
import { SearchState } from './search_state.ts';
import { texts } from './texts.ts';

/**
 * Results come in from a fifth of their width to the right while fading in. The reverse takes
 * twice as long, 300 ms against 150.
 */
const RESULTS: Transition = {
  away: { transform: 'translateX(20%)', opacity: 0 },
  forwardMs: 150,
  reverseMs: 300,
};

/** The search page: a field at the top; below it the search history, covered by the results of a search. */
export function SearchPage() {
  const holders = useHolderScope();
  const layers = useLayers();
  const below = useNestedLayers();
  const state = useController(
    () =>
      new SearchState({
        gateway: holders.get(Gateway),
        relations: holders.get(Relations),
        settings: holders.get(SettingsStore),
        telemetry: holders.get(Telemetry),
      }),
  );
  usePageTitle(texts.search);
  const search = (text: string) => {
    // Trimming makes " 灯 " and "灯" the same search and the same history entry.
    const keyword = text.trim();
    // Submitting a blank field ends the search and resets the nested layers. The field's clear
    // action just calls endSearch and leaves the layers alone.
    if (!keyword) {
      state.endSearch();
      return below.reset();
    }
    const begins = state.startSearch(keyword);
    const results = () => <SearchResultsTabs state={state} />;
    // With no results open they are pushed even if the keyword is unchanged, which brings the kept
    // lists back. With results open, a new search replaces them, so the tabs get a fresh
    // PagePosition; the same keyword leaves the layer as it is.
    if (below.depth.peek() === 0) void below.push(results, { transition: RESULTS });
    else if (begins) void below.replace(results, { transition: RESULTS });
  };
  return (
    <div class="search-page">
      <header>
        <IconButton icon="back" label={kitTexts.back} onPress={() => void layers.back()} />
        <SearchBar text={state.text} onSubmit={search} onClear={() => state.endSearch()} />
      </header>
      <main>
        <LayerHost layers={below}>
          <SearchLandingBody state={state} onSearch={search} />
        </LayerHost>
      </main>
    </div>
  );
}
