/*
 * Offers a few gifts in a sheet, sends the chosen one and reports the outcome to whoever opened
 * it. QuickGiftSheet creates the QuickGift controller, Offer draws its list and writes the chosen
 * index into it, and the button sends what is then selected. Each attempt is also handed up
 * through onGive, so that openQuickGiftSheet can wait for a gift that outlives its sheet. An error
 * either stays in the sheet, becomes a toast, or closes the sheet when the outcome is unknown.
 */
import { WalletStore } from '#account/coins/wallet_store.ts';
import { fillText } from '#core/text_table.ts';
import { PriceKind } from '#data/gifts/content_item.ts';
import type { UserId } from '#data/ids.ts';
import { Gateway, isUndone } from '#net/gateway.ts';
import { useTopUp } from '#shared/coins/top_up.ts';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { failureText, useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { useBusy } from '#ui_kit/feedback/use_busy.ts';
import { Center } from '#ui_kit/frame/layout.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { useSince } from '#ui_kit/layers/use_since.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { QuickGift } from './quick_gift.ts';
import './quick_gift_sheet.css';
import { texts } from '../texts.ts';

interface QuickGiftOffer {
  receiverId: UserId;
  /** The service's text about what the gift achieves. */
  reason: string;
  /** The minimum value for that; null for any gift. */
  leastCoins: number | null;
}

/**
 * Opens a sheet with a few gifts for somebody. Resolves when it is closed and no gift is on its way any more, to whether
 * the sheet has shown that one was given; undefined when the person gave none.
 */
export async function openQuickGiftSheet(
  layers: LayerStack,
  offer: QuickGiftOffer,
): Promise<boolean | undefined> {
  // Holds the latest attempt. One is enough, because the sheet is busy while an attempt runs.
  let giving: Promise<unknown> | undefined;
  const onGive = (next: Promise<unknown>) => {
    giving = next;
  };
  const sheet = () => <QuickGiftSheet {...offer} onGive={onGive} />;
  const given = await layers.sheet<boolean>(sheet, { label: texts.quickGift });
  // No attempt was made, which callers can tell from the false of a failed or unseen one.
  if (!giving) return undefined;
  // The sheet may be closed while the gift is still on its way. The rejection is swallowed here,
  // as it would otherwise make this function fail.
  await giving.catch(() => {}); // the sheet has told why
  // Rests on what the sheet was closed with, not on the attempt: a gift that arrives after the
  // person has closed the sheet gives false.
  return given === true;
}

interface QuickGiftSheetProps extends QuickGiftOffer {
  onGive: (giving: Promise<unknown>) => void;
}

function QuickGiftSheet({ receiverId, reason, leastCoins, onGive }: QuickGiftSheetProps) {
  const gateway = useHolder(Gateway);
  const wallet = useHolder(WalletStore);
  const quick = useController(() => new QuickGift(receiverId, gateway, wallet));
  const topUp = useTopUp();
  const layer = useLayer();
  const run = useRunAction();
  const [busy, wait] = useBusy();
  const { selected } = quick;
  const error = quick.loadError.value;
  // Tied to the list, so that a press in the moment in which gifts appear, meant for what was
  // there before, gives none.
  const since = useSince(quick.items.value);

  const send = () => {
    if (!selected) return;
    // The order matters. Missing coins open the top-up first; an error kept in loadError is then
    // already visible in the alert, and true spares the person a toast. What remains is reported
    // as a toast, after closing the sheet if the gift may have arrived.
    const failed = (error: unknown) => {
      topUp.openIfMissing(error, selected.price);
      // Read now, because the error constant above dates from the render in which the button was
      // pressed.
      if (quick.loadError.peek() !== null) return true;
      if (!isUndone(error)) layer.close(false); // the gift may have arrived: a second tap would give another
      return false;
    };
    const given = () => layer.close(true);
    const give = () => {
      const giving = quick.sendSelected(selected);
      // Passed on before anything is awaited, so that closing the sheet right after the press
      // still finds the attempt.
      onGive(giving);
      return giving;
    };
    // The button is busy until run has ended, which includes the reload after a changed price.
    void wait(() => run(give, given, { overlay: false, failed }));
  };
  // An error is shown in one place: in the alert if there is a list, otherwise in Offer next to
  // the reload button.
  return (
    <div class="quick-gift">
      <h2>{texts.quickGift}</h2>
      <div class="offer">
        <Offer quick={quick} reason={reason} leastCoins={leastCoins} />
      </div>
      <div class="failure" role="alert">
        {error !== null && quick.items.value && failureText(error)}
      </div>
      <PrimaryButton
        label={texts.giveIt}
        commits
        since={since}
        height={44}
        radius={22}
        enabled={selected !== null}
        busy={busy}
        onPress={send}
      />
    </div>
  );
}

interface OfferProps extends Pick<QuickGiftOffer, 'reason' | 'leastCoins'> {
  quick: QuickGift;
}

/**
 * A list takes precedence over an error, so the gifts stay in view when sending or reloading
 * fails. Without a list, the error decides between the spinner and the reload button.
 */
function Offer({ quick, reason, leastCoins }: OfferProps) {
  const items = quick.items.value;
  const error = quick.loadError.value;
  if (!items) {
    return (
      <Center height="100%">
        {error === null ? (
          <Spinner />
        ) : (
          <>
            <p class="hint">{failureText(error)}</p>
            <PrimaryButton
              label={kitTexts.reload}
              width={150}
              height={40}
              radius={20}
              labelStyle={{ size: 'medium' }}
              onPress={() => void quick.load()}
            />
          </>
        )}
      </Center>
    );
  }
  // An empty list is a finished load, unlike null. Nothing is selected then, so the button of the
  // sheet is disabled.
  if (items.length === 0) return <Center height="100%">{texts.noGifts}</Center>;
  // An empty reason gives way to the general hint. The least value is compared with null, so 0
  // would still be shown.
  return (
    <>
      <p class="hint">{reason || texts.quickHint}</p>
      <div class="gifts" role="radiogroup" aria-label={texts.quickGift}>
        {items.map((item, index) => (
          <Pressable
            key={item.id}
            role="radio"
            selected={index === quick.selectedIndex.value}
            class="gift"
            onPress={() => {
              // Stores the position and not the gift; a reload finds the new position by the id.
              quick.selectedIndex.value = index;
            }}
          >
            {item.pictureUrl && (
              <RemoteImage src={item.pictureUrl} width={54} height={54} fit="contain" instead="" />
            )}
            <span class="name">{item.name}</span>
            <span>
              {item.price}
              {item.priceKind === PriceKind.coins ? texts.coins : texts.points}
            </span>
          </Pressable>
        ))}
      </div>
      {leastCoins !== null && (
        <p class="least">
          {texts.leastBefore}
          <b>{fillText(texts.leastWorth, { count: leastCoins })}</b>
          {texts.leastAfter}
        </p>
      )}
    </>
  );
}
