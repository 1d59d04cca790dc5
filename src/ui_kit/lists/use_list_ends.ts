import { useContext } from 'preact/hooks';
import { failureText } from '../feedback/run_action.ts';
import { useController } from '../hooks/use_controller.ts';
import { useLooks } from '../hooks/use_fresh.ts';
import { LayersContext } from '../layers/use_layers.ts';
import { ListEnds, type ListEndsOptions, type ListSource } from './list_ends.ts';

/** The ends of a view's list. A failure over shown items tells its reason in a toast. */
export function useListEnds<T>(
  source: ListSource<T>,
  options: Pick<ListEndsOptions, 'refreshDistance' | 'refreshFirst' | 'needed'>,
) {
  const layers = useContext(LayersContext);
  const looks = useLooks();
  const onFailure = (error: unknown) => layers?.toast(failureText(error));
  return useController(() => new ListEnds(source, { ...options, looks, onFailure }));
}
