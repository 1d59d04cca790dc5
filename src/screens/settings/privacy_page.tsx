/*
 * Shows the privacy page: a titled frame around one setting group whose single row pushes the
 * blocked users route.
 */
import { RouteName } from '#data/route_name.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { SettingRow } from '#ui_kit/controls/setting_row.tsx';
import { Box } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { SettingGroup } from './setting_group.tsx';
import { texts } from './texts.ts';

export function PrivacyPage() {
  // The row discards the promise of push with void, since nothing here waits for the navigation.
  const navigation = useNavigation();
  return (
    <PageFrame title={texts.privacy}>
      <Box padding={[16, 16]}>
        <SettingGroup>
          <SettingRow
            title={texts.blockedUsers}
            onPress={() => void navigation.push(RouteName.blockedUsers)}
          />
        </SettingGroup>
      </Box>
    </PageFrame>
  );
}
