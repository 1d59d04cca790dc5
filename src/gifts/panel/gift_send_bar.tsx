/*
 * Shows the control that gives what is selected: nothing without a selection, a single button for
 * an owned item, and a row of counts with a button for a gift. The bar itself keeps only the
 * picked number; selection and options come from the panel, and the giving is left to the two
 * callbacks.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import { CALL_CARD, NAME_CARD, type OwnedItem } from '#data/gifts/owned_item.ts';
import type { GiftCountOption } from '#data/people/current_user_profile.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { scrollBehavior } from '#ui_kit/frame/reduced_motion.ts';
import { useSince } from '#ui_kit/layers/use_since.ts';
import type { GiftPanelController } from './gift_panel_controller.ts';
import './gift_send_bar.css';
import { texts } from '../texts.ts';

interface GiftSendBarProps {
  panel: Pick<GiftPanelController, 'selection' | 'countOptions' | 'givesOwned'>;
  onSendGift: (gift: ContentItem, count: number) => void;
  onSendOwnedItem: (item: OwnedItem, count: number) => void;
}

/**
 * For these kinds the button says that the item is used, not given; the tap calls the same
 * callback.
 */
const usedNotGiven = [NAME_CARD, CALL_CARD];

/** The count of the selected gift, and the button that gives it. */
export function GiftSendBar({ panel, onSendGift, onSendOwnedItem }: GiftSendBarProps) {
  const selection = panel.selection.value;
  const options = panel.countOptions.value;
  const [picked, setPicked] = useState<number>();
  // The options must not be empty. A picked 10 finds the new option for 10 after a reload; if 10
  // is no longer offered, or nothing is picked, the first option counts.
  const option = options.find(({ count }) => count === picked) ?? options[0]!;
  const gift = selection?.kind === 'gift' ? selection.gift : undefined;
  // Follows the price and the gift's id, so that a tap right after a price change is ignored
  // instead of paying a price not yet seen.
  const since = useSince(gift?.price, { of: gift?.id });
  const isGift = gift !== undefined;
  // Depends on whether a gift is selected, not on which, so a reloaded gift object leaves the
  // count alone.
  useEffect(() => {
    if (!isGift) setPicked(undefined);
  }, [isGift]);

  if (!selection) return null;
  if (selection.kind === 'owned') {
    return (
      <Pressable
        class="send-owned"
        commits
        disabled={panel.givesOwned.value}
        onPress={() => onSendOwnedItem(selection.item, 1)}
      >
        {usedNotGiven.includes(selection.item.kind) ? texts.useIt : texts.give}
      </Pressable>
    );
  }
  return (
    <div class="send-gift">
      <CountStrip options={options} chosen={option} onChoose={setPicked} />
      <Pressable class="send" commits since={since} onPress={() => onSendGift(selection.gift, option.count)}>
        {texts.give}
      </Pressable>
    </div>
  );
}

interface CountStripProps {
  options: readonly GiftCountOption[];
  chosen: GiftCountOption;
  onChoose: (count: number) => void;
}

/** The space before the first option. */
const MARGIN = 3;

function CountStrip({ options, chosen, onChoose }: CountStripProps) {
  const strip = useRef<HTMLDivElement>(null);
  // Found by identity, so `chosen` must be one of `options`; with a copy there would be no chip to
  // measure below.
  const at = options.indexOf(chosen);
  // Runs after the label has moved to the chosen chip and before the paint, so the offset belongs
  // to the new layout. A chip at 120 scrolls the strip to 117.
  useLayoutEffect(() => {
    const chip = strip.current?.children[at] as HTMLElement; // the chip including its label
    strip.current?.scrollTo({ left: chip.offsetLeft - MARGIN, behavior: scrollBehavior() });
  }, [at]);
  return (
    <div ref={strip} class="counts" role="radiogroup" aria-label={texts.counts}>
      {options.map((option) => (
        <Pressable
          key={option.count}
          class="count"
          role="radio"
          selected={option === chosen}
          commits // the next tap on 赠送 pays for this count
          label={fillText(texts.countNamed, { count: option.count, label: option.label })}
          onPress={() => onChoose(option.count)}
        >
          <span class="number">{option.count}</span>
          {option === chosen && option.count !== 1 && <span class="label">{option.label}</span>}
        </Pressable>
      ))}
    </div>
  );
}
