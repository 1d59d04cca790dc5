/*
 * Draws one row for each remembered account, with a large button that chooses it and a small one
 * that forgets it. The component keeps no state: the parent decides whether it is open and passes
 * the entries, and both buttons hand the whole entry back.
 */
import type { StoredAccountEntry } from '#account/session/remembered_accounts.ts';
import { fillText } from '#core/text_table.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Row } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import './remembered_account_list.css';
import { texts } from './texts.ts';

/**
 * Rows are titled by user ID and name, so the account text that gets filled in must travel inside
 * the entry.
 */
interface RememberedAccountListProps {
  open: boolean;
  /**
   * userId is the key of a row and must be unique here; duplicates would confuse the matching of
   * rows between renders.
   */
  entries: readonly StoredAccountEntry[];
  onChoose: (entry: StoredAccountEntry) => void;
  /**
   * The row stays until the parent passes entries without it, so a failed removal leaves the list
   * as it was.
   */
  onForget: (entry: StoredAccountEntry) => void;
}

/** The accounts remembered on this device, unfolded below the account field. */
export function RememberedAccountList({ open, entries, onChoose, onForget }: RememberedAccountListProps) {
  // The rows stay in the document while closed, and inert then keeps them from focus and taps. A
  // row with userId 807 and displayName 小雨 reads 807（小雨）; with an empty name it reads 807.
  return (
    <div class={open ? 'remembered-accounts open' : 'remembered-accounts'} inert={!open}>
      {entries.map((entry) => (
        <Row key={entry.userId} height={50} style={{ flex: 'none' }}>
          <Pressable onPress={() => onChoose(entry)} class="remembered-account">
            <RemoteImage
              src={entry.avatarUrl}
              width={40}
              height={40}
              radius={20}
              instead={<Icon name="person" size={22} />}
            />
            <Text grow={1} lines={1} size="large" weight={600} color={colors.nameText}>
              {titleOf(entry)}
            </Text>
          </Pressable>
          <IconButton
            icon="close"
            size={12}
            color={colors.nameText}
            label={fillText(texts.forget, { account: entry.userId })}
            commits // the next account moves up under the finger
            onPress={() => onForget(entry)}
          />
        </Row>
      ))}
    </div>
  );
}

/** Not the text that was typed: it is mostly a phone number, which other users of the device should not see. */
const titleOf = ({ userId, displayName }: StoredAccountEntry) =>
  displayName ? fillText(texts.rememberedEntry, { account: userId, name: displayName }) : userId;
