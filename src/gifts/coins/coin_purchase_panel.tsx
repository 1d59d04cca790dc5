/*
 * Shows the coin products, the payment methods and the button that starts the payment. One
 * CoinPurchase is shared by the parts: the product list writes the pick into it, the method list
 * writes the method, and the button pays for the product that the purchase derives from them and
 * the wallet's list. If startPurchase gives back an address, the panel opens it and then reloads
 * the wallet. The help notice depends on a flag in the session config store, not on the purchase.
 */
import { PaymentAddresses, PaymentMethod } from '#account/coins/payment_addresses.ts';
import { type CoinProduct, WalletStore } from '#account/coins/wallet_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import { fillText } from '#core/text_table.ts';
import { RouteName } from '#data/route_name.ts';
import { Gateway } from '#net/gateway.ts';
import { ExternalLinks } from '#shared/links/external_links.tsx';
import { useOpenLink } from '#shared/links/open_link.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { SessionConfigStore } from '#telemetry/session_config_store.ts';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Icon, type IconName } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { Center, Gap } from '#ui_kit/frame/layout.tsx';
import { computeDialogWidth } from '#ui_kit/frame/screen_metrics.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { useSince } from '#ui_kit/layers/use_since.ts';
import { figureFont } from '#ui_kit/text/figures.ts';
import { CoinPurchase, formatPrice } from './coin_purchase.ts';
import './coin_purchase_panel.css';
import { texts } from './texts.ts';

/**
 * The amount is a bound to be exceeded, not reached: with 60 the product of 60 coins is not
 * preselected. Left out, it counts as 0.
 */
export interface CoinPurchasePanelProps {
  /** The price of the thing that the person needs coins for. */
  requiredAmount?: number;
}

/** The list of coin products with the payment methods, on a light background. */
export function CoinPurchasePanel({ requiredAmount }: CoinPurchasePanelProps) {
  const purchase = usePurchase(requiredAmount);
  useFresh(purchase);
  const links = useHolder(ExternalLinks);
  const wallet = useHolder(WalletStore);
  const layers = useLayers();
  const run = useRunAction();
  // Null while no products are loaded, or when nothing is picked and no product has enough coins.
  // A gap then stands in for the button.
  const product = purchase.selectedProduct.value;
  // The key is built from values such as "600 60", because a reload may bring new objects for
  // unchanged products. It changes when the price or the coins do.
  const since = useSince(product && `${product.priceCents} ${product.coins}`, { of: purchase.picked.value });
  // The reload has to wait for the opened page, since coins paid for there are not in the balance
  // before.
  const showPage = async (address: URL) => {
    await links.openLinkExternally(address, layers);
    await wallet.reloadForPayment(); // the person may have scanned the code and paid with another phone
  };
  // The product is passed on as the button showed it. startPurchase compares it by value with the
  // refreshed list, so nobody pays for an offer that changed after it was drawn. A null address
  // leaves nothing to open.
  const pay = (chosen: CoinProduct) =>
    run(
      () => purchase.startPurchase(chosen),
      (address) => address && void showPage(address),
    );
  return (
    <div class="coin-purchase" style={{ width: computeDialogWidth() }}>
      <Products purchase={purchase} />
      <Methods purchase={purchase} />
      <HandoffNotice />
      {product ? (
        <PrimaryButton
          commits
          since={since}
          label={fillText(texts.pay, { price: formatPrice(product.priceCents) })}
          onPress={() => void pay(product)}
        />
      ) : (
        <Gap size={52} />
      )}
      <Agreement />
    </div>
  );
}

/**
 * Gathers the stores and builds the purchase from them. The required amount is fixed in the
 * purchase when the factory runs; a later value does not reach an existing one.
 */
function usePurchase(requiredAmount: number | undefined): CoinPurchase {
  const session = useHolder(AppSessionNotifier);
  const gateway = useHolder(Gateway);
  const currentUser = useHolder(CurrentUserStore);
  const wallet = useHolder(WalletStore);
  const facts = useHolder(SessionConfigStore);
  const links = useHolder(ExternalLinks);
  return useController(() => {
    // A function instead of a value, because startPurchase can store the fallback while the panel
    // is open. Each call reads the flag as it is then, and peek adds no subscription.
    const handoffFails = () => facts.handoffFallbackFlag.peek();
    const payments = new PaymentAddresses({ session, gateway, currentUser, wallet, links, handoffFails });
    return new CoinPurchase({ wallet, payments, links, facts }, requiredAmount);
  });
}

/**
 * Draws the wallet's list and marks the product that the purchase has selected. Only the pick is
 * written here; the selection follows from it.
 */
function Products({ purchase }: { purchase: CoinPurchase }) {
  const { products: list } = useHolder(WalletStore);
  const products = list.state.value.items;
  const chosen = purchase.selectedProduct.value;
  // An empty list means either that loading goes on or that it brought nothing. The loading flag
  // tells them apart: it starts as true, so the first look shows the spinner and not the text for
  // retrying.
  if (products.length === 0) {
    return (
      // As high as two rows of products, so that nothing moves under the finger when they arrive.
      <Center style={{ aspectRatio: 2.5 }}>
        {purchase.loading.value ? (
          <Spinner />
        ) : (
          <Pressable onPress={() => list.markStale()}>{texts.noProducts}</Pressable>
        )}
      </Center>
    );
  }
  // The selected product is taken from this same list of items, so comparing by identity is
  // enough. The pick itself would not do, as it may be an object from before a reload.
  return (
    <div class="products" role="radiogroup" aria-label={texts.buyCoins}>
      {products.map((product) => (
        <Pressable
          key={product.coins}
          role="radio"
          selected={product === chosen}
          class="product"
          onPress={() => {
            // Keeps the object as it is now. Later lists are searched for its price, so the choice
            // stays when only the number of coins changes.
            purchase.picked.value = product;
          }}
        >
          <span>
            <b style={{ fontFamily: figureFont, '--digits': String(product.coins).length }}>
              {product.coins}
            </b>{' '}
            {texts.coins}
          </span>
          <span class="price">
            {formatPrice(product.priceCents)} {texts.currency}
          </span>
        </Pressable>
      ))}
    </div>
  );
}

/**
 * Keyed by the names of the payment methods, so a new method without an icon and a label here
 * fails the type check.
 */
const looks: Record<PaymentMethod['name'], readonly [icon: IconName, label: string]> = {
  card: ['wallet', texts.card],
  scan: ['scan', texts.scan],
};

/**
 * Offers every member of PaymentMethod, with scan chosen at first. startPurchase reads the method
 * after refreshing the products, and a change after that does not touch the running purchase.
 */
function Methods({ purchase }: { purchase: CoinPurchase }) {
  return (
    <div class="methods" role="radiogroup" aria-label={texts.methods}>
      {PaymentMethod.members.map((method) => {
        const [icon, label] = looks[method.name];
        const chosen = method === purchase.method.value;
        return (
          <Pressable
            key={method.name}
            role="radio"
            selected={chosen}
            class="method"
            onPress={() => {
              purchase.method.value = method;
            }}
          >
            <Icon name={icon} />
            <span class="name">{label}</span>
            <span class="mark">{chosen && <Icon name="check" size={12} color="#fff" />}</span>
          </Pressable>
        );
      })}
    </div>
  );
}

/** Help for people whose payment page did not open by itself. */
function HandoffNotice() {
  const { handoffFallbackFlag } = useHolder(SessionConfigStore);
  const navigation = useNavigation();
  // The return stands below the hooks, so that their order stays the same when the flag changes
  // between renders.
  if (!handoffFallbackFlag.value) return null;
  const ask = () => void navigation.push(RouteName.help, { subject: texts.helpSubject });
  return (
    <p class="handoff-notice">
      {texts.handoffFailed}
      <br />
      {texts.heedWarnings}
      <br />
      {texts.spendWisely}
      <Pressable class="coin-link" onPress={ask}>
        {texts.contact}
      </Pressable>
    </p>
  );
}

function Agreement() {
  const { profile } = useHolder(CurrentUserStore);
  const openLink = useOpenLink({ asPage: true });
  // The address is read at the press, so a profile that arrived after the last render counts.
  // Without a profile or an address the press does nothing.
  const open = () => {
    const address = profile.peek()?.purchaseTermsUrl;
    if (address) openLink(address);
  };
  return (
    <p class="coin-terms">
      {texts.agree}
      <Pressable class="coin-link" onPress={open}>
        {texts.terms}
      </Pressable>
    </p>
  );
}
