import { Drafts, type OpenDraft } from '#account/drafts.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useRouteListener } from '#ui_kit/layers/use_layers.ts';

/**
 * What the person writes on the page. It is there again after the service has ended their session, unless they have sent
 * it or closed the page. Release it once it is sent if the page stays open.
 */
export function useDraft<T extends object>(place: string, make: () => T): OpenDraft<T> {
  const drafts = useHolder(Drafts);
  const draft = useController(() => drafts.open(place, make));
  useRouteListener({ popped: () => draft.release() }); // the session may end while the closed page still moves
  return draft;
}
