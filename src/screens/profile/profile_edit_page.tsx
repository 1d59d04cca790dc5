/*
 * Lists the avatar and the name of the signed-in person, each in a row that opens its own page for
 * editing. Nothing is changed here: the rows show the shared account record, and a tap pushes a
 * route. A second, separate page shows just its title.
 */
import { AccountStateStore } from '#account/account_state_store.ts';
import { RouteName } from '#data/route_name.ts';
import { SettingGroup } from '#screens/settings/setting_group.tsx';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { SettingRow } from '#ui_kit/controls/setting_row.tsx';
import { Box, Gap, Row } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { texts } from './texts.ts';

/** The page to edit one's own profile. */
export function ProfileEditPage() {
  const navigation = useNavigation();
  const store = useHolder(AccountStateStore);
  useFresh(store);
  // Null while there is no record. The avatar's row then holds a gap of the same size, 52, so its
  // arrow keeps its place, and the name's row shows the arrow alone; both can still be pressed.
  // The name page writes a saved name into this same record, so the row needs no message from it.
  const account = store.accountRecord.value;
  const arrow = <Icon name="forward" size={14} color={colors.greyText} />;
  return (
    <PageFrame title={texts.edit}>
      <Box padding={[16, 16]}>
        <SettingGroup>
          <SettingRow
            title={texts.avatar}
            height={72}
            onPress={() => void navigation.push(RouteName.avatarEdit)}
            control={
              <Row gap={10}>
                {account ? <DecoratedAvatar profile={account} size={52} /> : <Gap size={52} />}
                {arrow}
              </Row>
            }
          />
        </SettingGroup>
        <SettingGroup title={texts.basics}>
          <SettingRow
            title={texts.name}
            onPress={() => void navigation.push(RouteName.nameEdit)}
            control={
              <Row gap={10}>
                {account && <UserNameLine profile={account} size="medium" weight={500} />}
                {arrow}
              </Row>
            }
          />
        </SettingGroup>
      </Box>
    </PageFrame>
  );
}

/** Has only a title: the text about oneself cannot be changed in the application. */
export function SignaturePage() {
  return <PageFrame title={texts.signature} />;
}
