import { computed } from '@preact/signals-core';
import { type ComponentChildren, createContext } from 'preact';
import { useContext, useMemo } from 'preact/hooks';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

const Sight = createContext<ReadonlySignal<boolean>>(new ValueHolder(true));

interface InSightProps {
  when: () => boolean;
  /** What `when` uses besides signals. */
  input?: unknown;
  children: ComponentChildren;
}

/** Says when the views inside are in sight. They never are while the views around them are not. */
export function InSight({ when, input, children }: InSightProps) {
  const around = useInSight();
  const inside = useMemo(() => computed(() => around.value && when()), [around, input]);
  return <Sight.Provider value={inside}>{children}</Sight.Provider>;
}

/** Whether the person sees the view: no other page covers it, and neither another tab nor application is in front. */
export function useInSight(): ReadonlySignal<boolean> {
  return useContext(Sight);
}
