/*
 * Draws one line of a room's chat in the layout that its kind asks for. Taps go out through
 * `RoomLineActions` or, for links and following, through shared hooks. A line carries ids for
 * bubbles and gifts; the pictures are looked up in the material catalogue while rendering and left
 * out when it lacks them. For a masked sender the chat row drops picture, bubble and marks, and
 * takes the name from `nameOf`.
 */
import type { ComponentChildren } from 'preact';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Relations } from '#account/people/relations.ts';
import { fillText } from '#core/text_table.ts';
import type { BubbleEntry } from '#data/config_list_bundle.ts';
import type { UserInfo } from '#data/people/user_info.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { GiftMessagePayload, RoomChatLine } from '#data/rooms/room_messages.ts';
import { LoopingMovie } from '#shared/catalogue/looping_movie.tsx';
import { useOpenLink } from '#shared/links/open_link.ts';
import { CertifiedBadge, FanBadge, GradeBadge, VipBadge } from '#shared/people/badges.tsx';
import { StillFrame } from '#shared/people/decorated_avatar.tsx';
import { labelOf, nameOf } from '#shared/people/name_of.ts';
import { useSetFollowed } from '#shared/people/use_people.ts';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { UserName } from '#shared/people/user_name_line.tsx';
import { texts as sharedTexts } from '#shared/texts.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import './room_line_view.css';
import { earnedTitle, friendBadges } from '../audience/user_badge.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';

/**
 * `RoomChatList` keeps the element it first made for a line, together with this object. Handlers
 * that change over time must therefore be looked up at the tap, as that list does, and not be
 * replaced by passing a new object.
 */
export interface RoomLineActions {
  answer(line: RoomChatLine): void;
  openUser(user: UserProfile): void;
  /** Opens the gift panel with this gift chosen. */
  openGift(giftId: number): void;
}

interface RoomLineViewProps {
  line: RoomChatLine;
  actions: RoomLineActions;
}

/** One line of a room's chat. */
export function RoomLineView({ line, actions }: RoomLineViewProps) {
  const { kind, text, sender, gift, link } = line;
  // Used by arrivals and gifts; chat messages build their own name. The VIP badge stands here for
  // arrivals alone and is withheld from masked guests.
  const name = (
    <button type="button" class="room-line-name" onClick={() => actions.openUser(sender)}>
      {kind === 'arrival' && !sender.masked && sender.vip && <VipBadge level={sender.vipLevel} />}
      {sender.masked ? nameOf(sender) : <UserName profile={sender} />}
    </button>
  );
  switch (kind) {
    case 'chat':
      return <RoomMessageRow line={line} actions={actions} />;
    case 'arrival':
      return (
        <Line look={sender.masked ? 'faint masked' : 'faint'}>
          {name} {text}
        </Line>
      );
    // A line of this kind without a `gift` becomes an empty row.
    case 'gift':
      return (
        <Line look="gold">{gift && <GivenGift {...{ name, text, gift }} onTap={actions.openGift} />}</Line>
      );
    // With a link the whole line can be pressed, otherwise it is plain text.
    case 'official':
      return (
        <Line look="official">{link ? <LineLink line={line} link={link} /> : <Said line={line} />}</Line>
      );
    case 'followPrompt':
      return <FollowPrompt line={line} />;
    case 'notice':
      return <Line look="notice">{text}</Line>;
  }
}

/**
 * `look` may hold several class names: `faint masked` results in `room-line faint masked`.
 */
const Line = ({ look, children }: { look: string; children: ComponentChildren }) => (
  <div class={`room-line ${look}`}>{children}</div>
);

/**
 * Kept outside the component so that each row passes the same array.
 */
const catalogueBadge = ['badge'] as const;

/**
 * A chat message. A tap on the name opens the person's card, a tap on the text replies. Busy rooms add dozens
 * of these a second, so each has few elements.
 */
function RoomMessageRow({ line, actions }: RoomLineViewProps) {
  const { text, sender, target } = line;
  const masked = sender.masked === true;
  // Goes into the style as `--face`. `JSON.stringify` puts the address in quotes, so a bracket or
  // space in it does not end the `url()`. Without an address the property is not set at all.
  const face = masked ? null : sender.avatarUrl;
  // Compared with `null` further down, not tested for truth, so an id of 0 would still count as a
  // bubble.
  const bubbleId = masked ? null : sender.equipped.bubbleId;
  // A single button serves both actions. The search goes upwards from the tapped element: inside
  // the name (`b`), a mark (`em`) or the badge row it opens the card, anywhere else, including the
  // `@` recipient, it replies. Anything new inside the button replies too, unless it sits in one
  // of these elements.
  const tap = ({ target: tapped }: Event) => {
    if (tapped instanceof Element && tapped.closest('b, em, .user-badges')) actions.openUser(sender);
    else actions.answer(line);
  };
  return (
    <div class="room-message">
      <button
        type="button"
        class="room-message-avatar"
        aria-label={labelOf(sender)}
        style={face ? { '--face': `url(${JSON.stringify(face)})` } : undefined}
        onClick={() => actions.openUser(sender)}
      >
        <StillFrame profile={sender} size={28} masked={masked} inRoom={sender} />
      </button>
      <button type="button" class={bubbleId === null ? 'room-line' : 'room-line dressed'} onClick={tap}>
        {bubbleId !== null && <Bubble id={bubbleId} />}
        {sender.equipped.badgeId !== null && (
          <UserBadgeRow profile={sender} kinds={catalogueBadge} masked={masked} />
        )}
        {!masked && <Marks of={sender} />}
        <b>{masked ? nameOf(sender) : <UserName profile={sender} />}</b> {target && <i>@{nameOf(target)}</i>}{' '}
        {text}
      </button>
    </div>
  );
}

/** A person's badges, each as one word or number. */
function Marks({ of: { vip, vipLevel, grade, level, certified, ...person } }: { of: UserInfo }) {
  // Until the room's detail is loaded there is no list of fans, and the badge is simply missing.
  const fan = useHolder(RoomStateHolder).detail.value?.fans.get(person.id);
  // `person` is what remains after the fields named in the parameter were taken out, so
  // `earnedTitle` receives no `vip`, `grade` or `level`. The limits below differ: a grade of 0
  // gets a badge, a level of 0 does not, and `null` hides either.
  const title = earnedTitle(person);
  return (
    <>
      {vip && <VipBadge level={vipLevel} />}
      {title && <em class="title">{title}</em>}
      {friendBadges(person.rank).map((sign) => (
        <em key={sign} class="friend">
          {sign}
        </em>
      ))}
      {grade !== null && grade >= 0 && <GradeBadge grade={grade} />}
      {level !== null && level >= 1 && <em class="level">{fillText(sharedTexts.level, { level })}</em>}
      {certified && <CertifiedBadge />}
      {fan && <FanBadge badge={fan} />}
    </>
  );
}

/** The ornaments around a person's message. */
function Bubble({ id }: { id: number }) {
  const { catalogue } = useHolder(MaterialCatalogStore);
  const bubble = catalogue.value?.bubbles.find((one) => one.id === id);
  // Covers both a catalogue that has not arrived and an id it does not contain. The message stays
  // readable, just without ornaments.
  if (!bubble) return null;
  // Hidden from screen readers, so the ornaments add nothing to the name of the button around
  // them.
  return (
    <span class="room-bubble" aria-hidden="true">
      {bubble.imageUrl && (
        <RemoteImage src={bubble.imageUrl} height="100%" fit="fill" radius={14} instead="" />
      )}
      <Ornament place="top" {...bubble.top} />
      <Ornament place="bottom" {...bubble.bottom} />
    </span>
  );
}

function Ornament({ place, imageUrl, movie }: BubbleEntry['top'] & { place: string }) {
  // Made before the choice below because it serves twice: alone when there is no movie, and as the
  // movie's `instead`.
  const still = imageUrl && <RemoteImage src={imageUrl} width="auto" height={18} instead="" />;
  // Without either, no empty `span` is left in the bubble.
  if (!movie && !still) return null;
  return (
    <span class={place}>
      {movie ? <LoopingMovie material={movie} height={18} width="auto" instead={still} /> : still}
    </span>
  );
}

interface GivenGiftProps {
  name: ComponentChildren;
  /** Replaces the usual words of a gift line, unless empty. */
  text: string;
  gift: GiftMessagePayload;
  onTap: RoomLineActions['openGift'];
}

/**
 * A text of its own also removes the giver's name, so the line consists of that text alone. The
 * button opens the same gift in both cases.
 */
function GivenGift({ name, text, gift, onTap }: GivenGiftProps) {
  const { catalogue } = useHolder(MaterialCatalogStore);
  // Supplies only the picture. Name and count come with the message, so a gift unknown to the
  // catalogue still reads in full, for example 廊灯 ×1.
  const item = catalogue.value?.gifts.find(({ id }) => id === gift.giftId);
  return (
    <>
      {!text && name}{' '}
      <button type="button" class="room-line-name" onClick={() => onTap(gift.giftId)}>
        {text || (
          <>
            {texts.gave} <i>{gift.giftName}</i>
            {item && <RemoteImage src={item.pictureUrl} width={24} height={24} fit="contain" />} ×
            {gift.giftCount}
          </>
        )}
      </button>
    </>
  );
}

/**
 * Shared by official lines with and without a link, so that both look the same inside.
 */
const Said = ({ line: { sender, text } }: { line: RoomChatLine }) => (
  <>
    <b>{nameOf(sender)}</b> <span>{text}</span>
  </>
);

/** The whole line is the button: a button inside the text would not wrap with it. */
function LineLink({ line, link }: { line: RoomChatLine; link: string }) {
  // The option applies to each link opened by the returned function and reaches the opener as its
  // second argument.
  const openLink = useOpenLink({ asPage: true });
  return (
    <Pressable class="room-line-link" onPress={() => openLink(link)}>
      <Said line={line} />
    </Pressable>
  );
}

function FollowPrompt({ line: { text, sender } }: { line: RoomChatLine }) {
  // Handed to `setFollowed` with the sender's id, so the request tells in which room the person
  // chose to follow.
  const { roomId } = useHolder(RoomStateHolder);
  const relations = useHolder(Relations);
  const setFollowed = useSetFollowed();
  // Asks `Relations` instead of trusting the line, whose sender was fixed when it was made. A
  // missing `followed` counts as not followed; once it is true the button is disabled and changes
  // its label.
  const followed = relations.current(sender).followed === true;
  return (
    <Line look="prompt">
      {text}
      <Pressable
        class="room-line-follow"
        disabled={followed}
        onPress={() => setFollowed(sender.id, true, roomId)}
      >
        {followed ? texts.followed : texts.follow}
      </Pressable>
    </Line>
  );
}
