/*
 * Draws the cards that stand in a conversation for call requests, room invitations, activities,
 * coins and gifts. The cards get the message's loosely typed content and read it through
 * payloadText and payloadInt, which give null for what is missing, so that a fixed text or number
 * can take its place. Cards that lead somewhere read their target only when pressed and show a
 * toast if it cannot be used. Words and CardImage hold the parts that several cards share.
 */
import type { ComponentChildren } from 'preact';
import type { JsonMap } from '#core/json.ts';
import { contentWire as wire } from '#data/chat/wire.ts';
import { RouteName } from '#data/route_name.ts';
import { useSwitchRoom } from '#live_room/page/use_switch_room.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { CoinArt } from '#ui_kit/pictures/illustration.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { figureFont } from '#ui_kit/text/figures.ts';
import './message_cards.css';
import { payloadInt, payloadText, webAddressOrNull } from './message_content.ts';
import { texts } from './texts.ts';

/**
 * The fields come from a message, so none of them is certain to be there. Read them through the
 * payload functions, not directly.
 */
interface CardProps {
  content: JsonMap;
}

/** A request for a call about one of the receiver's items. */
export function CallCard({ content }: CardProps) {
  const navigation = useNavigation();
  const layers = useLayers();
  const open = () => {
    // A missing id becomes 0, so that one test below covers missing, zero and negative ids alike.
    const itemId = payloadInt(content, wire.itemId) ?? 0;
    if (itemId < 1) layers.toast(texts.unavailable);
    else void navigation.push(RouteName.callRequest, { calleeId: itemId });
  };
  return (
    <Pressable class="message-card call" onPress={open}>
      <div class="title">{payloadText(content, wire.title) ?? texts.callTitle}</div>
      <div class="label">{texts.callLabel}</div>
      <Icon name="forward" size={12} />
    </Pressable>
  );
}

/** An invitation to a live room. */
export function RoomCard({ content }: CardProps) {
  const switchRoom = useSwitchRoom();
  const layers = useLayers();
  const open = () => {
    // The id stays a text. An empty one also arrives here as null, so it ends in the toast and not
    // in a room switch.
    const roomId = payloadText(content, wire.roomId);
    if (roomId === null) layers.toast(texts.unavailable);
    else switchRoom(roomId);
  };
  return (
    <Pressable class="message-card" onPress={open}>
      <div class="about">
        <CardImage content={content} size={60} />
        <Words content={content} title={texts.roomTitle} />
      </div>
      <div class="label foot">
        {texts.roomLabel}
        <Icon name="forward" size={11} />
      </div>
    </Pressable>
  );
}

/** A card about an activity. It has no page to open. */
export function ActivityCard({ content }: CardProps) {
  const layers = useLayers();
  return (
    <Pressable class="message-card" onPress={() => layers.toast(texts.unavailable)}>
      <div class="about">
        <Words content={content} title={texts.activityTitle} />
        <CardImage content={content} size={55} />
      </div>
    </Pressable>
  );
}

/**
 * Whose message it is changes only the line below the amount. The card is a plain element and does
 * not react to a press.
 */
export function CoinsCard({ content, mine }: CardProps & { mine: boolean }) {
  const count = payloadInt(content, wire.count);
  // Only unit 1 adds the word for coins: a count of 5 then reads "5枚". With another unit, or none,
  // the bare "5" is shown. A count of 0 is still a count; only null brings the general title.
  const unit = payloadInt(content, wire.unit) === 1 ? texts.coinsUnit : '';
  return (
    <div class="message-card about">
      <div class="words">
        <div class="title">{count === null ? texts.coinsTitle : `${count}${unit}`}</div>
        <div class="label">{mine ? texts.coinsSent : texts.coinsReceived}</div>
      </div>
      <div class="coins">
        <CoinArt size={22} />
        <CoinArt size={32} />
        <CoinArt size={22} />
      </div>
    </div>
  );
}

/** A gift card. The gift's picture overlaps the edge. */
export function GiftCard({ content, mine }: CardProps & { mine: boolean }) {
  // A gift without a count reads as "×1", but a count of 0 that was sent stays 0, because only
  // null is replaced.
  return (
    <div class={mine ? 'gift-card mine' : 'gift-card'}>
      <div class="words">
        <div class="title">
          {texts.giftName} {payloadText(content, wire.name)}
        </div>
        <div class="count" style={{ fontFamily: figureFont }}>
          {texts.times}
          {payloadInt(content, wire.count) ?? 1}
        </div>
      </div>
      <CardImage
        content={content}
        size={64}
        instead={<Icon name="gift" size={32} color={colors.mutedText} />}
      />
    </div>
  );
}

function Words({ content, title }: CardProps & { title: string }) {
  // An empty subtitle is null as well, so no empty line is drawn for it.
  const subtitle = payloadText(content, wire.subtitle);
  return (
    <div class="words">
      <div class="title">{payloadText(content, wire.title) ?? title}</div>
      {subtitle && <div class="subtitle">{subtitle}</div>}
    </div>
  );
}

function CardImage({ content, size, instead }: CardProps & { size: number; instead?: ComponentChildren }) {
  // Only http and https addresses with a host get through. A data: address, for example, gives
  // null, as a missing picture does, and the caller's replacement is passed along for that case.
  const address = webAddressOrNull(payloadText(content, wire.imageUrl));
  return <RemoteImage src={address} width={size} height={size} radius={8} instead={instead} />;
}
