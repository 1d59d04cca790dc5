import { currentUserWire as wire } from '#data/people/wire.ts';
import type { Sandbox } from '../sandbox.ts';

type Deployment = Pick<Sandbox['deployment'], 'agreements'>;

/** The address of a page in `files`, by its name without the extension. */
export function webPageUrl({ agreements }: Deployment, page: string): string {
  return new URL(page, agreements.terms).href;
}

/** The addresses of pages that are part of everyone's settings. */
export function webPageUrls(deployment: Deployment): Record<string, string> {
  const pages = {
    [wire.accountTermsUrl]: 'account_terms',
    [wire.activityUrl]: 'activity',
    [wire.certificationUrl]: 'certification',
    [wire.giftGuideUrl]: 'gift_guide',
    [wire.helpUrl]: 'help',
    [wire.levelUrl]: 'level',
    [wire.nameCardUrl]: 'name_card',
    [wire.paymentUrl]: 'payment',
    [wire.secondPaymentUrl]: 'payment',
    [wire.purchaseTermsUrl]: 'purchase_terms',
    [wire.shopUrl]: 'shop',
    [wire.vipUrl]: 'vip',
  };
  return Object.fromEntries(Object.entries(pages).map(([key, page]) => [key, webPageUrl(deployment, page)]));
}
