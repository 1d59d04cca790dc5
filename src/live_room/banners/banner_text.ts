import { coerceToText } from '#core/json.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import { texts as sharedTexts } from '#shared/texts.ts';
import type { RoomBanner } from './room_banner.ts';
import { texts } from './texts.ts';
import { roomBannerWire as wire } from './wire.ts';

export type BannerPart =
  | { readonly kind: 'plain' | 'number' | 'count' | 'name' | 'thing'; readonly text: string }
  | { readonly kind: 'picture'; readonly url: string };

/**
 * `{giverName}` is a value, `{p:key}` the picture at the address in `key`, `{g:giftName}` the gift's picture.
 */
const MARK = /\{(?:([a-z]):)?(\w+)\}/g;
const NUMBER = /\d+/g;

/**
 * Splits a banner's template into texts and pictures. A gift missing from the catalogue shows its name alone.
 */
export function parseBannerTemplate(banner: RoomBanner, gift: ContentItem | undefined): BannerPart[] {
  const { template } = banner;
  const parts: BannerPart[] = [];
  // The end of the last mark handled; the text from here to the next mark is still to be added.
  let end = 0;
  for (const mark of template.matchAll(MARK)) {
    // Only the template's own text is searched for numbers. A name such as `A7` stays a single
    // `name` part.
    parts.push(...highlightNumbers(template.slice(end, mark.index)));
    parts.push(...fill(banner, gift, mark[1], mark[2] as string));
    end = mark.index + mark[0].length;
  }
  parts.push(...highlightNumbers(template.slice(end)));
  return parts;
}

/**
 * Cuts `送出 10 份` into plain `送出 `, number `10` and plain ` 份`. Empty stretches produce no part, so
 * a text that starts or ends with digits has no blank part there.
 */
function highlightNumbers(text: string): BannerPart[] {
  const parts: BannerPart[] = [];
  let end = 0;
  for (const number of text.matchAll(NUMBER)) {
    if (number.index > end) parts.push({ kind: 'plain', text: text.slice(end, number.index) });
    parts.push({ kind: 'number', text: number[0] });
    end = number.index + number[0].length;
  }
  if (end < text.length) parts.push({ kind: 'plain', text: text.slice(end) });
  return parts;
}

function fill(
  { giverName, hostName, pictureUrl, values }: RoomBanner,
  gift: ContentItem | undefined,
  mark: string | undefined,
  key: string,
): BannerPart[] {
  const text = coerceToText(values[key]) ?? '';
  // With `p`, the value under the key is itself the address, except for the banner's own picture,
  // which was already read into `pictureUrl`.
  if (mark === 'p') return picture(key === wire.pictureUrl ? pictureUrl : text);
  switch (key) {
    // The catalogue's name comes first, then the name in the message, then a general word. Only
    // the `g` form adds a picture.
    case wire.giftName:
      return [
        { kind: 'thing', text: gift?.name ?? (text || texts.gift) },
        ...(mark === 'g' ? picture(gift?.pictureUrl) : []),
      ];
    case wire.giverName:
      return [{ kind: 'name', text: giverName ?? sharedTexts.maskedName }];
    case wire.hostName:
      return [{ kind: 'name', text: hostName ?? texts.host }];
    // A gift without a count is shown as one.
    case wire.giftCount:
      return [{ kind: 'count', text: text || '1' }];
    // Other keys show their value as it is, and a key without a value disappears from the text.
    default:
      return text ? [{ kind: 'plain', text }] : [];
  }
}

const picture = (url: string | null | undefined): BannerPart[] => (url ? [{ kind: 'picture', url }] : []);
