import { computed } from '@preact/signals-core';
import type { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Scope } from '#core/scope.ts';
import type { UserId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { GiftMessage } from '#data/rooms/room_messages.ts';
import { prefersReducedMotion } from '#ui_kit/frame/reduced_motion.ts';
import { DisplaySlotQueue } from './display_slot_queue.ts';
import { GiftComboSlots } from './gift_combo_slots.ts';

const CATALOGUE_MS = 5000;
const DISPLAY_MS = 3000;
/** Many equal gifts play their effect only a few times; the combo banner shows the count. */
const MAX_REPEATS = 3;
/** The person's own gifts go first and may take longer to load. */
const OWN = { timeoutMs: 60_000, priority: 2 };
/** Those of others are dropped when they have waited too long, because the room was covered or very busy. */
const FOREIGN = { timeoutMs: 5000, priority: 1, maxWaitMs: 30_000 };

export interface GivenGift extends Pick<GiftMessage, 'giftId' | 'giftCount'> {
  readonly sender: UserProfile;
}

/** Shows gifts given in a room or conversation: a banner with the giver, and the gift's own effect. */
export class GiftEffects {
  private readonly scope = new Scope();
  readonly combos = this.scope.own(new GiftComboSlots(prefersReducedMotion));
  readonly queue = this.scope.own(new DisplaySlotQueue());
  /** The current effect is the person's own gift. */
  readonly showsOwn = computed(() => this.queue.current.value?.priority === OWN.priority);

  constructor(
    private readonly materials: Pick<MaterialCatalogStore, 'ready'>,
    private readonly userId: UserId | null,
  ) {}

  isOwn({ sender }: Pick<GivenGift, 'sender'>): boolean {
    return sender.id === this.userId;
  }

  /** Shows a gift. Gifts missing from the catalogue are ignored. */
  async showGift(given: GivenGift): Promise<void> {
    const { giftId, giftCount, sender } = given;
    const patience = AbortSignal.any([this.scope.signal, AbortSignal.timeout(CATALOGUE_MS)]);
    const catalogue = await this.materials.ready(patience).catch(() => null);
    const gift = catalogue?.gifts.find(({ id }) => id === giftId);
    if (!gift || this.scope.released) return;
    this.combos.addGiftCombo({ sender, gift, count: giftCount });
    if (!gift.effect) return;
    const terms = this.isOwn(given) ? OWN : FOREIGN;
    const repeats = Math.min(giftCount, MAX_REPEATS);
    this.queue.insertItemSorted({ effect: gift.effect, displayMs: DISPLAY_MS, repeats, ...terms });
  }

  release(): void {
    this.scope.release();
  }
}
