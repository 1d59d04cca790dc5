import type { ReadonlySignal } from '#core/value_holder.ts';
import { useFresh } from '../hooks/use_fresh.ts';
import { LoadingView } from './loading_view.tsx';
import { failureText } from './run_action.ts';

interface MissingRecordProps {
  /** A `SessionRecord` without a value. */
  record: {
    /** Why it could not be loaded; null while it loads. */
    readonly failure: ReadonlySignal<unknown>;
    refreshIfStale(): Promise<unknown>;
  };
}

/** Stands in for a view whose record is not loaded. Each look at it begins a new round of tries. */
export function MissingRecord({ record }: MissingRecordProps) {
  useFresh(record);
  const error = record.failure.value;
  return (
    <LoadingView
      loading={error === null}
      message={failureText(error)}
      onRetry={() => record.refreshIfStale()}
    />
  );
}
