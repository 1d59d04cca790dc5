import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { fillText } from '#core/text_table.ts';
import { type ContentItem, TASK_GIFT } from '#data/gifts/content_item.ts';
import { giftSources } from '#gifts/wire.ts';
import { useTopUp } from '#shared/coins/top_up.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { useBusy } from '#ui_kit/feedback/use_busy.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { RoomGifts } from '../gifts/room_gifts.ts';
import { useOpenGifts } from '../page/open_gifts.ts';
import { RoomActivities } from '../state/room_activities.ts';
import { texts } from '../texts.ts';
import './promo_card.css';
import { useCardSince } from './use_card_since.ts';

/**
 * The progress of a shared task: the room collects one kind of gift. At the goal an event runs for a while.
 */
export function ProgressItemCard() {
  const openGifts = useOpenGifts(giftSources.roomSide);
  const progress = useHolder(RoomActivities).progress.value;
  const { catalogue } = useHolder(MaterialCatalogStore);
  const gift = catalogue.value?.gifts.find(({ kind }) => kind === TASK_GIFT);
  const running = progress?.running === true;
  const percent = running ? 100 : progress?.value;
  return (
    <div class="promo-card tasks">
      <Pressable onPress={() => openGifts(gift?.id)}>
        <b>{texts.tasks}</b>
        {gift && <RemoteImage src={gift.pictureUrl} width={50} height={50} fit="contain" />}
        {percent !== undefined && (
          <span class={running ? 'progress running' : 'progress'}>
            <span>{running ? texts.tasksRunning : `${percent}%`}</span>
            <i>
              <i style={{ transform: `translateX(${Math.min(percent, 100) - 100}%)` }} />
            </i>
          </span>
        )}
      </Pressable>
      {gift && <GiveOne gift={gift} />}
    </div>
  );
}

/** Sends one gift without asking for confirmation. */
function GiveOne({ gift }: { gift: ContentItem }) {
  const recipient = useHolder(RoomGifts);
  const run = useRunAction();
  const topUp = useTopUp();
  const [busy, wait] = useBusy();
  const since = useCardSince();
  const failed = (error: unknown) => {
    topUp.openIfMissing(error, gift.price);
    return false;
  };
  const give = () =>
    run(() => recipient.giveGift(gift, 1, giftSources.roomSide), undefined, { overlay: false, failed });
  return (
    <Pressable class="foot" commits since={since} disabled={busy} onPress={() => void wait(give)}>
      {fillText(texts.giveOne, { gift: gift.name })}
    </Pressable>
  );
}
