/*
 * Renders a row of pills from the room's detail: one with the title of the first notice, which
 * opens a dialog listing the notices in full, and one for each wish. A tap on a wish looks its
 * name up in the gift catalogue and hands the result to `onGive`, so the parent decides what
 * happens next.
 */
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { fillText } from '#core/text_table.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { Column } from '#ui_kit/layout.tsx';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { computeDialogWidth } from '#ui_kit/screen_metrics.ts';
import { Text } from '#ui_kit/text.tsx';
import { colors, textStyles } from '#ui_kit/theme.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { RoomStateHolder } from '../room_state_holder.ts';
import { texts } from '../texts.ts';

/** The room's name and what its host asks for, and the gifts that would please them. */
export function RoomAnnouncements({ onGive }: { onGive: (giftId?: number) => void }) {
  const { detail } = useHolder(RoomStateHolder);
  const { catalogue } = useHolder(MaterialCatalogStore);
  const layers = useLayers();
  // While there is no detail, or it lacks one of the lists, empty arrays stand in and the row
  // renders without those pills.
  const { notices = [], wishes = [] } = detail.value ?? {};
  // Matches by exact name, and the first match wins. Without a catalogue or a match the result is
  // undefined, and `onGive` is then called with no gift chosen. The lookup runs at the tap, so it
  // uses the catalogue as it is then.
  const giftNamed = (wished: string) => catalogue.peek()?.gifts.find(({ name }) => name === wished)?.id;
  const open = () =>
    void layers.dialog(() => (
      <Column gap={10} width={computeDialogWidth()} padding={24} background={colors.card} radius={20}>
        {notices.map(({ id, title, text }) => (
          <div key={id}>
            <Text as="h2" {...textStyles.title}>
              {title}
            </Text>
            <Text size={15} color={colors.greyText} lineHeight={1.5}>
              {text}
            </Text>
          </div>
        ))}
      </Column>
    ));
  return (
    <div class="third">
      {notices[0] && (
        <Pressable class="room-pill" onPress={open}>
          <Text size={12} weight={500} lines={1}>
            {notices[0].title}
          </Text>
        </Pressable>
      )}
      {wishes.map(({ name, iconUrl, count }) => (
        <Pressable key={name} class="room-pill" onPress={() => onGive(giftNamed(name))}>
          <RemoteImage src={iconUrl} width={18} height={18} fit="contain" instead="" />
          <Text size={12}>{fillText(texts.wish, { name, count })}</Text>
        </Pressable>
      ))}
    </div>
  );
}
