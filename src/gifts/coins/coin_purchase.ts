import { computed } from '@preact/signals-core';
import { type PaymentAddresses, PaymentMethod } from '#account/payment_addresses.ts';
import type { CoinProduct, WalletStore } from '#account/wallet_store.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { SessionConfigStore } from '#telemetry/session_config_store.ts';
import type { ExternalLinks } from '#ui_kit/external_links.tsx';

interface CoinPurchaseServices {
  readonly wallet: Pick<WalletStore, 'products' | 'reloadProducts'>;
  readonly payments: Pick<PaymentAddresses, 'resolvePaymentAddress' | 'resolveConfiguredPaymentAddress'>;
  readonly links: Pick<ExternalLinks, 'launchExternallyAndWait'>;
  readonly facts: Pick<SessionConfigStore, 'persistHandoffFallbackFlag'>;
}

/** What the person is about to buy, and the way to where it is paid for. */
export class CoinPurchase {
  private readonly scope = new Scope();
  private readonly picked = this.scope.own(new ValueHolder<CoinProduct | null>(null));

  private readonly loadingProducts = this.scope.own(new ValueHolder(true));

  /** What can be bought is on its way. */
  readonly loading: ReadonlySignal<boolean> = this.loadingProducts;
  readonly method = this.scope.own(new ValueHolder<PaymentMethod>(PaymentMethod.scan));

  /** Until the person picks one, the first that brings more than is needed. */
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

  start(): void {
    if (this.services.wallet.products.peek().length === 0) void this.loadProducts();
  }

  async loadProducts(): Promise<void> {
    this.loadingProducts.value = true;
    await this.services.wallet.reloadProducts();
    this.loadingProducts.value = false;
  }

  pick(product: CoinProduct): void {
    this.picked.value = product;
  }

  /** Ends when the phone shows the page to pay on, or with the address of one that is still to be shown. */
  async startPurchase(product: CoinProduct): Promise<URL | null> {
    const { payments, links, facts } = this.services;
    const method = this.method.peek();
    const { address, fromServerOrder } = await payments.resolvePaymentAddress(product, method);
    if (this.scope.released) return null; // whoever has gone back meanwhile does not want to pay
    if (!fromServerOrder) return address;
    const handOff = await links.launchExternallyAndWait(address);
    if (handOff === 'left') return null;
    if (handOff === 'refused') return address; // another tap opens it
    await facts.persistHandoffFallbackFlag();
    return (await payments.resolveConfiguredPaymentAddress(product, method)).address;
  }

  release(): void {
    this.scope.release();
  }
}

/** 6 for 600, 6.50 for 650. */
export function formatPrice(priceCents: number): string {
  return (priceCents / 100).toFixed(priceCents % 100 === 0 ? 0 : 2);
}
