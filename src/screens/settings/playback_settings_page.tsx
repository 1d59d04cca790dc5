/*
 * Shows two playback switches, autoplay on Wi-Fi and picture in picture. Both rows read the shared
 * SettingsProvider and send changes back to it, keeping no copy of their own.
 */
import { SettingsProvider } from '#account/settings_provider.ts';
import { SettingRow } from '#ui_kit/controls/setting_row.tsx';
import { Switch, SwitchTrack } from '#ui_kit/controls/switches.tsx';
import { Box } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { SettingGroup } from './setting_group.tsx';
import { texts } from './texts.ts';

export function PlaybackSettingsPage() {
  return (
    <PageFrame title={texts.playback}>
      <Box padding={[16, 16]}>
        <SettingGroup>
          <AutoplayRow />
          <PictureInPictureRow />
        </SettingGroup>
      </Box>
    </PageFrame>
  );
}

function AutoplayRow() {
  const provider = useHolder(SettingsProvider);
  const title = texts.autoplayOnWifi;
  // The switch shows the provider's value, so a tap goes through the setter and the row follows
  // from there.
  const { autoplayOnWifi } = provider.settings.value;
  const change = (on: boolean) => void provider.setAutoplayOnWifi(on);
  return (
    <SettingRow title={title} control={<Switch label={title} on={autoplayOnWifi} onChange={change} />} />
  );
}

function PictureInPictureRow() {
  const provider = useHolder(SettingsProvider);
  const layers = useLayers();
  const title = texts.pictureInPicture;
  // Without support the row is faint and holds a bare track in place of a working switch. Pressing
  // the row explains this in a toast, and the stored setting is neither read nor changed.
  if (!provider.pipCapable) {
    const explain = () => layers.toast(texts.noPictureInPicture);
    return <SettingRow faint title={title} control={<SwitchTrack />} onPress={explain} />;
  }
  const { pictureInPicture } = provider.settings.value;
  const change = (on: boolean) => void provider.setPictureInPicture(on);
  return (
    <SettingRow title={title} control={<Switch label={title} on={pictureInPicture} onChange={change} />} />
  );
}
