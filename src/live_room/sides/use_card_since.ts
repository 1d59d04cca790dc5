import { useInSight } from '#ui_kit/frame/in_sight.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { useSince } from '#ui_kit/layers/use_since.ts';

/**
 * Returns since when a card beside the chat can be seen, for its button that gives or says something: the cards turn by
 * themselves, also below an open panel.
 */
export function useCardSince(): number | undefined {
  const inSight = useInSight().value;
  const covered = !useLayer().clear.value;
  return useSince(inSight && !covered, { unasked: true });
}
