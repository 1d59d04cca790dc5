import { Center } from '../frame/layout.tsx';
import { EmptyStateView } from './empty_state_view.tsx';
import { Spinner } from './spinner.tsx';

interface LoadingViewProps {
  loading: boolean;
  /** Why there is nothing to show. Used once loading has ended. */
  message: string;
  onRetry?: () => Promise<unknown>;
}

/** Fills a page that has nothing to show yet: a spinner, then the reason and a button to try again. */
export function LoadingView({ loading, message, onRetry }: LoadingViewProps) {
  return (
    <Center height="100%">
      {loading ? <Spinner /> : <EmptyStateView message={message} action={onRetry} />}
    </Center>
  );
}
