import {
  asTextOrNull,
  coerceToText,
  decodeJsonMap,
  JsonReadError,
  optionalBool,
  optionalInt,
  optionalText,
  readJsonList,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import { currentUserWire as wire } from './wire.ts';

/** A label that people can wear beside their name. */
interface ProfileLabel {
  readonly id: number;
  readonly text: string;
  readonly outlined: boolean | null;
  readonly color: string | null;
}

/** How a decorated name is drawn. */
export interface DecorationStyle {
  readonly id: number;
  readonly colors: readonly string[];
  readonly animated: boolean;
  /** The pictures around the name, from left to right. */
  readonly imageUrls: readonly string[] | null;
  readonly leftInset: number | null;
  readonly rightInset: number | null;
}

export interface GiftCountOption {
  readonly count: number;
  readonly label: string;
}

/** A picture that invites the person to a page when the application opens. */
export interface PopupNotice {
  readonly imageUrl: string;
  readonly linkUrl: string;
  /** The text alternative of the picture. */
  readonly title: string;
}

/** A notice shown before someone calls a host, with a link to more information. */
export interface CallNotice {
  readonly text: string;
  /** May be empty. */
  readonly linkUrl: string;
}

/** The settings that the service has for the signed-in person: pages, offers and choices. */
export interface CurrentUserProfile {
  readonly labels: readonly ProfileLabel[];
  readonly quickPhrases: readonly string[];
  readonly decorations: readonly DecorationStyle[];
  readonly giftCounts: readonly GiftCountOption[];
  /** Live rooms offer the person small games. */
  readonly gamesOffered: boolean;
  /** The feed offers to find someone to call. */
  readonly callsOffered: boolean;
  readonly callNotice: CallNotice | null;
  readonly offeredGiftId: number | null;
  /** Identifies this application to the voice and video engine. */
  readonly callAppId: string | null;
  readonly popupNotice: PopupNotice | null;
  readonly levelUrl: string | null;
  readonly vipUrl: string | null;
  readonly certificationUrl: string | null;
  readonly helpUrl: string | null;
  readonly activityUrl: string | null;
  /** The page of the notice that appears now and then after a visit to a room. */
  readonly noticeUrl: string | null;
  readonly shopUrl: string | null;
  /** The page on which name change cards are available. */
  readonly nameCardUrl: string | null;
  readonly giftGuideUrl: string | null;
  readonly purchaseTermsUrl: string | null;
  readonly accountTermsUrl: string | null;
  readonly paymentUrl: string | null;
  readonly secondPaymentUrl: string | null;
  /** Used when there is no second payment page. */
  readonly fallbackPaymentUrl: string | null;
}

export function readCurrentUserProfile(value: unknown): CurrentUserProfile {
  const map = decodeJsonMap(value);
  return {
    labels: readJsonList(map[wire.labels], readProfileLabel),
    quickPhrases: readJsonList(map[wire.quickPhrases], coerceToText),
    decorations: readJsonList(map[wire.decorations], readDecorationStyle),
    giftCounts: readJsonList(map[wire.giftCounts], readGiftCountOption),
    gamesOffered: decodeJsonMap(map[wire.games])[wire.offered] === true,
    callsOffered: decodeJsonMap(map[wire.calls])[wire.offered] === true,
    callNotice: readCallNotice(map[wire.calls]),
    offeredGiftId: optionalInt(map, wire.offeredGiftId),
    callAppId: optionalText(map, wire.callAppId),
    popupNotice: readPopupNotice(map[wire.popupNotice]),
    levelUrl: optionalText(map, wire.levelUrl),
    vipUrl: optionalText(map, wire.vipUrl),
    certificationUrl: optionalText(map, wire.certificationUrl),
    helpUrl: optionalText(map, wire.helpUrl),
    activityUrl: optionalText(map, wire.activityUrl),
    noticeUrl: optionalText(map, wire.noticeUrl),
    shopUrl: optionalText(map, wire.shopUrl),
    nameCardUrl: optionalText(map, wire.nameCardUrl),
    giftGuideUrl: optionalText(map, wire.giftGuideUrl),
    purchaseTermsUrl: optionalText(map, wire.purchaseTermsUrl),
    accountTermsUrl: optionalText(map, wire.accountTermsUrl),
    paymentUrl: optionalText(map, wire.paymentUrl),
    secondPaymentUrl: optionalText(map, wire.secondPaymentUrl),
    fallbackPaymentUrl: optionalText(map, wire.fallbackPaymentUrl),
  };
}

function readProfileLabel(value: unknown): ProfileLabel {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id),
    text: requiredText(map, wire.text),
    outlined: optionalBool(map, wire.outlined),
    color: optionalText(map, wire.color),
  };
}

function readDecorationStyle(value: unknown): DecorationStyle {
  const map = decodeJsonMap(value);
  const id = map[wire.id];
  if (typeof id !== 'number') throw new JsonReadError(`${wire.id}: expected a number`);
  const images = map[wire.imageUrls];
  return {
    id: Math.trunc(id),
    colors: readJsonList(map[wire.colors], asTextOrNull),
    animated: map[wire.animated] === true,
    imageUrls: Array.isArray(images) ? readJsonList(images, asTextOrNull) : null,
    leftInset: numberOrNull(map[wire.leftInset]),
    rightInset: numberOrNull(map[wire.rightInset]),
  };
}

const numberOrNull = (value: unknown) => (typeof value === 'number' ? value : null);

function readGiftCountOption(value: unknown): GiftCountOption {
  const map = decodeJsonMap(value);
  return { count: requiredInt(map, wire.count), label: requiredText(map, wire.text) };
}

function readCallNotice(value: unknown): CallNotice | null {
  const map = decodeJsonMap(value);
  const text = asTextOrNull(map[wire.text]);
  return text ? { text, linkUrl: asTextOrNull(map[wire.linkUrl]) ?? '' } : null;
}

/** Null without a picture or with a missing member, so that the other settings can still be used. */
function readPopupNotice(value: unknown): PopupNotice | null {
  const map = decodeJsonMap(value);
  const imageUrl = asTextOrNull(map[wire.imageUrl]);
  const linkUrl = asTextOrNull(map[wire.linkUrl]);
  const title = asTextOrNull(map[wire.title]);
  return imageUrl && linkUrl !== null && title !== null ? { imageUrl, linkUrl, title } : null;
}
