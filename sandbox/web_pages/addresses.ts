import { currentUserWire as wire } from '#data/wire.ts';
import type { Sandbox } from '../sandbox.ts';

type Deployment = Pick<Sandbox['deployment'], 'agreements'>;

/** The address of one of the pages in `files`, by its name without the ending. */
export function webPageUrl({ agreements }: Deployment, page: string): string {
  return new URL(page, agreements.terms).href;
}

/** The pages that each person's settings name. */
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
