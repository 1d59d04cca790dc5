/*
 * Answers the sandbox's account requests: profile, worn items, membership, settings, menu, banners
 * and catalogue. The handlers build their answers when asked, from the world and the person who
 * asks, so a change in either shows up in the next answer. Field names come from the wire tables.
 * The menu, the phrases and the gift tabs are constants, while giftJson and decorationsJson shape
 * two parts of the catalogue.
 */
import { accountRequests as wire } from '#account/wire.ts';
import { BannerPlace } from '#data/banner_entry.ts';
import { DecorationPlace, DecorationReason } from '#data/config_list_bundle.ts';
import { PriceKind, TASK_GIFT } from '#data/gifts/content_item.ts';
import { giftWire } from '#data/gifts/wire.ts';
import { EffectKind } from '#data/media_ref.ts';
import { accountWire, currentUserWire, profileMenuWire, profileWire } from '#data/people/wire.ts';
import { roomChallengeWire } from '#data/rooms/wire.ts';
import { bannerWire, catalogueWire } from '#data/wire.ts';
import { CONTEST_TAB, OWNED_TAB } from '#gifts/panel/gift_rules.ts';
import type { AnswersOf } from '../gateway/answers.ts';
import type { Switches } from '../switches.ts';
import { webPageUrl, webPageUrls } from '../web_pages/addresses.ts';
import type { MediaLibrary } from '../world/media_library.ts';
import type { Person } from '../world/people.ts';
import type { Gift } from '../world/rooms.ts';
import type { World } from '../world/world.ts';
import { isMember, profilePageJson, wornJson } from './profile_json.ts';

/** The realtime channel for a person's own messages. */
export const personalChannel = (person: Person) => `$user:${person.id}`;

/** The tabs of the gift panel: popular gifts, expensive gifts, and gifts that the person owns. */
const giftTabs = { 1: '热门', 2: '奢华', [OWNED_TAB]: '背包' };
/**
 * The lowest price that puts a gift on tab 2.
 */
const LUXURY_PRICE = 500;
/** Gifts of this tab do not appear in the panel. */
const HIDDEN_TAB = 0;

/**
 * The first decoration has only colours; the second also has picture frames and insets. This is a
 * function of the world because the frame addresses come from its media library.
 */
const nameDecorations = ({ media }: World) => [
  {
    [currentUserWire.id]: 1,
    [currentUserWire.colors]: ['#FFC24F', '#FF7A45'],
    [currentUserWire.animated]: true,
  },
  {
    [currentUserWire.id]: 2,
    [currentUserWire.colors]: ['#FFF3D0', '#FFC24F'],
    [currentUserWire.imageUrls]: media.frameUrls('lantern'),
    [currentUserWire.leftInset]: 46,
    [currentUserWire.rightInset]: 22,
  },
];

/** The profile menu: each entry's label, picture and page. */
const menu = {
  services: [
    ['会员', 'star', 'vip'],
    ['装扮', 'umbrella', 'shop'],
    ['等级', 'firework', 'level'],
    ['认证', 'pagoda', 'certification'],
  ],
  more: [
    ['活动', 'lantern', 'activity'],
    ['礼物', 'rose', 'gift_guide'],
    ['帮助', 'crane', 'help'],
  ],
} satisfies Record<string, [label: string, picture: string, page: string][]>;

/**
 * Sent to members only, each count with its phrase.
 */
const memberGiftCounts = [
  [1, '一心一意'],
  [6, '顺顺利利'],
  [66, '一切顺利'],
  [365, '天天想你'],
] as const;

/**
 * The same for everyone, unlike the gift counts.
 */
const quickPhrases = ['晚上好', '唱得真好', '第一次来，请多关照', '哈哈哈', '先走啦，下次见'];

export const accountAnswers: AnswersOf = ({ deployment, switches, world }) => ({
  // The person is passed twice because people ask here about themselves. The field promptsOff
  // becomes true at level 31; level 30 still gets false.
  [wire.accountPath]: ({ person }) => ({
    ...profilePageJson(world, person, person),
    [accountWire.realtime]: { [accountWire.channel]: personalChannel(person) },
    [accountWire.underReview]: false,
    [accountWire.promptsOff]: person.level > 30,
  }),

  // The label is added to the fields of wornJson; without a worn label its id is undefined.
  [wire.equippedPath]: ({ person }) => ({
    ...wornJson(person),
    [profileWire.labelId]: world.labels.wornBy(person)?.id,
  }),

  // A fixed number, so membership does not run down from one request to the next.
  [wire.membershipPath]: ({ person }) => ({ [wire.daysLeft]: isMember(person) ? 30 : 0 }),

  // Later fields win over equal names from webPageUrls. The offered gift is the first with price
  // 0, a price for which giftJson uses the hidden tab unless the gift is for contests. Without an
  // invitation both notice fields stay empty, because the && passes on the missing invitation
  // instead of building an address.
  [wire.settingsPath]: ({ person }) => ({
    ...webPageUrls(deployment),
    [currentUserWire.labels]: world.labels.all.map(({ id, text, color, outlined }) => ({
      [currentUserWire.id]: id,
      [currentUserWire.text]: text,
      [currentUserWire.color]: color,
      [currentUserWire.outlined]: outlined,
    })),
    // Only members get their own. For others the application has defaults.
    [currentUserWire.giftCounts]: isMember(person)
      ? memberGiftCounts.map(([count, text]) => ({
          [currentUserWire.count]: count,
          [currentUserWire.text]: text,
        }))
      : undefined,
    [currentUserWire.quickPhrases]: quickPhrases,
    [currentUserWire.decorations]: nameDecorations(world),
    [currentUserWire.games]: { [currentUserWire.offered]: true },
    [currentUserWire.calls]: {
      [currentUserWire.offered]: true,
      [currentUserWire.text]: '通话前先看看',
      [currentUserWire.linkUrl]: webPageUrl(deployment, 'call_guide'),
    },
    [currentUserWire.callAppId]: 'porchlight-sandbox',
    [currentUserWire.offeredGiftId]: world.rooms.gifts.find(({ price }) => price === 0)?.id,
    [currentUserWire.noticeUrl]: world.invitation && webPageUrl(deployment, 'vip'),
    [currentUserWire.popupNotice]: world.invitation && {
      [currentUserWire.imageUrl]: world.invitation.pictureUrl,
      [currentUserWire.linkUrl]: webPageUrl(deployment, world.invitation.page),
      [currentUserWire.title]: world.invitation.title,
    },
  }),

  // Rebuilt for each request from the constant menu: a picture name becomes the address of a gift
  // picture, and a page name that of a web page.
  [wire.menuPath]: () => {
    const entriesJson = (entries: typeof menu.services) =>
      entries.map(([label, icon, page]) => ({
        [profileMenuWire.label]: label,
        [profileMenuWire.iconUrl]: world.media.giftUrl(icon),
        [profileMenuWire.linkUrl]: webPageUrl(deployment, page),
      }));
    return {
      [profileMenuWire.services]: entriesJson(menu.services),
      [profileMenuWire.more]: entriesJson(menu.more),
    };
  },

  [wire.bannersPath]() {
    // The page is optional: the gift panel's banner names none and gets activity below. A feed
    // banner's name serves as its page.
    const placed: [place: number, url: string, page?: string][] = [
      ...world.media.banners.map(({ name, url }): [number, string, string] => [BannerPlace.feed, url, name]),
      [BannerPlace.coins, world.media.coinBannerUrl, 'coins'],
      [BannerPlace.giftPanel, world.media.giftUrl('mooncake')],
    ];
    // The page name doubles as the banner's id.
    return placed.map(([place, url, page = 'activity']) => ({
      [bannerWire.id]: page,
      [bannerWire.imageUrl]: url,
      [bannerWire.linkUrl]: webPageUrl(deployment, page),
      [bannerWire.kind]: place,
    }));
  },

  [wire.cataloguePath]({ params }) {
    // All lists are built first and picked from afterwards, keyed by the names that a request uses
    // to ask for them. The entrance effects hold one entry at most, taken from the first gift
    // whose effect is a movie, and are empty without such a gift.
    const lists: Record<string, unknown> = {
      [catalogueWire.gifts]: world.rooms.gifts.map((gift) => giftJson(gift, switches)),
      [catalogueWire.giftTabs]: giftTabs,
      [catalogueWire.bubbles]: [
        { [catalogueWire.id]: 1, [catalogueWire.topImageUrl]: world.media.giftUrl('lantern') },
        {
          [catalogueWire.id]: 2,
          [catalogueWire.imageUrl]: world.media.wornUrl('night_sky'),
          [catalogueWire.topMovieUrl]: `${world.media.assetsUrl}badge_lantern.svga`,
          [catalogueWire.bottomImageUrl]: world.media.giftUrl('star'),
        },
      ],
      [catalogueWire.badges]: [
        { [catalogueWire.id]: 1, [catalogueWire.imageUrl]: world.media.wornUrl('owl') },
        { [catalogueWire.id]: 2, [catalogueWire.imageUrl]: world.media.wornUrl('ferry') },
        {
          [catalogueWire.id]: 3,
          [catalogueWire.imageUrl]: world.media.giftUrl('lantern'),
          [catalogueWire.movieUrl]: `${world.media.assetsUrl}badge_lantern.svga`,
        },
      ],
      [catalogueWire.entranceBanners]: [
        { [catalogueWire.id]: 1, [catalogueWire.imageUrl]: world.media.wornUrl('night_sky') },
      ],
      [catalogueWire.cardSkins]: [
        { [catalogueWire.id]: 1, [catalogueWire.imageUrl]: world.media.wornUrl('eaves') },
        { [catalogueWire.id]: 2, [catalogueWire.movieUrl]: `${world.media.assetsUrl}card_lights.svga` },
      ],
      [catalogueWire.eventKinds]: [
        {
          [roomChallengeWire.id]: 1,
          [roomChallengeWire.avatarUrl]: `${world.media.assetsUrl}fog_face.webp`,
          [roomChallengeWire.pictureUrl]: `${world.media.assetsUrl}fog_spirit.webp`,
          [roomChallengeWire.movieUrl]: `${world.media.assetsUrl}fog_spirit.svga`,
        },
      ],
      [catalogueWire.namedPictures]: [
        { [catalogueWire.name]: 'host_menu', [catalogueWire.url]: world.media.giftUrl('star') },
      ],
      [catalogueWire.materials]: [
        {
          [catalogueWire.id]: 2,
          [catalogueWire.url]: `${world.media.assetsUrl}news_lights.svga`,
          [catalogueWire.kind]: 2,
        },
      ],
      [catalogueWire.levelBorders]: [
        { [catalogueWire.level]: 1, [catalogueWire.url]: `${world.media.assetsUrl}news_border.webp` },
      ],
      [catalogueWire.entranceEffects]: world.rooms.gifts
        .filter(({ effect }) => effect?.kind === EffectKind.movie)
        .slice(0, 1)
        .map(({ effect }) => ({
          [catalogueWire.id]: 1,
          [catalogueWire.movieUrl]: effect?.url,
          [catalogueWire.kind]: effect?.kind.code,
        })),
    };
    // Names that match no list are ignored, and an empty list of names leaves the decorations
    // alone.
    const asked = params.texts(wire.catalogueKinds);
    // Decorations are added after the filter, so they are sent even when not asked for.
    return {
      ...Object.fromEntries(Object.entries(lists).filter(([name]) => asked.includes(name))),
      [catalogueWire.decorations]: decorationsJson(world.media),
    };
  },
});

/**
 * Turns a gift of the world into its catalogue entry. Only presentPrice is needed from the
 * switches, so a caller can pass an object with just that. Effect and details may be missing;
 * their fields are then undefined.
 */
export function giftJson(
  { id, name, iconUrl, price, forContests, isTask, effect, details }: Gift,
  switches: Pick<Switches, 'presentPrice'>,
) {
  // Price 0 gives tab 0, 499 gives tab 1 and 500 gives tab 2. The gift's own price counts here,
  // not the one that presentPrice returns.
  const panelTab = price === 0 ? HIDDEN_TAB : price < LUXURY_PRICE ? 1 : 2;
  // A contest gift goes to CONTEST_TAB whatever it costs, even when it is free. OWNED_TAB is not
  // assigned here.
  return {
    [giftWire.id]: id,
    [giftWire.name]: name,
    [giftWire.pictureUrl]: iconUrl,
    [giftWire.kind]: isTask ? TASK_GIFT : 0,
    [giftWire.tab]: forContests ? CONTEST_TAB : panelTab,
    [giftWire.price]: switches.presentPrice(price),
    [giftWire.priceKind]: PriceKind.coins.code,
    [giftWire.description]: details?.description,
    [giftWire.tagText]: details?.tag,
    [giftWire.tagLevel]: details?.rank,
    [giftWire.marked]: details?.isNew,
    [giftWire.effectUrl]: effect?.url,
    [giftWire.effectKind]: effect?.kind.code,
  };
}

/**
 * The grades 60 to 200, both included: the last index is 140.
 */
const highGrades = Array.from({ length: 141 }, (_, at) => 60 + at);

/** The frames of pictures, and the decorations that ranks and grades add to cards and entrance banners. */
function decorationsJson(media: MediaLibrary) {
  // Fills in what the entries share: a size of 300 by 300, and false for forMasked unless the
  // caller passes true.
  const entry = (
    place: DecorationPlace,
    reason: DecorationReason,
    ids: readonly number[],
    picture: string,
    forMasked = false,
  ) => ({
    [catalogueWire.place]: place.code,
    [catalogueWire.reason]: reason.code,
    [catalogueWire.ids]: ids,
    [catalogueWire.imageUrl]: media.wornUrl(picture),
    [catalogueWire.width]: 300,
    [catalogueWire.height]: 300,
    [catalogueWire.forMasked]: forMasked,
  });
  // What the ids count depends on the reason: 1 and 2 for equipped, 1 to 7 for noble, 60 to 200
  // for grade. One entry can thus cover a whole range with a single picture.
  return [
    entry(DecorationPlace.avatar, DecorationReason.equipped, [1], 'garland', true),
    entry(DecorationPlace.avatar, DecorationReason.equipped, [2], 'moonlight'),
    entry(DecorationPlace.profileCard, DecorationReason.noble, [1, 2, 3, 4, 5, 6, 7], 'dusk'),
    entry(DecorationPlace.entranceGround, DecorationReason.grade, highGrades, 'lights'),
  ];
}
