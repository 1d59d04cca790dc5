/*
 * Provides one ready-made element for a search without results.
 */
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { texts } from './texts.ts';

export const nothingFound = <EmptyStateView message={texts.nothingFound} />;
