/*
 * Leads a person through closing an account in two steps. The notice page explains the
 * consequences and, once confirmed, gives way to the final page, which shows the account and does
 * the closing. Both end in an AgreementConfirmBlock whose button works only after a tick, and each
 * block keeps its own tick, so consent on the first page does not carry over to the second. The
 * small components at the end give both pages the same headings and text.
 */
import { AccountStateStore } from '#account/account_state_store.ts';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { closeAccount } from '#account/session/close_account.ts';
import { RememberedAccounts } from '#account/session/remembered_accounts.ts';
import { fillText } from '#core/text_table.ts';
import type { UserId } from '#data/ids.ts';
import { RouteName } from '#data/route_name.ts';
import { SettingsStore } from '#data/settings_store.ts';
import { StoredTransfers } from '#media/transfers/stored_transfers.ts';
import { Gateway } from '#net/gateway.ts';
import { Platform } from '#platform/platform.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { texts as sharedTexts } from '#shared/texts.ts';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Box, Column, Gap, Row } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder, useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import { Text, type TextProps } from '#ui_kit/text/text.tsx';
import { AgreementConfirmBlock } from './agreement_confirm_block.tsx';
import { texts } from './texts.ts';

/** These pages have a light background. */
const ink = { color: colors.darkText };

/** Explains what closing the account means. */
export function AccountClosingNoticePage() {
  const navigation = useNavigation();
  // The confirm block here keeps its link to the agreement, unlike the one on the final page. The
  // route is replaced instead of added, so the notice does not stay beneath the final
  // confirmation.
  return (
    <PageFrame title={texts.closeAccount} background={colors.lightSheet} light>
      <Column padding={[30, 20, 50, 20]} style={ink}>
        <Title>{texts.noticeTitle}</Title>
        <Section heading={texts.contentHeading} text={texts.contentText} />
        <Section heading={texts.coinsHeading} text={texts.coinsText} />
        <Section heading={texts.returnHeading} text={texts.returnText} />
        <Heading>{texts.noticeEnd}</Heading>
        <Gap size={50} />
        <AgreementConfirmBlock onConfirm={() => void navigation.replace(RouteName.accountClosing)} />
      </Column>
    </PageFrame>
  );
}

/** The final confirmation, which names the account. */
export function AccountClosingPage() {
  const holders = useHolderScope();
  const navigation = useNavigation();
  const run = useRunAction();
  // Holders are looked up inside the action, so nothing is fetched or built until the person
  // confirms.
  const close = () =>
    run(async (here) => {
      const { database, files, secrets } = holders.get(Platform);
      const settings = holders.get(SettingsStore);
      // Most of these are the application's shared holders. RememberedAccounts and StoredTransfers
      // are built just for this action, on top of the same settings, secrets and files.
      const services = {
        session: holders.get(AppSessionNotifier),
        gateway: holders.get(Gateway),
        accounts: new RememberedAccounts(settings, secrets),
        settings,
        databases: database,
        files,
        // Passed as a function because closeAccount supplies the user id and chooses the moment.
        // The StoredTransfers is made only when it is called.
        removeTransfers: (userId: UserId) => new StoredTransfers(files).removeAllOf(userId),
      };
      // Must be awaited before the toast: if closing fails, the error goes to the action runner
      // and the person is not told that the account is closed.
      await closeAccount(services, here);
      navigation.layers.toast(texts.closed); // closing the account has closed this page
    });
  // The four losses are keyed by their own text, so those texts have to differ from each other.
  return (
    <PageFrame title={texts.closeAccount} background={colors.lightSheet} light>
      <Column padding={[20, 20, 50, 20]} style={ink}>
        <ClosingAccount />
        <Gap size={30} />
        <Title>{texts.consequences}</Title>
        <Column gap={10}>
          {[texts.lostProfile, texts.lostPeople, texts.lostCoins, texts.lostOnDevice].map((lost) => (
            <Bullet key={lost}>{lost}</Bullet>
          ))}
        </Column>
        <Gap size={30} />
        <Heading>{texts.remember}</Heading>
        <Gap size={20} />
        <Box padding={10} radius={10} background={colors.greyText}>
          <Text size="body" lineHeight={1.6}>
            {texts.rememberText}
          </Text>
        </Box>
        <Gap size={50} />
        <AgreementConfirmBlock plainConsent onConfirm={close} />
      </Column>
    </PageFrame>
  );
}

function ClosingAccount() {
  const account = useHolder(AccountStateStore).accountRecord.value;
  // Without an account record this part is left out, and the rest of the page still works.
  if (!account) return null;
  return (
    <Row gap={10}>
      <DecoratedAvatar profile={account} size={60} />
      <Column grow={1} gap={2}>
        <UserNameLine profile={account} size="large" weight={600} />
        <Text size="medium" weight={600} color="#666">
          {fillText(sharedTexts.userId, { id: account.id })}
        </Text>
      </Column>
    </Row>
  );
}

/**
 * Brings its own space below, unlike Heading, which leaves spacing to the Gap or Column around it.
 */
function Title({ children }: Pick<TextProps, 'children'>) {
  return (
    <Text as="h2" size="heading" weight={600} style={{ marginBottom: 20 }}>
      {children}
    </Text>
  );
}

function Heading({ children }: Pick<TextProps, 'children'>) {
  return (
    <Text as="h3" size="title" weight={600}>
      {children}
    </Text>
  );
}

/**
 * The bottom margin of 20 separates sections that follow one another, since the notice's column
 * sets no gap.
 */
function Section({ heading, text }: { heading: string; text: string }) {
  return (
    <Column gap={10} margin={[0, 0, 20, 0]}>
      <Heading>{heading}</Heading>
      <Text as="p" size="medium" lineHeight={1.6}>
        {text}
      </Text>
    </Column>
  );
}

function Bullet({ children }: Pick<TextProps, 'children'>) {
  // The dot is a 6 by 6 box with a radius of 3, half its width, which makes it round. Without flex
  // none, a long text could squeeze it.
  return (
    <Row gap={10} padding={[0, 4]}>
      <Box width={6} height={6} radius={3} background={colors.accent} style={{ flex: 'none' }} />
      <Text size="medium">{children}</Text>
    </Row>
  );
}
