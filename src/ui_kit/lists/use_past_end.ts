import { END_OF_LIST, LoadOutcome } from '#core/paged_list.ts';
import { failureText } from '../feedback/run_action.ts';
import { useInSight } from '../frame/in_sight.tsx';
import { useLayers } from '../layers/use_layers.ts';
import { texts } from '../texts.ts';
import type { ListSource } from './list_ends.ts';

/** Returns a handler for a swipe past the last page of a list's pager: loads more, or says why there is no more. */
export function usePastEnd(list: ListSource<unknown> | undefined): () => Promise<void> {
  const layers = useLayers();
  const inSight = useInSight();
  return async () => {
    if (!list?.loadMore) return;
    if (list.state.peek().next === END_OF_LIST) return layers.toast(texts.noMore);
    const outcome = await list.loadMore();
    if (outcome === LoadOutcome.failure && inSight.peek()) layers.toast(failureText(list.state.peek().error));
  };
}
