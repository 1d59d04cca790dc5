import { computed } from '@preact/signals-core';
import { type PaymentAddresses, PaymentMethod } from '#account/coins/payment_addresses.ts';
import type { CoinProduct, WalletStore } from '#account/coins/wallet_store.ts';
import { LatestOnly } from '#core/latest_only.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ExternalLinks } from '#shared/links/external_links.tsx';
import type { SessionConfigStore } from '#telemetry/session_config_store.ts';

interface CoinPurchaseServices {
  readonly wallet: Pick<WalletStore, 'products' | 'reloadProducts'>;
  readonly payments: Pick<PaymentAddresses, 'resolvePaymentAddress' | 'resolveConfiguredPaymentAddress'>;
  readonly links: Pick<ExternalLinks, 'launchExternallyAndWait'>;
  readonly facts: Pick<SessionConfigStore, 'persistHandoffFallbackFlag'>;
}

/** A purchase of coins: the products, the chosen one, and the way to its payment page. */
export class CoinPurchase {
  private readonly scope = new Scope();
  private readonly picked = this.scope.own(new ValueHolder<CoinProduct | null>(null));
  private readonly loads = this.scope.own(new LatestOnly());
  private readonly loadingHolder = this.scope.own(new ValueHolder(true));

  /** The products are loading. */
  readonly loading: ReadonlySignal<boolean> = this.loadingHolder;
  readonly method = this.scope.own(new ValueHolder<PaymentMethod>(PaymentMethod.scan));

  /** The picked product, or else the first with more coins than needed. */
  readonly selectedProduct: ReadonlySignal<CoinProduct | null>;

  constructor(
    private readonly services: CoinPurchaseServices,
    requiredAmount = 0,
  ) {
    const { products } = services.wallet;
    this.selectedProduct = computed(
      () => this.picked.value ?? products.value.find(({ coins }) => coins > requiredAmount) ?? null,
    );
  }

  /** Loads the products if they are missing. */
  refreshIfStale(): void {
    if (this.services.wallet.products.peek().length === 0) void this.loadProducts();
  }

  async loadProducts(): Promise<void> {
    const turn = this.loads.begin();
    this.loadingHolder.value = true;
    await this.services.wallet.reloadProducts();
    if (turn.current) this.loadingHolder.value = false;
  }

  pick(product: CoinProduct): void {
    this.picked.value = product;
  }

  /**
   * Starts a purchase. Returns null when another application has opened the payment page, or else the address
   * of the page to show.
   */
  async startPurchase(product: CoinProduct): Promise<URL | null> {
    const { payments, links, facts } = this.services;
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
