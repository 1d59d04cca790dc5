import type { CurrentUserStore } from '#account/current_user_store.ts';
import type { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { isUndone } from '#net/gateway.ts';
import { RoomError } from '../connection/room_server.ts';
import type { RoomSideState } from '../sides/room_side_state.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';

/** How long to wait for the catalogue and the person's settings if they are not loaded. */
const PATIENCE_MS = 10_000;

/**
 * Gives the host the free gift that the person earned by staying, and restarts the countdown. If the gift was
 * certainly not given, it can be tried again. Errors have a message for the person.
 */
export async function claimCountdownReward(
  room: Pick<RoomStateHolder, 'sendCommandRequest'>,
  side: Pick<RoomSideState, 'restartCountdown' | 'endCountdown'>,
  currentUser: Pick<CurrentUserStore, 'ready'>,
  catalogue: Pick<MaterialCatalogStore, 'ready'>,
): Promise<void> {
  const patience = AbortSignal.timeout(PATIENCE_MS);
  const { offeredGiftId } = await currentUser.ready(patience);
  if (offeredGiftId === null) throw new RoomError(texts.nothingOffered);
  const { gifts } = await catalogue.ready(patience);
  const gift = gifts.find(({ id }) => id === offeredGiftId);
  if (!gift) throw new RoomError(texts.offerGone);
  if (gift.price > 0) throw new RoomError(texts.nothingOffered); // it was offered as free
  side.restartCountdown(); // before the request, so that a second tap gives no second gift
  try {
    await room.sendCommandRequest(gift, 1, 'offer', { combo: false });
  } catch (error) {
    if (isUndone(error)) side.endCountdown();
    throw error;
  }
}
