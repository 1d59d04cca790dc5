import { useEffect } from 'preact/hooks';
import { AppSessionNotifier } from '#account/app_session.ts';
import type { HolderScope } from '#core/holder_scope.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { Navigation } from '#ui_kit/layers/navigation.ts';
import { HolderProvider } from '#ui_kit/use_holder.tsx';
import { ApplicationHooks } from './application_hooks.ts';

/**
 * The whole application. Its views are built anew for each signed-in person, so that nothing of one
 * account is left on the screen of the next.
 */
export function AppRootView({ holders }: { holders: HolderScope }) {
  const account = holders.get(AppSessionNotifier).userId;
  const navigation = holders.get(Navigation);
  useEffect(() => {
    const hooks = new ApplicationHooks(holders);
    return () => hooks.release();
  }, [holders]);
  return (
    <HolderProvider key={account ?? ''} scope={holders}>
      <LayerHost layers={navigation.layers} />
    </HolderProvider>
  );
}
