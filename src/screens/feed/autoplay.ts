import { computed } from '@preact/signals-core';
import type { SettingsProvider } from '#account/settings_provider.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import type { Connectivity, NetworkKind } from '#platform/platform.ts';
import { prefersReducedMotion } from '#ui_kit/frame/reduced_motion.ts';

/** Networks without costs for data. */
const FREE: readonly NetworkKind[] = ['wifi', 'ethernet'];

/** Whether videos may play before the person starts them. */
export function autoplayAllowed(
  { settings }: Pick<SettingsProvider, 'settings'>,
  { network }: Pick<Connectivity, 'network'>,
): ReadonlySignal<boolean> {
  return computed(
    () => settings.value.autoplayOnWifi && FREE.includes(network.value) && !prefersReducedMotion(),
  );
}
