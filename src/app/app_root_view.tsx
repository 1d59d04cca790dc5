import { useRef } from 'preact/hooks';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import type { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { UserId } from '#data/ids.ts';
import { isOutOfSight, Platform } from '#platform/platform.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { InSight } from '#ui_kit/frame/in_sight.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { NetworkReturns } from '#ui_kit/hooks/use_fresh.ts';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { AccountGate } from './account_gate.ts';
import { ApplicationHooks } from './application_hooks.ts';

/**
 * The whole application. Rebuilds all views when a person signs out, so that nothing of one account stays on
 * the screen of the next. After a sign-in, the first page fades in over the sign-in page.
 */
export function AppRootView({ holders }: { holders: HolderScope }) {
  const departures = useDepartures(holders.get(AppSessionNotifier).userId);
  const navigation = holders.get(Navigation);
  const { lifecycle, connectivity } = holders.get(Platform);
  const { returns } = useController(() => {
    const returns = new ValueHolder(0);
    const release = connectivity.restored.listen(() => returns.update((count) => count + 1));
    return { returns, release };
  }, [holders]);
  const account = holders.get(AccountGate).present.value;
  useController(() => new ApplicationHooks(holders), [holders]); // before any page, because pages report from the start
  return (
    <HolderProvider key={departures} scope={account ?? holders}>
      <NetworkReturns.Provider value={returns}>
        <InSight when={() => !isOutOfSight(lifecycle)}>
          <LayerHost layers={navigation.layers} />
        </InSight>
      </NetworkReturns.Provider>
    </HolderProvider>
  );
}

function useDepartures(userId: UserId | null): number {
  const last = useRef({ userId, count: 0 });
  const { userId: before, count } = last.current;
  if (userId !== before) last.current = { userId, count: before === null ? count : count + 1 };
  return last.current.count;
}
