import { SettingsProvider } from '#account/settings_provider.ts';
import { Platform } from '#platform/platform.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { AutoPipSwitch } from './auto_pip_switch.ts';

/** The page's video goes on in a small window when the person leaves the application, as their settings say. */
export function useAutoPip(): void {
  const settings = useHolder(SettingsProvider);
  const { pictureInPicture } = useHolder(Platform);
  useController(() => new AutoPipSwitch(settings, pictureInPicture));
}
