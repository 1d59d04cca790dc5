import { type ComponentChildren, createContext } from 'preact';
import { useContext } from 'preact/hooks';
import type { HolderClass, HolderScope } from '#core/holder_scope.ts';

const Holders = createContext<HolderScope | undefined>(undefined);

/** Provides the holders of a scope to the views inside. */
export function HolderProvider({ scope, children }: { scope: HolderScope; children: ComponentChildren }) {
  return <Holders.Provider value={scope}>{children}</Holders.Provider>;
}

/** Finds the holder of a class in the nearest scope: the page's, the room's, the account's or the application's. */
export function useHolder<T extends object>(type: HolderClass<T>): T {
  return useHolderScope().get(type);
}

/** Like `useHolder`, for a holder that may be missing, such as an account's while nobody is signed in. */
export function useOptionalHolder<T extends object>(type: HolderClass<T>): T | undefined {
  return useHolderScope().find(type);
}

export function useHolderScope(): HolderScope {
  const scope = useContext(Holders);
  if (!scope) throw new Error('this view stands outside every HolderProvider');
  return scope;
}
