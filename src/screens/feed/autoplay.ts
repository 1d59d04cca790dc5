import { computed } from '@preact/signals-core';
import type { SettingsProvider } from '#account/settings_provider.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import type { Connectivity, NetworkKind } from '#platform/platform.ts';
import { wantsStillness } from '#ui_kit/reduced_motion.ts';

/** Whoever has a cable pays for what they load as little as with Wi-Fi. */
const FREE: readonly NetworkKind[] = ['wifi', 'ethernet'];

/** Whether videos may play before the person asks for them. */
export function autoplayAllowed(
  { settings }: Pick<SettingsProvider, 'settings'>,
  { network }: Pick<Connectivity, 'network'>,
): ReadonlySignal<boolean> {
  return computed(() => settings.value.autoplayOnWifi && FREE.includes(network.value) && !wantsStillness());
}
