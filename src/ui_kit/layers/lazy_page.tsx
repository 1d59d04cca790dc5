import type { ComponentChildren } from 'preact';
import { useEffect, useErrorBoundary, useLayoutEffect, useState } from 'preact/hooks';
import { diagnosticText } from '#telemetry/clean_text.ts';
import { EmptyStateView } from '../empty_state_view.tsx';
import { Center } from '../layout.tsx';
import { PageFrame } from '../page_frame.tsx';
import { Spinner } from '../spinner.tsx';
import { texts } from '../texts.ts';
import './lazy_page.css';
import { useLayer } from './use_layers.ts';

interface LazyPageProps<T> {
  load: () => Promise<T>;
  /** What is here already; it is shown without a wait. */
  loaded: () => T | undefined;
  /** Where the person can ask about a fault of the page. */
  onHelp?: () => void;
  children: (loaded: T) => ComponentChildren;
}

/**
 * A page whose code comes first. Until then its background is seen, and after a while a sign of work;
 * whatever fails can be tried again.
 */
export function LazyPage<T>({ load, loaded, onHelp, children }: LazyPageProps<T>) {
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
    // Transparent: the tabs over a page that is a part of another one stay within reach.
    return (
      <PageFrame transparent onBack={layer.closesWithoutAsking ? () => layer.close() : undefined}>
        <Center height="100%">
          {viewError === undefined ? (
            <EmptyStateView message={texts.loadFailed} action={retry} />
          ) : (
            <>
              <EmptyStateView message={texts.pageFailed} action={retry} />
              <Fault error={viewError} onHelp={onHelp} />
            </>
          )}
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

/** What went wrong, to be passed on. Hardly anybody ever sees one: its code comes when it is needed. */
function Fault({ error, onHelp }: Pick<LazyPageProps<unknown>, 'onHelp'> & { error: unknown }) {
  const [block, setBlock] = useState<ComponentChildren>(null);
  useEffect(() => {
    const text = diagnosticText(String(error));
    import('../copyable_text_block.tsx').then(
      ({ CopyableTextBlock }) => setBlock(<CopyableTextBlock text={text} onHelp={onHelp} />),
      () => {},
    );
  }, [error]);
  return <>{block}</>;
}

/** Apart, so that a failure in the making of the view is caught as well. */
function Loaded({ view }: { view: () => ComponentChildren }) {
  return <>{view()}</>;
}
