import { SettingsProvider } from '#account/settings_provider.ts';
import { Platform } from '#platform/platform.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { AutoPipSwitch } from './auto_pip_switch.ts';

/** Moves the page's video to a small window when the person leaves the application, if their settings say so. */
export function useAutoPip(): void {
  const settings = useHolder(SettingsProvider);
  const { pictureInPicture } = useHolder(Platform);
  useController(() => new AutoPipSwitch(settings, pictureInPicture));
}
