import { type ComponentChildren, createContext } from 'preact';
import { useContext } from 'preact/hooks';
import type { HolderClass, HolderScope } from '#core/holder_scope.ts';

const Holders = createContext<HolderScope | undefined>(undefined);

/** Makes the holders of a scope reachable from the views inside. */
export function HolderProvider({ scope, children }: { scope: HolderScope; children: ComponentChildren }) {
  return <Holders.Provider value={scope}>{children}</Holders.Provider>;
}

/** The one object of this class that belongs to the application, the account, the room or the page around the view. */
export function useHolder<T extends object>(type: HolderClass<T>): T {
  return useHolderScope().get(type);
}

/** The same where there may be none, as for an account's holders while nobody is signed in. */
export function useOptionalHolder<T extends object>(type: HolderClass<T>): T | undefined {
  return useHolderScope().find(type);
}

export function useHolderScope(): HolderScope {
  const scope = useContext(Holders);
  if (!scope) throw new Error('this view stands outside every HolderProvider');
  return scope;
}
