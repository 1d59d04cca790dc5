/*
 * Lays out the settings page as titled groups of rows, with the sign-out button below them. Plain
 * rows only push a route, while the update row and the sign-out button run asynchronous work
 * through useRunAction. The update row passes the result of its check to showUpdateNotice, and
 * shows a badge when the last known version is newer. Signing out asks for confirmation first and
 * then ends the session through the session holder and the gateway.
 */
import { AppUpdates } from '#account/app_updates.ts';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { endSession } from '#account/session/end_session.ts';
import { type PlainRoute, RouteName } from '#data/route_name.ts';
import { Gateway } from '#net/gateway.ts';
import { ExternalLinks } from '#shared/links/external_links.tsx';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { SettingRow } from '#ui_kit/controls/setting_row.tsx';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Column, Gap, Row, Spacer } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { SettingGroup } from './setting_group.tsx';
import { texts } from './texts.ts';
import { showUpdateNotice } from './update_notice_view.tsx';

/** The settings of the account and the application, with the button to sign out. */
export function SettingsPage() {
  const navigation = useNavigation();
  // A plain function that returns an element, not a component, so it may be called inline in the
  // groups below and uses no hooks. Its route type is PlainRoute.
  const row = (title: string, route: PlainRoute) => (
    <SettingRow title={title} onPress={() => void navigation.push(route)} />
  );
  return (
    <PageFrame title={texts.settings}>
      <Column padding={[8, 16, 32, 16]} style={{ minHeight: '100%' }}>
        <SettingGroup title={texts.accountSection}>
          {row(texts.privacy, RouteName.privacy)}
          {row(texts.closeAccount, RouteName.accountClosingNotice)}
        </SettingGroup>
        <SettingGroup title={texts.playbackSection}>
          {row(texts.playback, RouteName.playbackSettings)}
        </SettingGroup>
        <SettingGroup title={texts.aboutSection}>
          <UpdateRow />
          {row(texts.help, RouteName.help)}
        </SettingGroup>
        <Spacer />
        <Gap size={30} />
        <SignOutButton />
      </Column>
    </PageFrame>
  );
}

function UpdateRow() {
  const updates = useHolder(AppUpdates);
  const external = useHolder(ExternalLinks);
  const layers = useLayers();
  const run = useRunAction();
  // The second function gets the info that updates.check() resolves to. The options replace the
  // touch default of showUpdateNotice, so a touch outside does not close this notice even when it
  // may be dismissed. Whether the back action closes it is still decided there.
  const check = () =>
    run(
      () => updates.check(),
      (info) => void showUpdateNotice(layers, external, info, { closesByTouch: false }),
    );
  const latest = updates.latest.value;
  // There is no badge both while no version is known and when the known one is not newer. For
  // version 1.1.0 the badge reads v1.1.0.
  const badge = latest?.newer ? <VersionBadge version={latest.version} /> : undefined;
  return <SettingRow title={texts.checkUpdate} detail={badge} onPress={check} />;
}

/**
 * The dot has no text of its own, so its role and label tell screen readers what it means.
 */
function VersionBadge({ version }: { version: string }) {
  return (
    <Row gap={2} align="start">
      <Text size="title">{texts.versionPrefix + version}</Text>
      <div
        style={{ width: 8, height: 8, marginTop: 2, borderRadius: 4, background: colors.accent }}
        role="img"
        aria-label={texts.newerVersion}
      />
    </Row>
  );
}

function SignOutButton() {
  const session = useHolder(AppSessionNotifier);
  const gateway = useHolder(Gateway);
  const layers = useLayers();
  const run = useRunAction();
  // The question comes before run, so the action starts only after the person has accepted. A
  // refusal leaves session and gateway untouched.
  const signOut = async () => {
    const sure = await confirm(layers, { message: texts.signOutQuestion, accept: texts.signOut });
    if (sure) await run(() => endSession(session, gateway));
  };
  return <PrimaryButton width="100%" label={texts.signOut} onPress={signOut} />;
}
