/*
 * Draws one line of a room's feed, in the form that its kind asks for. RoomLineView picks the form
 * and passes parts that need holders or actions to small components. These call their own hooks,
 * which could not stand inside the branches of the switch, where their order would depend on the
 * kind.
 */
import type { ComponentChildren } from 'preact';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Relations } from '#account/relations.ts';
import type { GiftMessagePayload, RoomChatLine } from '#data/room_messages.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { useOpenLink } from '#ui_kit/open_link.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { useRunAction } from '#ui_kit/run_action.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import './room_line_view.css';
import { texts } from './texts.ts';

/**
 * The mask wins over a name that is present, and a missing name becomes empty text. The call strip
 * and the input bar use this too, so a masked person is named alike there.
 */
export const nameOf = ({ displayName, masked }: Pick<UserProfile, 'displayName' | 'masked'>) =>
  masked ? texts.maskedName : (displayName ?? '');

export interface RoomLineViewProps {
  line: RoomChatLine;
  onAnswer: (line: RoomChatLine) => void;
}

/** One line of what happens in a room. */
export function RoomLineView({ line, onAnswer }: RoomLineViewProps) {
  const { kind, text, sender, target, gift, link } = line;
  const name = <b>{nameOf(sender)}</b>;
  switch (kind) {
    // The only kind that can be answered: the whole line is a button and passes itself to
    // onAnswer.
    case 'chat':
      return (
        <button type="button" class="room-line" onClick={() => onAnswer(line)}>
          {name} {target && <i>@{nameOf(target)}</i>} {text}
        </button>
      );
    case 'arrival':
      return (
        <Line look="faint">
          {name} {text}
        </Line>
      );
    case 'gift':
      // The line's own text comes first. Only without it is the sentence put together from the
      // gift, and with neither the line stays empty.
      return <Line look="gold">{text || (gift && <GivenGift name={name} gift={gift} />)}</Line>;
    case 'official':
      return (
        <Line look="official">
          {name} {link ? <LineLink text={text} link={link} /> : text}
        </Line>
      );
    case 'followPrompt':
      return <FollowPrompt line={line} />;
    case 'notice':
      return <Line look="gold">{text}</Line>;
  }
}

const Line = ({ look, children }: { look: string; children: ComponentChildren }) => (
  <div class={`room-line ${look}`}>{children}</div>
);

function GivenGift({ name, gift }: { name: ComponentChildren; gift: GiftMessagePayload }) {
  const { catalogue } = useHolder(MaterialCatalogStore);
  // The catalogue adds only the picture. Name and count come with the message, so the line can be
  // read before the catalogue is loaded or when the gift is not in it.
  const item = catalogue.value?.gifts.find(({ id }) => id === gift.giftId);
  return (
    <>
      {name} {texts.gave} <i>{gift.giftName}</i>
      {item && <RemoteImage src={item.pictureUrl} width={24} height={24} fit="contain" />} ×{gift.giftCount}
    </>
  );
}

function LineLink({ text, link }: { text: string; link: string }) {
  const openLink = useOpenLink();
  return (
    <Pressable class="room-line-link" onPress={() => openLink(link)}>
      {text}
    </Pressable>
  );
}

function FollowPrompt({ line: { text, sender } }: { line: RoomChatLine }) {
  const relations = useHolder(Relations);
  const run = useRunAction();
  // Asked of Relations rather than read from the line's sender. Anything but true leaves the
  // button usable, so an unknown state still lets the person follow.
  const followed = relations.current(sender).followed === true;
  return (
    <Line look="prompt">
      {text}
      <Pressable
        class="room-line-follow"
        disabled={followed}
        onPress={() => run(() => relations.followUser(sender.id), undefined, { overlay: false })}
      >
        {followed ? texts.followed : texts.follow}
      </Pressable>
    </Line>
  );
}
