/*
 * Opens a sheet in which the person picks one of a few gifts and gives it, and turns the outcome
 * into a boolean. QuickGiftSheet holds the QuickGift controller and the button, while Offer draws
 * the list and writes the picked index into the controller, from which the next render takes the
 * selected gift. Success closes the sheet with true; the failure handler leaves it open, so the
 * person can try again.
 */
import { isTooFewCoins } from '#account/too_few_coins.ts';
import { WalletStore } from '#account/wallet_store.ts';
import { fillText } from '#core/text_table.ts';
import { RouteName, topUpCoinsKey } from '#data/route_name.ts';
import { Gateway } from '#net/gateway.ts';
import { BalanceAmountView } from '#ui_kit/balance_amount_view.tsx';
import { PrimaryButton } from '#ui_kit/buttons.tsx';
import { EmptyStateView } from '#ui_kit/empty_state_view.tsx';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useNavigation } from '#ui_kit/layers/navigation.ts';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { Center } from '#ui_kit/layout.tsx';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { failureText, useRunAction } from '#ui_kit/run_action.ts';
import { Spinner } from '#ui_kit/spinner.tsx';
import { useBusy } from '#ui_kit/use_busy.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { QuickGift } from './quick_gift.ts';
import './quick_gift_sheet.css';
import { texts } from './texts.ts';

export interface QuickGiftSheetProps {
  receiverId: string;
  /** What the gift is good for, in the service's words. */
  reason: string;
  /** What it has to be worth for that; null when anything will do. */
  leastCoins: number | null;
}

/** Lets the person give somebody one of a few gifts; true when they have. */
export async function openQuickGiftSheet(layers: LayerStack, props: QuickGiftSheetProps): Promise<boolean> {
  const given = await layers.sheet<boolean>(() => <QuickGiftSheet {...props} />, { label: texts.quickGift });
  // Whatever else the sheet is closed with, such as nothing when the person dismisses it, becomes
  // false.
  return given === true;
}

function QuickGiftSheet({ receiverId, reason, leastCoins }: QuickGiftSheetProps) {
  const gateway = useHolder(Gateway);
  const wallet = useHolder(WalletStore);
  // The sheet and Offer have to share this one controller, as the choice made in one is sent by
  // the other.
  const quick = useController(() => new QuickGift(receiverId, gateway, wallet));
  const navigation = useNavigation();
  const layer = useLayer();
  const run = useRunAction();
  const [busy, wait] = useBusy();
  // Taken once per render. The send function below keeps this gift, so the gift that is sent and
  // the price given to the top-up page belong together even if the choice changes meanwhile.
  const { selected } = quick;

  const send = () => {
    // Does nothing while there is no gift to send, and lets the closures below rely on one.
    if (!selected) return;
    // Too few coins also lead to the top-up page, with the price of the gift as the amount. For a
    // gift of 52, that page gets 52, the whole price and not the difference to the balance. The
    // result is false for this error as for others.
    const failed = (error: unknown) => {
      if (isTooFewCoins(error)) void navigation.push(RouteName.topUp, { [topUpCoinsKey]: selected.price });
      return false;
    };
    // Passed to run as the step after a successful gift, and the only place here that closes the
    // sheet with true.
    const given = () => layer.close(true);
    // The wait covers the whole run, so busy lasts from the press until the gift has succeeded or
    // its failure has been handled.
    void wait(() => run(() => quick.sendSelected(selected), given, { overlay: false, failed }));
  };
  return (
    <div class="quick-gift">
      <h2>{texts.quickGift}</h2>
      {reason && <p>{reason}</p>}
      <Offer quick={quick} />
      {leastCoins !== null && (
        <p class="least">
          <b>{fillText(texts.leastWorth, { count: leastCoins })}</b> {texts.orMore}
        </p>
      )}
      <PrimaryButton label={texts.giveIt} enabled={selected !== null} busy={busy} onPress={send} />
    </div>
  );
}

/**
 * Reads items and loadError from the controller on each render, so the same component serves for
 * loading, failure, an empty list and the choice itself.
 */
function Offer({ quick }: { quick: QuickGift }) {
  const items = quick.items.value;
  const error = quick.loadError.value;
  // Without a list, an error offers another load and its absence means that loading goes on. Once
  // there is a list, loadError isn't shown here.
  if (!items) {
    return (
      <Center height={130}>
        {error ? <EmptyStateView message={failureText(error)} action={() => quick.load()} /> : <Spinner />}
      </Center>
    );
  }
  // An empty list differs from null: loading is over, so a spinner would wait for nothing.
  if (items.length === 0) return <p>{texts.noGifts}</p>;
  // The tiles act as one group of radio buttons: the comparison with a single index lets at most
  // one be selected.
  return (
    <div class="offer" role="radiogroup" aria-label={texts.quickGift}>
      {items.map((item, index) => (
        <Pressable
          key={item.id}
          role="radio"
          selected={index === quick.selectedIndex.value}
          class="gift"
          onPress={() => {
            // The index refers to the list as drawn here, and selected picks the gift to send by
            // it.
            quick.selectedIndex.value = index;
          }}
        >
          <RemoteImage src={item.pictureUrl} width={52} height={52} fit="contain" />
          <span>{item.name}</span>
          <BalanceAmountView
            kind={item.priceKind}
            amount={item.price}
            iconSize={11}
            textStyle={{ size: 12 }}
          />
        </Pressable>
      ))}
    </div>
  );
}
