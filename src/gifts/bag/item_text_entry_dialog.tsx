/*
 * Lets a person type a new name and spend a name card on it. The button and the enter key both
 * lead to the same confirm step, which sends the typed text and, on success, takes one card from
 * the panel's list, shows a toast and closes the layer. On failure the dialog stays open for
 * another try.
 */
import { AccountStateStore } from '#account/account_state_store.ts';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { changeNameWithCard, MAX_NAME_LENGTH } from '#account/people/change_name.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { OwnedItem } from '#data/gifts/owned_item.ts';
import { Gateway, GatewayError, isUndone } from '#net/gateway.ts';
import { IconButton, PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Column, Positioned } from '#ui_kit/frame/layout.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { TextField } from '#ui_kit/text/text_field.tsx';
import type { GiftPanelController } from '../panel/gift_panel_controller.ts';
import './item_text_entry_dialog.css';
import { texts } from '../texts.ts';

/**
 * Only two methods of the panel are asked for, so a plain object with both is enough.
 */
interface ItemTextEntryDialogProps {
  /** A name card. */
  item: OwnedItem;
  /** The panel that the item belongs to. */
  panel: Pick<GiftPanelController, 'recountOwned' | 'takeOwned'>;
}

/** Asks for the new name, then uses the card. */
export function ItemTextEntryDialog({ item, panel }: ItemTextEntryDialogProps) {
  const gateway = useHolder(Gateway);
  const account = useHolder(AccountStateStore);
  const wallet = useHolder(WalletStore);
  // Shared with the text field, which writes to it; confirming reads the latest text from here.
  const text = useController(() => new ValueHolder(''));
  const { signal } = useController(() => new Scope());
  const layer = useLayer();
  const layers = useLayers();
  const run = useRunAction();

  const confirmItemTextEntry = () => {
    const use = async () => {
      const services = { gateway, account, wallet, signal };
      try {
        // The card is subtracted locally only after the name change reports success, so a refused
        // name costs nothing in the list.
        if (await changeNameWithCard(services, item, text.peek())) panel.takeOwned(item, 1);
      } catch (error) {
        // When a gateway failure leaves it open whether the request took effect, the card may be
        // gone. The panel then counts again instead of guessing.
        if (error instanceof GatewayError && !isUndone(error)) panel.recountOwned();
        // Thrown on so that the runner sees the failure and skips the success step; swallowing it
        // would show the success toast.
        throw error;
      }
    };
    const used = () => {
      layers.toast(texts.nameChanged);
      layer.close();
    };
    void run(use, used);
  };
  return (
    <Column class="name-card" align="center" gap={12}>
      <Positioned top={0} right={0}>
        <IconButton icon="close" size={18} label={texts.close} onPress={() => layer.close()} />
      </Positioned>
      <RemoteImage src={item.imageUrl} width={54} height={54} fit="contain" instead="" />
      <Text as="h2" size="large" weight={600}>
        {texts.useNameCard}
      </Text>
      <TextField
        label={texts.newName}
        hint={texts.newName}
        value={text}
        limit={MAX_NAME_LENGTH}
        enterKey="done"
        onSubmit={confirmItemTextEntry}
        autofocus
      />
      <PrimaryButton label={texts.useIt} width={125} height={40} radius={20} onPress={confirmItemTextEntry} />
    </Column>
  );
}
