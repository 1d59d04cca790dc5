import type { ComponentChildren } from 'preact';
import { useErrorBoundary, useLayoutEffect, useState } from 'preact/hooks';
import { EmptyStateView } from '../empty_state_view.tsx';
import { Center } from '../layout.tsx';
import { PageFrame } from '../page_frame.tsx';
import { Spinner } from '../spinner.tsx';
import { texts } from '../texts.ts';
import './lazy_page.css';
import { useLayer } from './use_layers.ts';

export interface LazyPageProps<T> {
  load: () => Promise<T>;
  /** What is here already; it is shown without a wait. */
  loaded: () => T | undefined;
  children: (loaded: T) => ComponentChildren;
}

/**
 * A page whose code comes first. Until then its background is seen, and after a while a sign of work;
 * whatever fails can be tried again.
 */
export function LazyPage<T>({ load, loaded, children }: LazyPageProps<T>) {
  const [, setAttempt] = useState(0);
  const [loadError, setLoadError] = useState<unknown>();
  const [viewError, forgetViewError] = useErrorBoundary((error) => reportError(error));
  const layer = useLayer();
  const ready = loaded();

  // Code that is all but here makes the page before a frame is drawn without it.
  useLayoutEffect(() => {
    if (ready !== undefined || loadError !== undefined) return;
    let here = true;
    load().then(
      () => here && setAttempt((attempt) => attempt + 1),
      (error) => here && setLoadError(error),
    );
    return () => {
      here = false;
    };
  }, [loadError]);

  if (loadError !== undefined || viewError !== undefined) {
    const retry = async () => {
      forgetViewError();
      setLoadError(undefined);
    };
    return (
      <PageFrame onBack={layer.closesWithoutAsking ? () => layer.close() : undefined}>
        <Center height="100%">
          <EmptyStateView message={texts.loadFailed} action={retry} />
        </Center>
      </PageFrame>
    );
  }
  if (ready === undefined) {
    return (
      <Center class="lazy-page-wait" height="100%">
        <Spinner />
      </Center>
    );
  }
  return <Loaded view={() => children(ready)} />;
}

/** Apart, so that a failure in the making of the view is caught as well. */
function Loaded({ view }: { view: () => ComponentChildren }) {
  return <>{view()}</>;
}
