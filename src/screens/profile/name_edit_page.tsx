/*
 * Lets the signed-in person type a new name and decides at each tap on save whether to close, to
 * try a free change or to pay with a card. One `NameEditor`, made by the page, holds the text, the
 * card and the service's notice; the save button, the field and the notice read its signals. The
 * free change goes first, and the paid one follows when the service answers that a card is needed.
 * Once that notice is there, a tap with a valid, changed name goes straight to the paid way.
 */
import { AccountStateStore } from '#account/account_state_store.ts';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { MAX_NAME_LENGTH } from '#account/people/change_name.ts';
import { isCard, type OwnedItem } from '#data/gifts/owned_item.ts';
import { Gateway } from '#net/gateway.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Column, Row } from '#ui_kit/frame/layout.tsx';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { Text } from '#ui_kit/text/text.tsx';
import { TextField } from '#ui_kit/text/text_field.tsx';
import './name_edit_page.css';
import { NameEditor } from './name_editor.ts';
import { texts } from './texts.ts';

/** The page to change one's name. After the free changes, each one costs a card. */
export function NameEditPage() {
  const gateway = useHolder(Gateway);
  const account = useHolder(AccountStateStore);
  const wallet = useHolder(WalletStore);
  const editor = useController(() => new NameEditor(gateway, account, wallet));
  const save = useSaveName(editor);
  useFresh(editor);
  return (
    <PageFrame title={texts.changeName} actions={<SaveButton editor={editor} onPress={save} />}>
      <Column gap={8} padding={[16, 16]}>
        <Text size="compact" weight={600} color={colors.greyText}>
          {texts.newName}
        </Text>
        <TextField
          label={texts.newName}
          value={editor.name}
          limit={MAX_NAME_LENGTH}
          clearable
          enterKey="done"
          onSubmit={save}
        />
        <CardNotice editor={editor} />
      </Column>
    </PageFrame>
  );
}

/**
 * Returns one handler for both the save button and the field's submit, so that the two ways of
 * saving cannot differ.
 */
function useSaveName(editor: NameEditor): () => void {
  const layer = useLayer();
  const layers = useLayers();
  const run = useRunAction();
  const close = () => layer.close();

  const changeNamePaid = async () => {
    // `undefined` means that no load has succeeded yet, so it is tried once more. `null` is a
    // known answer and is not asked for again here.
    if (editor.card.peek() === undefined)
      await run(() => editor.reloadHeldOffer(), undefined, { key: 'card' });
    // The load takes time in which the person may have closed the page. Without this check a toast
    // or a dialog would appear over another page.
    if (!layer.open) return;
    const card = editor.card.peek();
    // `null` is "no cards". `undefined` is "still unknown", where saying that there are none could
    // be false, so the service's own explanation is shown.
    if (!card) return layers.toast(card === null ? texts.noNameCards : (editor.notice.peek() ?? ''));
    if (await confirm(layers, { message: texts.useNameCard })) {
      // A confirmation is not a double tap, however quick it is.
      await run(() => editor.changeNamePaid(card), close, { key: card });
    }
  };
  return () => {
    // An invalid name passes both shortcuts below and reaches `changeNameFree`, whose error
    // carries the text of the problem.
    const valid = editor.problem === null;
    if (valid && !editor.changed.peek()) return close();
    if (valid && editor.notice.peek() !== null) return void changeNamePaid();
    // The result `false` means that a card is needed. By then the editor has set the notice and
    // tried to load the card, so the paid way can start at once.
    void run(
      () => editor.changeNameFree(),
      (done) => (done ? close() : void changeNamePaid()),
    );
  };
}

/** Dimmed while there is nothing to save; a tap then says what is wrong with the name. */
function SaveButton({ editor, onPress }: { editor: NameEditor; onPress: () => void }) {
  return (
    <Pressable
      onPress={onPress}
      style={{ padding: '0 12px', opacity: editor.changed.value ? 1 : 0.35, transition: 'opacity 250ms' }}
    >
      <Text size="medium" weight={500} spacing={0.5} color={colors.accent}>
        {texts.save}
      </Text>
    </Pressable>
  );
}

function CardNotice({ editor }: { editor: NameEditor }) {
  const openLink = useOpenLink();
  const link = useHolder(CurrentUserStore).profile.value?.nameCardUrl;
  const notice = editor.notice.value;
  // Before the service has asked for a card, only the general rule is shown.
  if (notice === null) {
    return (
      <Text size="compact" color={colors.greyText}>
        {texts.nameCardRule}
      </Text>
    );
  }
  return (
    <Column class="name-card-notice" gap={4} align="start" padding={[12, 0]}>
      <Text size="body" color={colors.nameText} lineHeight={1.5}>
        {notice}
      </Text>
      <HeldCards card={editor.card.value} />
      {link && (
        <Pressable onPress={() => openLink(link)}>
          <Text size="body" color={colors.accent}>
            {texts.aboutNameCards}
          </Text>
        </Pressable>
      )}
    </Column>
  );
}

function HeldCards({ card }: { card: OwnedItem | null | undefined }) {
  // `changeNameFree` loads the card before it sets the notice, so `undefined` here means that
  // loading failed. Nothing is drawn, since "no cards" would be a guess.
  if (card === undefined) return null;
  if (card === null) {
    return (
      <Text size="compact" color={colors.greyText}>
        {texts.noNameCards}
      </Text>
    );
  }
  return (
    <Row gap={4} height={36} align="center">
      <Text size="compact" color={colors.greyText}>
        {card.name}
      </Text>
      <Text size="heading" weight={500}>
        {card.count}
      </Text>
      <Text size="compact" color={colors.greyText}>
        {isCard(card) ? texts.cardUnit : texts.otherUnit}
      </Text>
    </Row>
  );
}
