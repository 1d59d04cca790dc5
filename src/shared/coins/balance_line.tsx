/*
 * Makes the whole balance line one button that opens the purchase through `useTopUp`, with no
 * required amount because no particular price is at stake.
 */
import { fillText } from '#core/text_table.ts';
import './balance_line.css';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { texts } from '../texts.ts';
import { useTopUp } from './top_up.ts';
import { useBalance } from './use_balance.ts';

/** The person's coins, with a button to buy more. */
export function BalanceLine() {
  // While this is null, the line shows just the top-up label and stays pressable.
  const balance = useBalance();
  const topUp = useTopUp();
  return (
    <Pressable class="balance-line" onPress={() => topUp.open()}>
      {balance && fillText(texts.balance, { coins: balance.coins })}
      <em>{texts.topUp}</em>
      <Icon name="forward" size={10} color={colors.accent} />
    </Pressable>
  );
}
