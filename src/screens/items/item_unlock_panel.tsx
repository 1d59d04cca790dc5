/*
 * Draws the author and caption of a locked item above the ways to pay for it: coins as the main
 * button, and tickets where the offer takes them. Both buttons pass the offer as it is drawn here
 * back to the viewer, which makes the payment against the price that the person has seen. Failures
 * surface through the shared action runner, and the coin payment also gets a chance to offer a
 * top-up.
 */
import { fillText } from '#core/text_table.ts';
import type { LabeledItem, UnlockOffer } from '#data/posts/labeled_item.ts';
import { BalanceLine } from '#shared/coins/balance_line.tsx';
import { useTopUp } from '#shared/coins/top_up.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Column, Spacer } from '#ui_kit/frame/layout.tsx';
import { computeDialogWidth } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useSince } from '#ui_kit/layers/use_since.ts';
import { Text } from '#ui_kit/text/text.tsx';
import './item_unlock_panel.css';
import type { ItemViewer } from './item_viewer.ts';
import { texts } from './texts.ts';

/**
 * The offer is passed apart from the item, because it comes with the opened state and can change
 * while the item's author and caption stay.
 */
interface ItemUnlockPanelProps {
  item: LabeledItem;
  offer: UnlockOffer;
  /**
   * Only the two payments are needed, so anything with these methods can stand in for a whole
   * viewer.
   */
  viewer: Pick<ItemViewer, 'unlock' | 'unlockWithTickets'>;
}

/** The panel over a locked item: its author, and the ways to unlock it. */
export function ItemUnlockPanel({ item, offer, viewer }: ItemUnlockPanelProps) {
  const { author, caption } = item;
  const { price, takesTickets, ticketCost, ownTickets } = offer;
  const run = useRunAction();
  const topUp = useTopUp();
  const openProfile = useOpenProfile();
  // Bound to the price and given to both payment buttons, so the two ways follow the same value.
  const since = useSince(price, { unasked: true });
  // The ticket button needs both a willing offer and a known cost. The line with the person's own
  // tickets checks for null rather than for a falsy value, so a count of 0 is still shown. With
  // takesTickets false, as for an offer of 20 coins only, both disappear and just the coin button
  // and the balance remain.
  return (
    <div class="item-unlock">
      <DecoratedAvatar profile={author} size={80} onPress={() => openProfile(author)} />
      <UserNameLine profile={author} size="title" weight={600} style={{ margin: '10px 0 6px' }} />
      <UserBadgeRow profile={author} style={{ justifyContent: 'center' }} />
      <Spacer />
      <Text
        size="large"
        color={colors.lightText}
        align="center"
        lines={3}
        style={{
          flex: 'none',
          width: computeDialogWidth() * 0.8,
          textWrap: 'balance',
          whiteSpace: 'pre-line',
        }}
      >
        {caption}
      </Text>
      <Spacer grow={2} />
      <div class="ways">
        <span class="price">{fillText(texts.price, { price })}</span>
        {takesTickets && ticketCost !== null && (
          <Pressable
            class="tickets"
            commits
            since={since}
            onPress={() => void run(() => viewer.unlockWithTickets(offer))}
          >
            <Icon name="ticket" size={25} />
            {fillText(texts.unlockWithTickets, { count: ticketCost })}
          </Pressable>
        )}
        <Column align="center">
          {takesTickets && ownTickets !== null && (
            <Text size="compact" color={colors.greyText}>
              {fillText(texts.ownTickets, { count: ownTickets })}
            </Text>
          )}
          <BalanceLine />
        </Column>
        <PrimaryButton
          commits
          since={since}
          label={texts.unlock}
          onPress={() =>
            void run(() => viewer.unlock(offer), undefined, {
              // Gets the error along with the price on display, so that a top-up can be offered if
              // coins are missing. The ticket way has no such step: there the viewer itself words
              // the error for missing tickets.
              failed: (error) => topUp.askIfMissing(error, price),
            })
          }
        />
      </div>
      <Spacer grow={3} />
    </div>
  );
}
