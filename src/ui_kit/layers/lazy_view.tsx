import type { ComponentChildren } from 'preact';
import { useEffect, useErrorBoundary, useState } from 'preact/hooks';
import { Center } from '../layout.tsx';
import { Pressable } from '../pressable.tsx';
import { Spinner } from '../spinner.tsx';
import { Text } from '../text.tsx';
import { colors, textStyles } from '../theme.ts';
import './lazy_view.css';
import { texts } from './texts.ts';

export interface LazyViewProps<T> {
  load: () => Promise<T>;
  /** What is here already; it is shown without a wait. */
  loaded: () => T | undefined;
  children: (loaded: T) => ComponentChildren;
}

/**
 * A view whose code or data comes first. Until then nothing is seen but the background, and after a
 * while a sign of work; whatever fails can be tried again.
 */
export function LazyView<T>({ load, loaded, children }: LazyViewProps<T>) {
  const [, setAttempt] = useState(0);
  const [loadError, setLoadError] = useState<unknown>();
  const [viewError, forgetViewError] = useErrorBoundary(reportError);
  const ready = loaded();

  useEffect(() => {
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
    const retry = () => {
      forgetViewError();
      setLoadError(undefined);
    };
    return <LoadFailure onRetry={retry} />;
  }
  if (ready === undefined) {
    return (
      <Center class="lazy-view-wait" height="100%">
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

function LoadFailure({ onRetry }: { onRetry: () => void }) {
  return (
    <Center height="100%" gap={16} padding={30}>
      <Text {...textStyles.body} color={colors.faintText}>
        {texts.loadFailed}
      </Text>
      <Pressable
        onPress={onRetry}
        style={{ padding: '10px 24px', borderRadius: 20, background: colors.card }}
      >
        <Text {...textStyles.label}>{texts.retry}</Text>
      </Pressable>
    </Center>
  );
}
