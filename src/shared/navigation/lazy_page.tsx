import { type ComponentChildren, createContext } from 'preact';
import { useContext, useEffect, useErrorBoundary, useLayoutEffect, useState } from 'preact/hooks';
import { diagnosticText } from '#telemetry/clean_text.ts';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { Center } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { texts } from '../texts.ts';
import './lazy_page.css';
import { useLayer } from '#ui_kit/layers/use_layers.ts';

interface LazyPageProps<T> {
  load: () => Promise<T>;
  /** The loaded value, if there is one: the page shows at once. */
  loaded: () => T | undefined;
  /** Opens the help, for an error of the page. A page inside another one inherits it. */
  onHelp?: () => void;
  children: (loaded: T) => ComponentChildren;
}

const Help = createContext<(() => void) | undefined>(undefined);

/**
 * A page whose code loads on demand. Shows the page's background until then, a spinner after a while, and on
 * failure a button to try again.
 */
export function LazyPage<T>({ load, loaded, children, ...props }: LazyPageProps<T>) {
  const helpAround = useContext(Help);
  const onHelp = props.onHelp ?? helpAround;
  const [, setAttempt] = useState(0);
  const [loadError, setLoadError] = useState<unknown>();
  const [viewError, forgetViewError] = useErrorBoundary((error) => reportError(error));
  const layer = useLayer();
  const ready = loaded();

  // Code that arrives at once is rendered before a frame without it is drawn.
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
    // The bar is transparent, so that the tabs above an embedded page stay usable.
    return (
      <PageFrame transparent onBack={layer.closesWithoutAsking ? () => layer.close() : undefined}>
        <Center height="100%">
          {viewError === undefined ? (
            <EmptyStateView message={kitTexts.loadFailed} action={retry} />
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
  return (
    <Help.Provider value={onHelp}>
      <Loaded view={() => children(ready)} />
    </Help.Provider>
  );
}

/** The error report. Loaded on demand, because it is rarely needed. */
function Fault({ error, onHelp }: Pick<LazyPageProps<unknown>, 'onHelp'> & { error: unknown }) {
  const [block, setBlock] = useState<ComponentChildren>(null);
  useEffect(() => {
    const text = diagnosticText(String(error));
    import('./copyable_text_block.tsx').then(
      ({ CopyableTextBlock }) => setBlock(<CopyableTextBlock text={text} onHelp={onHelp} />),
      () => {},
    );
  }, [error]);
  return <>{block}</>;
}

/** A component of its own, so that the error boundary also catches errors while the view is created. */
function Loaded({ view }: { view: () => ComponentChildren }) {
  return <>{view()}</>;
}
