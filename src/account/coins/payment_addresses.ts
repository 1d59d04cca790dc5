/*
 * Turns a coin product and a payment method into the address of a page where the person pays. Each
 * possible source is a function that asks for nothing until it is called, and `firstOf` calls them
 * in order until one gives an address that `links` accepts. The page of a server order comes
 * before the general pages from the person's profile, unless the handoff fails.
 * `resolvePaymentAddress` opens the purchase run and keeps it in `run`;
 * `resolveConfiguredPaymentAddress` adds to that run and opens none itself.
 */
import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { decodeJsonMap, optionalText, requiredInt, requiredText } from '#core/json.ts';
import { withExtraQueryParameters } from '#core/query.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import type { UserId } from '#data/ids.ts';
import type { CurrentUserProfile } from '#data/people/current_user_profile.ts';
import { askOnce, type Gateway } from '#net/gateway.ts';
import type { TrackRun } from '#telemetry/track_run.ts';
import type { CurrentUserStore } from '../current_user_store.ts';
import type { Session } from '../session/follow_session.ts';
import { texts } from '../texts.ts';
import { paymentWire as wire } from '../wire.ts';
import type { CoinProduct, WalletStore } from './wallet_store.ts';

export const PaymentMethod = enumeration('PaymentMethod', {
  card: { code: 1, label: wire.card, orderPath: wire.cardOrderPath, addressPath: wire.cardAddressPath },
  scan: { code: 2, label: wire.scan, orderPath: wire.scanOrderPath, addressPath: wire.scanAddressPath },
});
export type PaymentMethod = MemberOf<typeof PaymentMethod>;

interface PaymentAddress {
  readonly address: URL;
  /** The page belongs to an order, not to one of the general payment pages. */
  readonly fromServerOrder: boolean;
}

interface PaymentServices {
  readonly session: Pick<Session, 'userId'>;
  readonly gateway: Gateway;
  readonly currentUser: Pick<CurrentUserStore, 'ready'>;
  readonly wallet: Pick<WalletStore, 'beginPurchase'>;
  /** Whether a page may be opened. */
  readonly links: { accepts(address: URL): boolean };
  /** Whether no other application on this device opens the payment pages of orders. */
  handoffFails(): boolean;
}

const SETTINGS_MS = 5000;
/**
 * Any other status makes the order's way fail, and `firstOf` goes on to the pages from the
 * profile.
 */
const READY = new Set([1, 2]);

/** Finds the payment page for a purchase of coins. */
export class PaymentAddresses {
  /**
   * Undefined until the first `resolvePaymentAddress`, and replaced by each later one. Finding a
   * page does not end the run: `WalletStore` does that when the balance grows by the product's
   * coins.
   */
  private run: TrackRun<'purchase'> | undefined;

  constructor(private readonly services: PaymentServices) {}

  /** Starts a purchase and returns its payment page: the first available one. */
  async resolvePaymentAddress(product: CoinProduct, method: PaymentMethod): Promise<PaymentAddress> {
    // Must come before `beginPurchase`, or a run would start for somebody who is not signed in.
    const userId = this.requireUser();
    this.run = this.services.wallet.beginPurchase(product, method.label);
    const order = () => this.runServerOrder(product, method);
    const pages = this.configuredPages(userId, product, method);
    // When the handoff fails, `order` is never called, so the service is not asked for an order
    // that would go unused.
    return this.firstOf(this.services.handoffFails() ? pages : [order, ...pages]);
  }

  /** Returns a general payment page for the same purchase, without an order. */
  async resolveConfiguredPaymentAddress(
    product: CoinProduct,
    method: PaymentMethod,
  ): Promise<PaymentAddress> {
    const userId = this.requireUser();
    this.run?.reportStep('paymentPage');
    return this.firstOf(this.configuredPages(userId, product, method));
  }

  private requireUser(): string {
    const { userId } = this.services.session;
    if (!userId) throw new Error(texts.signInToPay);
    return userId;
  }

  private async firstOf(ways: readonly (() => Promise<PaymentAddress>)[]): Promise<PaymentAddress> {
    let failure: unknown;
    for (const way of ways) {
      try {
        const found = await way();
        // A refused address counts like a thrown error, so the next way still gets its turn.
        if (!this.services.links.accepts(found.address)) throw new Error(texts.paymentFailed);
        return found;
      } catch (error) {
        failure = error;
      }
    }
    // Telemetry gets only the name of the last failure, such as `TypeError` for a profile without
    // a page; the caller gets the error itself.
    const name = failure instanceof Error ? failure.name : typeof failure;
    this.run?.finish('failure', { fields: { failure: name } });
    throw failure;
  }

  private async runServerOrder({ priceCents }: CoinProduct, method: PaymentMethod): Promise<PaymentAddress> {
    const { gateway, links } = this.services;
    const order = await askOnce(
      gateway,
      { path: method.orderPath, params: { [wire.price]: priceCents } },
      (data) => {
        const map = decodeJsonMap(data);
        return { id: requiredText(map, wire.orderId), link: tryParseUri(optionalText(map, wire.payLink)) };
      },
    );
    // The link is checked here although `firstOf` checks it again: an unusable one leads to the
    // second request for the same order, instead of failing this way.
    if (order.link && links.accepts(order.link)) return { address: order.link, fromServerOrder: true };
    return askOnce(gateway, { path: method.addressPath, params: { [wire.orderId]: order.id } }, (data) => {
      const map = decodeJsonMap(data);
      if (!READY.has(requiredInt(map, wire.status))) throw new Error(texts.paymentFailed);
      return { address: new URL(requiredText(map, wire.address)), fromServerOrder: true };
    });
  }

  private configuredPages(userId: UserId, { priceCents }: CoinProduct, method: PaymentMethod) {
    const first = ({ paymentUrl }: CurrentUserProfile) => paymentUrl;
    const second = (profile: CurrentUserProfile) => profile.secondPaymentUrl ?? profile.fallbackPaymentUrl;
    return [first, second].map((pageOf) => async (): Promise<PaymentAddress> => {
      // The timeout starts when the way is called, so each of the two pages has its own five
      // seconds to wait for the profile.
      const page = pageOf(await this.services.currentUser.ready(AbortSignal.timeout(SETTINGS_MS)));
      if (!page) throw new TypeError('Must not be null');
      // The price stays in hundredths: 3000 is sent as 3000, while the purchase run records it as
      // 30.
      const address = withExtraQueryParameters(new URL(page), {
        [wire.userId]: userId,
        [wire.method]: method.label,
        [wire.price]: priceCents,
        [wire.returnTo]: encodeURIComponent(wire.returnAddress),
      });
      return { address, fromServerOrder: false };
    });
  }
}
