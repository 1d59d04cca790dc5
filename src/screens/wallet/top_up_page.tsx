/*
 * Shows the coin balance, the panel for buying coins and a banner for an offer. The balance header
 * and the banner each fetch their own holders, so the page passes on only requiredAmount. A banner
 * link opens as a web sheet over the page, and links tapped inside that sheet come back to onLink,
 * which sends them outside or into the application.
 */
import { WalletStore } from '#account/coins/wallet_store.ts';
import { RouteName } from '#data/route_name.ts';
import { CoinPurchasePanel } from '#gifts/coins/coin_purchase_panel.tsx';
import { CoinsBanner } from '#shared/coins/coins_banner.tsx';
import { useBalance } from '#shared/coins/use_balance.ts';
import { DeepLinks } from '#shared/links/deep_links.ts';
import { ExternalLinks } from '#shared/links/external_links.tsx';
import { useOpenLink } from '#shared/links/open_link.ts';
import { openWebSheet } from '#shared/web_page/web_sheet.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Column, Row } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { CoinArt } from '#ui_kit/pictures/illustration.tsx';
import { figureFont } from '#ui_kit/text/figures.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { texts } from './texts.ts';

/**
 * Without an amount the page works as a plain shop; the value goes unchanged to the purchase
 * panel.
 */
interface TopUpPageProps {
  /** Price of what the person could not pay for. */
  requiredAmount?: number;
}

/** The page to buy coins. */
export function TopUpPage({ requiredAmount }: TopUpPageProps) {
  return (
    <PageFrame title={texts.buyCoins} background={colors.lightSheet} light>
      <Column align="center" gap={20} padding={[20, 0, 30, 0]}>
        <BalanceHeader />
        <CoinPurchasePanel requiredAmount={requiredAmount} />
        <OfferBanner />
      </Column>
    </PageFrame>
  );
}

function BalanceHeader() {
  const wallet = useHolder(WalletStore);
  // Marks the wallet stale when the header starts, not on each render, so that a balance from
  // before this visit does not count as current.
  useController(() => ({ start: () => wallet.markStale() }));
  // May be missing at first. The figure is then left blank, while the fixed row height keeps the
  // content below from moving.
  const balance = useBalance();
  return (
    <Row
      height={60}
      justify="between"
      style={{
        alignSelf: 'stretch',
        margin: '0 20px',
        borderBottom: '1px solid rgb(212 216 218 / 40%)',
        color: colors.darkText,
      }}
    >
      <Text size="large" weight={600}>
        {texts.coinBalance}
      </Text>
      <Row gap={5} align="end">
        <Text size={36} weight={600} lineHeight={1.2} style={{ fontFamily: figureFont }}>
          {balance?.coins}
        </Text>
        <div style={{ paddingBottom: 10 }}>
          <CoinArt />
        </div>
      </Row>
    </Row>
  );
}

/** Opens the page of a special offer over this one. A link there to buying coins only closes it. */
function OfferBanner() {
  const outside = useHolder(ExternalLinks);
  const links = useHolder(DeepLinks);
  const layers = useLayers();
  const openLink = useOpenLink();
  // Decides for each route a link leads to. For topUp it closes the sheet and reports the link as
  // handled, because this page already lies beneath; opening the route would stack a second copy.
  // Other routes answer 'open' and go ahead.
  const leave = (route: RouteName) => {
    if (route !== RouteName.topUp) return 'open';
    layers.popRouteWithResult();
    return 'handled';
  };
  // The outside check comes first, so only links it turns down are tried as deep links. If opening
  // one fails, the rejection ends in a toast instead of going unnoticed.
  const onLink = (link: string) => {
    if (outside.accepts(link)) openLink(link);
    else links.openDeepLink(link, leave).catch((error) => layers.toast(failureText(error)));
  };
  const openBannerLink = (link: string) => {
    // A link that is not accepted is dropped without a message. The check also stands before new
    // URL(), which throws on text it cannot parse.
    if (!outside.accepts(link)) return;
    void openWebSheet(layers, { address: new URL(link), share: 0.64, onLink });
  };
  return <CoinsBanner onOpenLink={openBannerLink} />;
}
