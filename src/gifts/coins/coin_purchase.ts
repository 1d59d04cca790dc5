import { computed } from '@preact/signals-core';
import { type PaymentAddresses, PaymentMethod } from '#account/coins/payment_addresses.ts';
import { PriceChangedError } from '#account/coins/price_changed.ts';
import type { CoinProduct, WalletStore } from '#account/coins/wallet_store.ts';
import { sameValue } from '#core/same_value.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ExternalLinks } from '#shared/links/external_links.tsx';
import type { SessionConfigStore } from '#telemetry/session_config_store.ts';

interface CoinPurchaseServices {
  readonly wallet: Pick<WalletStore, 'products'>;
  readonly payments: Pick<PaymentAddresses, 'resolvePaymentAddress' | 'resolveConfiguredPaymentAddress'>;
  readonly links: Pick<ExternalLinks, 'launchExternallyAndWait'>;
  readonly facts: Pick<SessionConfigStore, 'persistHandoffFallbackFlag'>;
}

/** A purchase of coins: the products, the chosen one, and the way to its payment page. */
export class CoinPurchase {
  private readonly scope = new Scope();
  private readonly loadingHolder = this.scope.own(new ValueHolder(true));

  /** The products are loading. */
  readonly loading: ReadonlySignal<boolean> = this.loadingHolder;
  readonly method = this.scope.own(new ValueHolder<PaymentMethod>(PaymentMethod.scan));
  /** The product that the person has picked, as it was then. */
  readonly picked = this.scope.own(new ValueHolder<CoinProduct | null>(null));

  /** The picked product as it is now. While none of this price is on sale: the first with more coins than needed. */
  readonly selectedProduct: ReadonlySignal<CoinProduct | null>;

  constructor(
    private readonly services: CoinPurchaseServices,
    requiredAmount = 0,
  ) {
    this.selectedProduct = computed(() => {
      const products = services.wallet.products.state.value.items;
      const picked = products.find(({ priceCents }) => priceCents === this.picked.value?.priceCents);
      return picked ?? products.find(({ coins }) => coins > requiredAmount) ?? null;
    });
  }

  /** Loads the products if they are missing or outdated. The known ones stay in sight meanwhile. */
  async refreshIfStale(): Promise<void> {
    this.loadingHolder.value = true;
    await this.services.wallet.products.refreshIfStale();
    this.loadingHolder.value = false;
  }

  /**
   * Starts a purchase. Returns null when another application has opened the payment page, or else the address
   * of the page to show. Fails if the product is no longer on sale like that.
   */
  async startPurchase(product: CoinProduct): Promise<URL | null> {
    const { wallet, payments, links, facts } = this.services;
    await wallet.products.refreshIfStale();
    const { items } = wallet.products.state.peek();
    if (!items.some((present) => sameValue(present, product))) throw new PriceChangedError(null);
    const method = this.method.peek();
    const { address, fromServerOrder } = await payments.resolvePaymentAddress(product, method);
    if (this.scope.released) return null; // the person has gone back and does not want to pay
    if (!fromServerOrder) return address;
    const handOff = await links.launchExternallyAndWait(address);
    if (handOff === 'left') return null;
    if (handOff === 'refused') return address; // the person can open it with another tap
    await facts.persistHandoffFallbackFlag();
    return (await payments.resolveConfiguredPaymentAddress(product, method)).address;
  }

  release(): void {
    this.scope.release();
  }
}

/** Formats a price: 600 is "6", 650 is "6.50". */
export function formatPrice(priceCents: number): string {
  return (priceCents / 100).toFixed(priceCents % 100 === 0 ? 0 : 2);
}
